import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from './browser.js';
import { findOldestBrowser } from './oldest-browser.js';
import { installMissingPackages, projectFolder, run } from './tools.js';
/** @import { TestReport } from './test-reporter.js' */

// Without parameters everything is checked, in the order below, up to the first failure.
// "unit" and "e2e" run only those tests; paths behind them, only the tests in these places.
const [part, ...paths] = process.argv.slice(2);

const checks = {
  formatting: {
    succeeds: () => run('prettier', ['--check', '--log-level=warn', '.']),
    failure: 'The files above are not formatted: run "npm run format".',
  },
  lint: {
    succeeds: () => run('npm', ['run', '--silent', 'lint']),
    failure: 'The linter found the faults above. "npm run lint" checks only this.',
  },
  types: {
    succeeds: () => run('npm', ['run', '--silent', 'typecheck']),
    failure: 'The type checker found the faults above. "npm run typecheck" checks only this.',
  },
  build: {
    succeeds: () => run('npm', ['run', '--silent', 'build']),
    failure: 'The production build failed. "npm run build" does only this.',
  },
  unit: {
    succeeds: runUnitTests,
    failure: 'Unit tests failed. "npm run test:unit -- <path>" runs some of them.',
  },
  e2e: {
    succeeds: () => runPlayerTests(paths),
    failure: 'Tests of the built player failed. "npm run test:e2e -- <path>" runs some of them.',
  },
  oldestBrowser: {
    succeeds: runOnOldestBrowser,
    failure:
      'Tests of the built player failed on Chromium 85, which older displays have. ' +
      'e2e/README.md says how to run some of them there.',
  },
};

installMissingPackages();
const browser = findBrowser();
const reporter = join(projectFolder, 'scripts', 'test-reporter.js');
const reportFolder = mkdtempSync(join(tmpdir(), 'korvel-tests-'));
const report = join(reportFolder, 'report.json');
const counts = { passed: 0, failed: 0 };

const chosen =
  part === 'unit'
    ? [checks.unit]
    : part === 'e2e'
      ? [checks.build, checks.e2e]
      : Object.values(checks);
const failed = chosen.find((check) => !check.succeeds());
if (failed) {
  console.error(`\n${failed.failure}`);
  process.exitCode = 1;
}
rmSync(reportFolder, { recursive: true });
console.log(`\n${counts.passed} passed, ${counts.failed} failed`);

/** @param {string[]} places */
function runPlayerTests(places, program = browser) {
  const options = ['--config=e2e/vitest.config.ts', '--reporter=default', `--reporter=${reporter}`];
  return runTests('vitest', ['run', ...options, ...places], program).succeeded;
}

/** The road from sign-in to play once more, where most of what a new line may ask for is missing. */
function runOnOldestBrowser() {
  const oldest = findOldestBrowser();
  if (!oldest) {
    console.log('\nNot tested on Chromium 85: it could not be fetched, or does not start here.');
    return true;
  }
  console.log('\nOn Chromium 85:');
  return runPlayerTests(
    ['newcomer', 'agent', 'offline', 'shop'].map((name) => `e2e/${name}`),
    oldest,
  );
}

/** No test runs twice: only files that never began get a second start. */
function runUnitTests() {
  // A few tests are done sooner than a second page is open.
  const options = paths.length > 0 ? ['--runner-args=--browser.fileParallelism=false'] : [];
  const runIn = (/** @type {string[]} */ places) =>
    runTests('ng', [
      ...['test', '--no-progress', '--reporters=default', `--reporters=${reporter}`, ...options],
      ...places.map((place) => `--include=${place}`),
    ]);
  const { succeeded, neverStarted } = runIn(paths);
  if (neverStarted.length === 0) return succeeded;
  console.log(`\nA test page didn't reach the runner. Files still to run: ${neverStarted.length}.`);
  return runIn(neverStarted).succeeded;
}

/**
 * @param {string} runner
 * @param {string[]} parameters
 */
function runTests(runner, parameters, program = browser) {
  const succeeded = run(runner, parameters, { CHROME_BIN: program, TEST_REPORT: report });
  if (!existsSync(report)) return { succeeded: false, neverStarted: [] };
  /** @type {TestReport} */
  const { passed, failed, neverStarted } = JSON.parse(readFileSync(report, 'utf8'));
  rmSync(report);
  counts.passed += passed;
  counts.failed += failed;
  return { succeeded, neverStarted };
}
