/*
 * Checks that each dotted path leads to a function in the core's exports, so that removing or
 * renaming one is noticed.
 */
import * as core from './index';

it.each([
  'AnimationService.anime',
  'CrashReportService.clearUserInformations',
  'SentryService.clearUserAndLicenseInformations',
  'EnvironmentService.setBuildEnvironment',
  'EnvironmentService.setBuildFlags',
  'PlayerAPIService.getLicenseUrl',
  'DurationFormat.toReadableString',
])('offers plug-ins %s, which our own code may not miss', (name) => {
  expect(core).toHaveProperty(name, expect.any(Function));
});
