import { PlayerAgentClient } from '../../cloud/player-agent-client';
import type { AgentJob } from '../../core/cloud/agent-job';
import type { JobArguments } from '../../core/cloud/job-arguments';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DesktopShell } from '../../core/platform/desktop-shell';
import { PlayerUpdateService } from '../../core/platform/player-update-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';

// Each event is awaited, since the page may end with the message that follows it.

export async function restart(job: AgentJob): Promise<void> {
  if (EnvironmentService.traits.hasLauncher) {
    await PlayerAgentClient.sendEvent({ eventName: 'restartingPlayer', requestorJob: job });
    DesktopShell.channel?.send('restart-player');
  }
}

export async function reboot(job: AgentJob): Promise<void> {
  if (!EnvironmentService.traits.canReboot) {
    return;
  }
  await PlayerAgentClient.sendEvent({ eventName: 'rebootingDevice', requestorJob: job });
  if (EnvironmentService.traits.hasLauncher) {
    DesktopShell.channel?.send('reboot');
  } else {
    PlayerUpdateService.getInstance().rebootDevice();
  }
}

/** Only the first of the three settings that the job names is changed. */
export async function configure(job: AgentJob, values: Partial<JobArguments>): Promise<void> {
  if (!EnvironmentService.traits.hasLauncher) {
    return;
  }
  const { AutoRestart, RestartAfterCrash, KioskMode, RebootNow } = values;
  if (AutoRestart !== undefined) {
    await SettingsService.updateSettingValue(ESettingName.AutomaticLaunch, AutoRestart === true);
    DesktopShell.channel?.send('update-auto-launch', AutoRestart === true);
  } else if (RestartAfterCrash !== undefined) {
    const restarts = RestartAfterCrash === true;
    await SettingsService.updateSettingValue(ESettingName.RestartAfterCrash, restarts);
    DesktopShell.channel?.send('update-restart-after-crash', restarts);
  } else if (KioskMode !== undefined) {
    await setKioskMode(job, KioskMode === true, RebootNow === true);
  }
}

async function setKioskMode(job: AgentJob, isKiosk: boolean, rebootsNow: boolean): Promise<void> {
  EnvironmentService.storeKioskInfo(isKiosk);
  await SettingsService.updateSettingValue(ESettingName.KioskMode, isKiosk);
  const state = isKiosk ? 'activated.' : 'deactivated.';
  const sequel = rebootsNow ? 'Automatic device reboot.' : 'This device must be rebooted.';
  await PlayerAgentClient.sendEvent({
    eventName: 'kioskModeChanged',
    eventMessage: `Kiosk Mode ${state} ${sequel}`,
    requestorJob: job,
  });
  DesktopShell.channel?.send('update-kiosk-mode', isKiosk, rebootsNow);
}
