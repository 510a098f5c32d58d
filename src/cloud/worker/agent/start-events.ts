import type { AgentJob } from '../../../core/cloud/agent-job';
import type { AgentEvent } from '../../../core/cloud/agent-reports';
import { ErrorCode } from '../../../core/errors/error-code';
import { LoggerService } from '../../../core/logging/logger-service';
import { createEvent, createJobError } from './device-event';
import { isRestartLike, readArguments } from './job-kinds';

/** That the player has started, and what has become of the job that was current when it stopped. */
export function listStartEvents(version: string, isKiosk: boolean, job?: AgentJob): AgentEvent[] {
  const message = isKiosk ? `${version} in Kiosk Mode` : version;
  const started = createEvent(
    'playerStarted',
    message,
    job && isRestartLike(job) ? job : undefined,
  );
  if (!job || job.command === 'RESTART') {
    return [started];
  }
  if (job.command === 'REBOOT') {
    return [started, createEvent('rebootDeviceSucceeded', undefined, job)];
  }
  if (job.command === 'UPDATE_PLAYER') {
    return [started, judgeUpdate(version, job)];
  }
  LoggerService.warn('agent', 'A job was executing when Player has been stoppped.', job);
  return [started, createJobError(ErrorCode.JobFailedPlayerExit_11015, job)];
}

/** A package lies in a folder that is named after its version. */
function judgeUpdate(version: string, job: AgentJob): AgentEvent {
  const wanted = String(readArguments(job)['url']).split('/').at(-2) ?? 'an unknown version';
  return wanted === version.replaceAll('+', '-')
    ? createEvent('updatePlayerSucceeded', version, job)
    : createEvent('updatePlayerFailed', `${version} is different from ${wanted}`, job, -2);
}
