/*
 * Checks that settings are kept per account, and that the cloud's settings are fetched once for
 * each account even when calls overlap or accounts change. The tests replace the account query,
 * the desktop channel and the cloud's answers, while the settings go through the real table. What
 * has been fetched is remembered in static state, so it has to be forgotten after each test along
 * with the stored rows.
 */
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { AccountSource } from '../cloud/account-source';
import { AgentActionType } from '../cloud/agent-action-type';
import { EnvironmentService } from '../environment/environment-service';
import { DesktopShell } from '../platform/desktop-shell';
import { Platform } from '../platform/platform';
import type { CommonSystemInfoService } from '../platform/system-info-service';
import { DatabaseService } from '../storage/database-service';
import { ESettingName } from './setting-names';
import { SettingsService } from './settings-service';

let device: CommonSystemInfoService;
let shellMessages: unknown[][];

beforeEach(() => {
  device = useDevice(Platform.Desktop);
  signIn('ann');
  shellMessages = [];
  DesktopShell.channel = {
    send: (...message) => shellMessages.push(message),
    on: () => undefined,
    removeListener: () => undefined,
  };
  // Vitest runs a function returned from beforeEach as the cleanup after the test. Without
  // forgetting the fetch, the next test's call would return at once.
  return async () => {
    DesktopShell.channel = undefined;
    AccountSource.query = undefined;
    SettingsService.forgetServerSettings();
    await DatabaseService.settingsDB(EnvironmentService.environment).settings.clear();
  };
});

function signIn(userId: string | undefined): void {
  AccountSource.query = async () => (userId === undefined ? null : { userId });
}

it('keeps the settings of each account apart, and nothing without one', async () => {
  await SettingsService.updateSettingValue(ESettingName.Tags, ['hall']);
  signIn('bob');
  await SettingsService.updateSettingValue(ESettingName.Tags, ['garden']);
  await SettingsService.updateSettingValue(ESettingName.OwnerScreen, 0);

  // Zero is a valid display, so a stored value must not be mistaken for a missing one.
  expect(await SettingsService.getSettingValue(ESettingName.OwnerScreen)).toBe(0);
  // Ann's tags are left out, and the rows come in the order of their names, not in that of saving.
  expect(await SettingsService.getAllSettingsValues()).toMatchObject([
    { userId: 'bob', name: 'ownerScreen', value: 0, origin: 'player' },
    { userId: 'bob', name: 'tags', value: ['garden'], origin: 'player' },
  ]);

  signIn(undefined);
  // Without an account the update is dropped silently and a single read gives undefined; only
  // reading all settings throws.
  await SettingsService.updateSettingValue(ESettingName.Tags, ['nowhere']);
  expect(await SettingsService.getSettingValue(ESettingName.Tags)).toBeUndefined();
  await expect(SettingsService.getAllSettingsValues()).rejects.toThrow();
});

it('names the device by its nickname, else as the system does', async () => {
  vi.spyOn(device, 'getDeviceName').mockResolvedValue('KIOSK-7');
  // An empty nickname is stored, but counts as none.
  await SettingsService.updateSettingValue(ESettingName.Nickname, '');
  expect(await SettingsService.getDeviceName(false)).toBeUndefined();
  expect(await SettingsService.getDeviceName(true)).toBe('KIOSK-7');

  await SettingsService.updateSettingValue(ESettingName.Nickname, 'Entrance');
  expect(await SettingsService.getDeviceName(true)).toBe('Entrance');
});

it('brings the cloud’s settings once per account, then tells the desktop shell', async () => {
  // The answer plays the worker's part, which writes the fetched values into the table before the
  // request ends.
  const requests = answerCloudRequests(() =>
    SettingsService.updateSettingValue(ESettingName.AutomaticLaunch, true),
  );

  // The second call finds the first one's fetch pending and waits for it; the third returns early
  // because the account is already noted. Hence one request and one round of messages.
  await Promise.all([SettingsService.askServerSettings(), SettingsService.askServerSettings()]);
  await SettingsService.askServerSettings();

  expect(requests).toMatchObject([
    { action: AgentActionType.GetSettings, params: { platform: Platform.Desktop } },
  ]);
  // Without a kiosk setting the device stays what it is.
  expect(shellMessages).toEqual([
    ['update-auto-launch', true],
    ['update-restart-after-crash', undefined],
  ]);
});

it('asks again after a failure, which reaches nobody', async () => {
  const requests = answerCloudRequests(() => {
    throw new Error('The worker is gone');
  });

  await SettingsService.askServerSettings();
  await SettingsService.askServerSettings();

  // A failed fetch notes no account, so the second call asks again. The preferences are sent after
  // either attempt, two messages each, which makes four.
  expect(requests).toHaveLength(2);
  expect(shellMessages).toHaveLength(4);
});

it('brings the next account its own settings while the last one’s are on their way', async () => {
  const answers: (() => void)[] = [];
  answerCloudRequests(() => new Promise<void>((resolve) => answers.push(resolve)));
  const former = SettingsService.askServerSettings();
  // The account is looked up asynchronously before the request goes out, so the test must wait
  // until it is really on its way before changing the account.
  await expect.poll(() => answers).toHaveLength(1);

  SettingsService.forgetServerSettings();
  signIn('bob');
  const next = SettingsService.askServerSettings();
  await expect.poll(() => answers).toHaveLength(2);
  // Ann's answer comes while bob's fetch is pending. Her call sees that the pending fetch is no
  // longer its own, and must neither note her account nor clear his fetch.
  answers[0]();
  await former;
  expect(SettingsService.userFetchedSettings).toBeUndefined();
  // Joins bob's pending fetch; had the former call cleared it, this would send a third request. It
  // isn't awaited, since it can't end before the answer below.
  void SettingsService.askServerSettings();
  answers[1]();
  await next;
  expect(SettingsService.userFetchedSettings).toBe('bob');
  expect(answers).toHaveLength(2);
});
