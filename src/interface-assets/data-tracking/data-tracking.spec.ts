/*
 * Runs the data tracking asset on a test stage and compares the records it would send. `open()`
 * replaces the analytics and settings services, names an experience and a scene, and only then
 * adds the asset, which reads those names as it starts. Its `read` turns each record into one
 * line, the event name first, so that a test can check content and order together.
 */
import { onTestFinished, vi } from 'vitest';
import { AnalyticsService } from '../../core/diagnostics/analytics-service';
import type { ConfigurationValues } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { useDevice } from '../../testing/stand-ins/device';
import { TestStage } from '../../testing/test-stage';
import './data-tracking';
import type { DataTracking } from './data-tracking';

const experiences = ExperienceService.getInstance();

async function open(properties?: ConfigurationValues, isAllowed?: unknown) {
  // Registered before anything is replaced, so that it also runs after a failure. The experience
  // service is one shared instance, whose names would otherwise reach the next test.
  onTestFinished(() => {
    vi.restoreAllMocks();
    experiences.reset();
  });
  useDevice();
  const records: Record<string, unknown>[] = [];
  // Keeps a copy of each record in the order of sending.
  vi.spyOn(AnalyticsService, 'send').mockImplementation(async (record) => {
    records.push({ ...record });
  });
  // Answers for the device name and for the account's setting alike. Without `isAllowed` the
  // setting is undefined, which does not forbid anything.
  vi.spyOn(SettingsService, 'getSettingValue').mockImplementation(async (name) =>
    name === ESettingName.Nickname ? 'Lobby' : (isAllowed as string),
  );
  Object.assign(experiences, { experienceName: 'Museum', currentSceneName: 'Home' });
  const stage = TestStage.open();
  const asset = await stage.add<DataTracking>({ type: 'Data Tracking', properties });
  // A field that a record lacks becomes an empty place between the bars, while an elapsed time of
  // 0 still shows as 0.
  const read = (...fields: string[]) =>
    records.map((record) => ['EventName', ...fields].map((name) => record[name] ?? '').join('|'));
  return { stage, asset, read };
}

it('records a visit from the start to the end', async () => {
  const { stage, asset, read } = await open({ enableSceneNavigationEvent: true });
  await stage.clock.advance(1500);
  // The scene of its moment, though the record is sent later.
  void asset.sendLogs({ EventName: 'Liked' });
  experiences.currentSceneName = 'Map';
  await stage.clock.advance(2000);
  // Takes the names away before the asset goes. The last record still says Museum, because the
  // asset kept the name from its start.
  experiences.reset();
  await stage.remove(asset);
  // Elapsed times are whole seconds, rounded down: 1.5 s in Home give 1, 2 s in Map give 2, and
  // the visit of 3.5 s gives 3.
  expect(read('ExperienceName', 'SceneName', 'ElapsedTime', 'DeviceName')).toEqual([
    'ExperienceStarted|Museum|Home||Lobby',
    'SceneEntered|Museum|Home||Lobby',
    'Liked|Museum|Home||Lobby',
    'SceneLeft|Museum|Home|1|Lobby',
    'SceneEntered|Museum|Map||Lobby',
    'SceneLeft|Museum|Map|2|Lobby',
    'ExperienceStopped|Museum||3|Lobby',
  ]);
});

it('records sessions and pauses', async () => {
  const { asset, read } = await open({ enableExperienceStartedAndStoppedEvent: false });
  const own = { EventName: 'Own', SessionId: 'carried' };
  // The second A changes nothing, as that session is already running; B first stops A.
  for (const id of ['A', 'A', 'B']) await asset.startSession(id);
  // A running session replaces the id that the data point carries. After the session the same data
  // point keeps its own.
  await asset.sendLogs(own);
  await asset.stopSession();
  await asset.pauseLogging();
  // Leaves no record, since logging is paused, but the switch itself still turns, as the last
  // expectation shows.
  await asset.includeSceneNavigationEvents();
  await asset.resumeLogging();
  await asset.sendLogs(own);
  expect(read('SessionId')).toEqual([
    'SessionStarted|A',
    'SessionStopped|A',
    'SessionStarted|B',
    'Own|B',
    'SessionStopped|B',
    'LoggingPaused|',
    'LoggingResumed|',
    'Own|carried',
  ]);
  expect(asset.enableSceneNavigationEvent).toBe(true);
});

it('records scenes where a text says so', async () => {
  // The capital letter matters: switches are compared without regard to case.
  const { stage, asset, read } = await open({ enableSceneNavigationEvent: 'True' });
  await stage.remove(asset);
  expect(read()).toContain('SceneEntered');
});

// Without properties the asset never starts, so it has no visit to end either. In the fourth case
// the scene events are off as well, being off unless asked for.
it.for([
  ['the account forbids it', {}, false],
  ['the account forbids it by a text', {}, 'False'],
  ['its own switch is off, by a text', { enableDataTracking: 'false' }, true],
  ['no event is wanted, by a text', { enableExperienceStartedAndStoppedEvent: 'false' }, true],
  ['it has no properties', undefined, true],
] as const)('records nothing when %s', async ([, properties, isAllowed]) => {
  const { stage, asset, read } = await open(properties, isAllowed);
  // Removal is part of the check, because a visit that had been started would record its end here.
  await stage.remove(asset);
  expect(read()).toEqual([]);
});

it('names no device in a shared page', async () => {
  const { asset, read } = await open({ enableExperienceStartedAndStoppedEvent: false });
  // Set after the asset has started: the kind of application is looked up for each record, not
  // once.
  EnvironmentService.applicationKind = 'embedded-experience';
  await asset.sendLogs({ EventName: 'Liked' });
  expect(read('Application', 'DeviceName', 'MachineName')).toEqual([
    'Liked|Webpage|Unknown|Unknown',
  ]);
});
