import { vi } from 'vitest';
import { PlayerAgentClient } from '../../cloud/player-agent-client';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { AgentEvent, SnapshotParams } from '../../core/cloud/agent-reports';
import { DesktopShell, type DesktopShellChannel } from '../../core/platform/desktop-shell';
import { Platform } from '../../core/platform/platform';
import {
  CommonPlayerUpdateService,
  PlayerUpdateService,
} from '../../core/platform/player-update-service';
import { ScreenshotService } from '../../core/platform/screenshot-service';
import { recordLog } from '../../testing/recorded-log';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { finishTasks, TestClock } from '../../testing/test-clock';
import type { ExperiencesManager } from '../account/experiences-manager';
import { BrightSignScreenshotService } from '../platforms/brightsign/brightsign-screenshot-service';
import { startAgent } from './start-agent';

const { Web, Desktop, BrightSign } = Platform;

async function start(platform = Web) {
  recordLog();
  const device = useDevice(platform);
  /** Events and messages to the shell, in their order. */
  const told: string[] = [];
  const requests = answerCloudRequests(({ action, params }) => {
    if (action === AgentActionType.SendEvent) {
      const { eventName, eventMessage, eventCode, jobContext } = params as AgentEvent;
      told.push([jobContext?.jobId, eventName, eventMessage, eventCode].filter(Boolean).join('|'));
    }
  });
  const send = (...message: unknown[]) => void told.push(`shell ${message.join(' ')}`);
  DesktopShell.channel = { send } as DesktopShellChannel;
  onTestFinished(() => {
    DesktopShell.channel = PlayerUpdateService.instance = ScreenshotService.instance = undefined;
  });
  await startAgent({} as ExperiencesManager);
  const execute = async (command: string, values?: string, jobId = 'j') => {
    await PlayerAgentClient.executeJob({ jobId, command, arguments: values });
    await finishTasks();
  };
  return { device, told, requests, execute };
}

it.each([
  [Web, 'PLAY', 'id=X&name=Zoo', ["j|playExperienceFailed|Cannot find experience 'Zoo'|11003"]],
  [Web, 'PLAY', 'id=X', ["j|playExperienceFailed|Cannot find experience 'X'|11003"]],
  [Web, 'PLAY', 'id=%', ['j|playerError|Unknown error|-1']],
  [Web, 'STOP', '', ['j|playerError|Unknown error|-1']],
  [Web, 'UPDATE_EXP_CANCEL', 'jobid=x', ['jobCancelFailed|1']],
  [Web, 'UPDATE_PLAYER', '', ['j|updatePlayerFailed|Method not implemented.|-1']],
  [Web, 'RESTART', '', []],
  [Web, 'DANCE', '', []],
  [Desktop, 'RESTART', '', ['restartingPlayer', 'shell restart-player']],
  [Desktop, 'REBOOT', '', ['rebootingDevice', 'shell reboot']],
  [Desktop, 'CONFIG', 'KioskMode=true&AutoRestart=false', ['shell update-auto-launch false']],
  [
    Desktop,
    'CONFIG',
    'KioskMode=false&RebootNow=true',
    [
      'kioskModeChanged|Kiosk Mode deactivated. Automatic device reboot.',
      'shell update-kiosk-mode false true',
    ],
  ],
])('on %s answers %s %s', async (platform, command, values, expected) => {
  const { told, execute } = await start(platform);
  await execute(command, values);
  expect(told).toEqual(expected);
});

it('reports the progress of a player update sparingly, and its cancel as no failure', async () => {
  const { told, requests, execute } = await start();
  const clock = TestClock.install();
  const service = (PlayerUpdateService.instance = new CommonPlayerUpdateService());
  const update = vi.spyOn(service, 'updatePlayer').mockReturnValue(
    new Promise((_, reject) => {
      service.cancelUpdatePlayer = async () => reject(new Error('Aborted'));
    }),
  );
  void execute('UPDATE_PLAYER', 'url=https://host/9.0/player.zip');
  await clock.until(() => update.mock.calls.length > 0);
  const [, onStarted, onProgress] = update.mock.calls[0];
  onStarted!('9.0');
  for (const totalDownloaded of [20, 40, 60, 100]) {
    await clock.advance(900);
    onProgress!({ totalBytes: 100, totalDownloaded });
  }
  await execute('UPDATE_PLAYER_CANCEL', 'jobid=J', 'cancel');
  expect(told).toEqual(['j|updatingPlayer|9.0', 'j|updatePlayerCanceled']);
  expect(requests.filter(({ action }) => action === AgentActionType.SetJobProgress)).toMatchObject(
    ['20&Since=1', '60&Since=3', '100&Since=4'].map((end) => ({
      params: { progress: `Total=100&Downloaded=${end}` },
    })),
  );
});

it.each([
  ['XC4055', '9.0.100', undefined],
  ['XC4055', '10.0.0', '100 640'],
  ['XT1144', '8.5.47', '100 640'],
])('takes a snapshot on a %s with system %s, if it can', async (model, osVersion, picture) => {
  const { device, requests, execute } = await start(BrightSign);
  Object.assign(device, { osVersion, getModel: async () => model });
  ScreenshotService.instance = new BrightSignScreenshotService();
  ScreenshotService.instance.getScreenshotAsBase64 = async (_, quality, width) => ({
    base64: `${quality} ${width}`,
  });
  await execute('SNAPSHOT', 'width=640');
  expect(requests.at(-1)?.action).toBe(AgentActionType.Snapshot);
  expect((requests.at(-1)?.params as SnapshotParams).snapshot?.base64).toBe(picture);
});
