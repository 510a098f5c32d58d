import { Dialog } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AccountSource } from '../../core/cloud/account-source';
import { EnvironmentService } from '../../core/environment/environment-service';
import { OS } from '../../core/platform/os';
import { Platform } from '../../core/platform/platform';
import { ScreenshotService } from '../../core/platform/screenshot-service';
import { DatabaseService } from '../../core/storage/database-service';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { SettingsDialogComponent } from './settings-dialog-component';

const userId = 'ada';
const table = () => DatabaseService.settingsDB(EnvironmentService.environment).settings;
const press = (name: string) => page.getByRole('button', { name }).click();
const readPage = () => document.querySelector('section')?.innerText.split(/\n+/);

function resize(width: number): void {
  vi.stubGlobal('innerWidth', width);
  window.dispatchEvent(new Event('resize'));
}

async function open(platform: Platform, values: object = {}, accountArrival?: Promise<void>) {
  useDevice(platform).getDeviceName = async () => 'Lobby';
  const account = { userId, canSwitchEnvironment: platform === Platform.Android };
  const { query } = AccountSource;
  const { os } = EnvironmentService;
  AccountSource.query = async () => account;
  EnvironmentService.os = platform === Platform.Android ? OS.Android : OS.Linux;
  answerCloudRequests(() => Promise.resolve(accountArrival).then(() => account));
  onTestFinished(async () => {
    AccountSource.query = query;
    EnvironmentService.os = os;
    vi.unstubAllGlobals();
    await table().clear();
  });
  await table().bulkPut(
    Object.entries(values).map(([name, value]: [string, unknown]) => {
      return { userId, name, value, lastModificationDate: '', origin: 'server' };
    }),
  );
  resize(768);
  return TestBed.inject(Dialog).open(SettingsDialogComponent);
}

it('shows the values of the cloud, and keeps a page open when the window widens', async () => {
  await open(Platform.IOS, {
    nickName: 'Door',
    tags: ['north', 'east'],
    dataPointProcessing: 'true',
    exitExperienceBehavior: 'exitPlayer',
  });
  await press('Launch and Exit');
  resize(769);
  await expect.poll(() => document.querySelector('[aria-current=true]')).not.toBeNull();
  expect(readPage()).toContain('Return to the Experiences panel');
  expect(document.querySelectorAll('nav button')).toHaveLength(3);
  resize(768);
  await expect.poll(readPage).toBeUndefined();
  resize(769);
  await expect
    .poll(() => readPage()?.join())
    .toBe('Nickname,Door,Device name,Lobby,Tags,north,east,Datapoint processing,On');
});

it('stores what is ticked only at "Close", and asks Android for its consent at once', async () => {
  const capture = vi.spyOn(ScreenshotService.getInstance(), 'getScreenshotAsBase64');
  onTestFinished(() => capture.mockRestore());
  await open(Platform.Android, { showLogs: false, nickName: 'Door' });
  await press('Korvel Only');
  await page.getByRole('checkbox', { name: 'Display logs panel' }).click();
  await press('Advanced');
  await page.getByRole('checkbox', { name: /^Enable snapshots/ }).click();
  await page.getByRole('checkbox', { name: /^Enable snapshots/ }).click();
  expect(capture.mock.calls).toEqual([['screenshot', 10]]);
  // A job changes the name meanwhile.
  await table().update([userId, 'nickName'], { value: 'Gate' });
  expect(await table().get([userId, 'showLogs'])).toMatchObject({ value: false });
  await press('Close');
  expect(await table().toArray()).toMatchObject([
    { name: 'nickName', value: 'Gate', origin: 'server' },
    { name: 'showLogs', value: true, origin: 'player' },
    { name: 'useCastToTakeScreenshot', value: false, origin: 'player' },
  ]);
});

it('loses no change that is made before the settings have been read', async () => {
  let arrive!: () => void;
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  const dialog = await open(Platform.Desktop, { keyboard: false }, arrival);
  const readAtClosing = new Promise((resolve) => {
    dialog.closed.subscribe(() => resolve(table().get([userId, 'keyboard'])));
  });
  await press('Keyboard');
  await page.getByRole('checkbox').click();
  await press('Close');
  arrive();
  expect(await readAtClosing).toMatchObject({ value: true });
});
