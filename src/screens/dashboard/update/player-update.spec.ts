import { onTestFinished } from 'vitest';
import { DialogService, type DialogRequest } from '../../../core/errors/dialog-service';
import { DesktopShell } from '../../../core/platform/desktop-shell';
import { Platform } from '../../../core/platform/platform';
import { useDevice } from '../../../testing/stand-ins/device';
import { useStandInCloud } from '../../../testing/stand-ins/stand-in-cloud';
import { PlayerUpdate } from './player-update';

type Listener = (event: unknown, ...values: unknown[]) => void;

const offered = 'New version available!';
const latest = 'No update available.';
const failed = 'Unable to update Player';

function prepare(versions: string[], url = 'https://files.example/next/setup.exe') {
  useDevice(Platform.Desktop).completeVersion = '7.5.0+3';
  const cloud = useStandInCloud();
  cloud.versions.releases.push(...versions.map((version) => ({ version, url })));
  const dialogs: DialogRequest[] = [];
  DialogService.dialogHandler = (request) => dialogs.push(request);
  const sent: unknown[][] = [];
  // Keyed by the listener, so removing works just with the same function that was added, and an
  // empty map proves that none is left.
  const listeners = new Map<Listener, string>();
  DesktopShell.channel = {
    send: (...message) => sent.push(message),
    on: (name, listener) => listeners.set(listener, name),
    removeListener: (_name, listener) => listeners.delete(listener),
  };
  onTestFinished(() => (DesktopShell.channel = DialogService.dialogHandler = undefined));
  // Reaches the listeners bound to that one message, with an empty event before the value, as the
  // shell passes them.
  const tell = (message: string, value?: unknown) =>
    listeners.forEach(
      (name, listener) => name === `update-player-${message}` && listener({}, value),
    );
  return { update: new PlayerUpdate(), cloud, dialogs, sent, listeners, tell };
}

// Build numbers count, and as numbers: +12 beats +4, and a plain 7.5.0 is older than 7.5.0+3.
// "7.6" is no full version and makes the comparison throw. An address without a folder is still
// offered.
it.each([
  [['7.4.0', '7.5.0+12', '7.5.0+4'], undefined, offered],
  [['7.5.0+3', '7.5.0', '7.5.0-rc.1'], undefined, latest],
  [[], undefined, latest],
  [['7.6'], undefined, failed],
  [['8.0.0'], 'http://files.example/setup.exe', failed],
  [['8.0.0'], 'setup.exe', offered],
])('answers the releases %j at %s with "%s"', async (versions, url, title) => {
  const { update, dialogs } = prepare(versions, url);
  await update.checkForUpdate();
  expect(dialogs).toMatchObject([{ title }]);
});

// The last case answers properly but with an object where a list is expected.
it.each(['refuse', 'portal', { status: 500 }, { status: 200, body: {} }] as const)(
  'does not call its version the latest when the cloud fails with %j',
  async (trouble) => {
    const { update, cloud, dialogs } = prepare([]);
    cloud.fail(trouble);
    await update.checkForUpdate();
    expect(dialogs).toMatchObject([{ title: failed }]);
    expect(update.isLoadingUpdate()).toBe(false);
  },
);

it.each(['ended', 'failed', 'cancelled'])('follows the download until it has %s', async (end) => {
  const { update, dialogs, sent, listeners, tell } = prepare(['7.5.0+4', '7.5.0+12', '7.4.0']);
  await update.checkForUpdate();
  expect(dialogs[0].message).toContain('Version 7.5.0+12 is available.');
  // Takes the offer out of the array and presses its first action, "Update", so that a dialog
  // found later can only be about a failure.
  dialogs.pop()?.actions?.[0].callback?.();
  // The shell gets the folder without the file name. Emptying the array leaves room for what is
  // sent later.
  expect(sent.splice(0)).toEqual([['update-player', 'https://files.example/next/']]);
  tell('started');
  tell('progress', { transferred: 50, total: 200 });
  expect([update.isDownloadingUpdate(), update.percentage()]).toEqual([true, 25]);

  // No listener is bound to a "cancelled" message, so in that case the download runs until the
  // next line cancels it. After the other two ends, cancelling sends nothing.
  tell(end);
  update.cancelPlayerUpdate();
  expect(sent).toEqual(end === 'cancelled' ? [['cancel-update-player']] : []);
  expect(dialogs).toMatchObject(end === 'failed' ? [{ title: failed }] : []);
  expect([update.isDownloadingUpdate(), listeners.size]).toEqual([false, 0]);
});
