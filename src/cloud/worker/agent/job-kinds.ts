import type { AgentJob } from '../../../core/cloud/agent-job';
import { parseJobArgumentsString, type JobArguments } from '../../../core/cloud/job-arguments';

/** Whether it runs on arrival, beside whatever else does. */
export function isImmediatJob({ jobType, schedule, command }: AgentJob): boolean {
  return (
    (jobType === 'SYSTEM' && !schedule) ||
    ['UPDATE_EXP_CANCEL', 'UPDATE_PLAYER_CANCEL', 'CLEAR_JOBS'].includes(command)
  );
}

/** Whether it becomes the current job. No event would ever end any other. */
export function holdsQueue(job: AgentJob): boolean {
  return (
    job.jobType !== 'SYSTEM' && (['PLAY', 'UPDATE_EXP'].includes(job.command) || isRestartLike(job))
  );
}

/** Whether it is the player's next start that ends it. */
export function isRestartLike({ command }: AgentJob): boolean {
  return ['RESTART', 'REBOOT', 'UPDATE_PLAYER'].includes(command);
}

export function needsPollingFast(job: AgentJob | undefined): boolean {
  return job?.command === 'UPDATE_EXP' || job?.command === 'SNAPSHOT';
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
