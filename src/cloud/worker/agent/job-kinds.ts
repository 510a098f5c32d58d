import type { AgentCommand, AgentJob } from '../../../core/cloud/agent-job';
import { parseJobArgumentsString, type JobArguments } from '../../../core/cloud/job-arguments';

interface JobKind {
  /** It runs on arrival, even with a schedule. */
  isImmediate?: boolean;
  /** It becomes the current job, until an event in `device-event.ts` ends it. */
  holdsQueue?: boolean;
  /** It is the player's next start that ends it. */
  isRestartLike?: boolean;
  /** An operator waits for it, and perhaps to cancel it. */
  needsPollingFast?: boolean;
}

const kinds = new Map<string | undefined, JobKind>(
  Object.entries({
    PLAY: { holdsQueue: true },
    UPDATE_EXP: { holdsQueue: true, needsPollingFast: true },
    UPDATE_EXP_CANCEL: { isImmediate: true },
    UPDATE_PLAYER: { holdsQueue: true, isRestartLike: true },
    UPDATE_PLAYER_CANCEL: { isImmediate: true },
    STOP: {},
    SNAPSHOT: { needsPollingFast: true },
    LOGS: {},
    RESTART: { holdsQueue: true, isRestartLike: true },
    REBOOT: { holdsQueue: true, isRestartLike: true },
    CONFIG: {},
    CLEAR_JOBS: { isImmediate: true },
    DELETE_JOB: {},
    POLLING_FAST: {},
    POLLING_SLOW: {},
    FULL_STATUS: {},
  } satisfies Record<AgentCommand, JobKind>),
);

function is(job: AgentJob | undefined, trait: keyof JobKind): boolean {
  return kinds.get(job?.command)?.[trait] === true;
}

/** Whether it runs on arrival, beside whatever else does. */
export function isImmediateJob(job: AgentJob): boolean {
  return (job.jobType === 'SYSTEM' && !job.schedule) || is(job, 'isImmediate');
}

/** Whether it becomes the current job. No event would ever end any other. */
export function holdsQueue(job: AgentJob): boolean {
  return job.jobType !== 'SYSTEM' && is(job, 'holdsQueue');
}

export function isRestartLike(job: AgentJob): boolean {
  return is(job, 'isRestartLike');
}

export function needsPollingFast(job: AgentJob | undefined): boolean {
  return is(job, 'needsPollingFast');
}

export function asksToPlay(job: AgentJob | undefined): boolean {
  return Boolean(readArguments(job)['play']);
}

/** In lower case, as the identifiers of jobs are. */
export function readJobIdArgument(job: AgentJob | undefined, name: string): string | undefined {
  return readArguments(job)[name]?.toString().toLowerCase();
}

/** Unreadable ones count as none here: it is the page that reports such a job as failed. */
export function readArguments(job: AgentJob | undefined): Partial<JobArguments> {
  try {
    return parseJobArgumentsString(job?.arguments) ?? {};
  } catch {
    return {};
  }
}
