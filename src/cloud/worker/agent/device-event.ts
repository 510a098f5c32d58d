/*
 * Translates what happened on the device into the records that the monitoring service takes, and
 * decides which events settle a job. `findStatus` derives a status from the event and its job,
 * mostly from tables, and gives undefined for an event that settles nothing. Its result goes into
 * `createDeviceEvent`, which adds the job, the sender and the next date. The two smaller functions
 * build events that arise in the worker itself.
 */
import type { AgentCommand, AgentJob } from '../../../core/cloud/agent-job';
import type { AgentEvent } from '../../../core/cloud/agent-reports';
import { I18nService } from '../../../core/errors/i18n-service';
import { JobConverter } from './job-converter';
import { asksToPlay } from './job-kinds';
import { getJobNextDate } from './job-schedule';
import type { MonitoringLink } from './monitoring-link';

export type JobStatus = 'succeeded' | 'failed' | 'canceled' | 'deleted' | 'scheduled';

/**
 * Derived from the function, so a field added there becomes part of the type.
 */
export type DeviceEvent = ReturnType<typeof createDeviceEvent>;

/** The events that tell how a command ended. A job that holds the queue has no other end than these. */
const endings: Record<AgentCommand, Record<string, JobStatus>> = {
  PLAY: { playingExperience: 'succeeded', playExperienceFailed: 'failed' },
  // Else with `downloadEndings`, or with those of PLAY.
  UPDATE_EXP: { pushExperienceCanceled: 'canceled' },
  UPDATE_EXP_CANCEL: { jobCancelFailed: 'failed' },
  UPDATE_PLAYER: {
    updatePlayerSucceeded: 'succeeded',
    updatePlayerFailed: 'failed',
    updatePlayerCanceled: 'canceled',
  },
  UPDATE_PLAYER_CANCEL: { jobCancelFailed: 'failed' },
  STOP: {},
  SNAPSHOT: {},
  LOGS: {},
  // With the next "playerStarted".
  RESTART: {},
  REBOOT: { rebootDeviceSucceeded: 'succeeded' },
  CONFIG: {},
  CLEAR_JOBS: {},
  DELETE_JOB: { jobDeleted: 'deleted' },
  POLLING_FAST: {},
  POLLING_SLOW: {},
  FULL_STATUS: {},
};

/**
 * Flattening drops the command, so an event name must mean the same status for each command that
 * lists it. `jobCancelFailed` stands under two commands, both times as 'failed'. With differing
 * values the later entry would win.
 */
const fixedStatuses = new Map<string, JobStatus>([
  ['jobSentToPlayer', 'scheduled'],
  ['jobScheduleChanged', 'scheduled'],
  ...Object.values(endings).flatMap((events) => Object.entries(events)),
]);

/** The events with which a download ends, and its job unless that goes on to play. */
export const downloadEndings = new Map<string, JobStatus>([
  ['pushExperienceSucceeded', 'succeeded'],
  ['pushExperienceSkipped', 'succeeded'],
  ['pushExperienceFailed', 'failed'],
]);

/**
 * The special cases must come before the table lookup, since their status depends on the job or on
 * `forceJobEnded`.
 */
export function findStatus(event: AgentEvent, job: AgentJob | undefined): JobStatus | undefined {
  const { eventName, forceJobEnded } = event;
  if (eventName === 'playerStarted') {
    // An update and a reboot have success events of their own, so the start of the player doesn't
    // settle them. In all other cases, even without a job, it means success.
    return job?.command === 'UPDATE_PLAYER' || job?.command === 'REBOOT' ? undefined : 'succeeded';
  }
  if (eventName === 'playerError') {
    // An error alone leaves the job running. It fails only if the event also forces the end.
    return job && forceJobEnded ? 'failed' : undefined;
  }
  if (downloadEndings.has(eventName)) {
    // For a job that goes on to play, `pushExperienceSucceeded` gives undefined, and a later
    // `playingExperience` gives 'succeeded'. With `forceJobEnded` the download's own status counts
    // at once.
    return forceJobEnded || !asksToPlay(job) ? downloadEndings.get(eventName) : undefined;
  }
  return fixedStatuses.get(eventName);
}

export function createEvent(
  eventName: string,
  eventMessage: string | undefined,
  jobContext: AgentJob | undefined,
  eventCode = 0,
): AgentEvent {
  return { eventName, eventMessage, eventCode, eventTime: new Date(), jobContext };
}

export function createJobError(code: number, job: AgentJob): AgentEvent {
  const { message } = I18nService.getErrorMessages(code);
  // Without `forceJobEnded`, `findStatus` would give no status for this event and the job would
  // not count as failed.
  return { ...createEvent('playerError', message, job, code), forceJobEnded: true };
}

/** The event as the monitoring service takes it. */
export function createDeviceEvent(
  link: MonitoringLink,
  event: AgentEvent,
  job: AgentJob | undefined,
  status: JobStatus | undefined,
) {
  // A next date is looked up only for a job with a schedule or one just reported as scheduled.
  // Otherwise, or if there is none, the field is null.
  const hasNextDate = job && (job.schedule || status === 'scheduled');
  return {
    JobId: job?.jobId,
    JobSchedule: job
      ? JSON.stringify({ Command: job.command, Arguments: job.arguments, Schedule: job.schedule })
      : null,
    EventName: event.eventName,
    EventMessage: event.eventMessage ?? null,
    EventCode: event.eventCode,
    ...link.describeSender(event.eventTime),
    Source: job ? 'AGENT' : 'PLAYER',
    JobExecutionStatus: status && {
      Name: status,
      RequestorJob: event.requestorJob ? JobConverter.convertJobToVexa(event.requestorJob) : null,
      NextExecutionDate: (hasNextDate ? getJobNextDate(job) : undefined)?.toISOString() ?? null,
    },
  };
}
