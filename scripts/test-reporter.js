import { writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { projectFolder } from './tools.js';
/** @import { Reporter, SerializedError, TestModule } from 'vitest/node' */

/**
 * @typedef {object} TestReport
 * @property {number} passed
 * @property {number} failed
 * @property {string[]} neverStarted The files still to run, if all that went wrong is that a test page didn't reach the runner.
 */

/**
 * Writes a {@link TestReport} to the file named in `TEST_REPORT`.
 * @implements {Reporter}
 */
export default class TestReporter {
  /** @type {string[]} */
  #files = [];

  /** @param {readonly { moduleId: string }[]} planned */
  onTestRunStart(planned) {
    this.#files = planned.map(({ moduleId }) => moduleId);
  }

  /**
   * @param {readonly TestModule[]} modules
   * @param {readonly SerializedError[]} errors
   */
  onTestRunEnd(modules, errors) {
    const count = (/** @type {'passed' | 'failed'} */ state) =>
      modules.flatMap(({ children }) => [...children.allTests(state)]).length;
    const begun = modules.filter((module) => module.state() !== 'queued');
    const isOnlyConnection =
      errors.length > 0 &&
      errors.every(isLostConnection) &&
      begun.every((module) => ['passed', 'skipped'].includes(module.state()));
    const waiting = this.#files.filter((file) => !begun.some(({ moduleId }) => moduleId === file));
    /** @type {TestReport} */
    const report = {
      passed: count('passed'),
      failed: count('failed'),
      neverStarted: isOnlyConnection ? waiting.map((file) => relative(projectFolder, file)) : [],
    };
    writeFileSync(String(process.env.TEST_REPORT), JSON.stringify(report));
  }
}

/**
 * Each file's page opens a socket to Vitest before it loads any of our code. When that first attempt
 * fails, the page waits for it even after a second one has succeeded, and Vitest gives up the run.
 * @param {SerializedError} error
 */
function isLostConnection({ cause }) {
  return String(cause?.message).startsWith('Cannot connect to the server');
}
