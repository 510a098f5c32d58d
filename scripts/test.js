import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from './browser.js';
import { installMissingPackages, run } from './tools.js';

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
    succeeds: () =>
      runTests('ng', [
        ...['test', '--no-progress', '--reporters=default', '--reporters=json'],
        ...[`--output-file=${report}`, ...paths.map((path) => `--include=${path}`)],
        // A few tests are done sooner than a second page is open.
        ...(paths.length > 0 ? ['--runner-args=--browser.fileParallelism=false'] : []),
      ]),
    failure: 'Unit tests failed. "npm run test:unit -- <path>" runs some of them.',
  },
  e2e: {
    succeeds: () =>
      runTests('vitest', [
        ...['run', '--config=e2e/vitest.config.ts', '--reporter=default', '--reporter=json'],
        ...[`--outputFile.json=${report}`, ...paths],
      ]),
    failure: 'Tests of the built player failed. "npm run test:e2e -- <path>" runs some of them.',
  },
};

installMissingPackages();
const browser = findBrowser();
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

/**
 * @param {string} runner
 * @param {string[]} parameters
 */
function runTests(runner, parameters) {
  const succeeded = run(runner, parameters, { CHROME_BIN: browser });
  if (existsSync(report)) {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
    counts.passed += numPassedTests;
    counts.failed += numFailedTests;
    rmSync(report);
  }
  return succeeded;
}
