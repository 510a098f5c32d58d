import type { AgentJob } from '../../../core/cloud/agent-job';
import type { AgentEvent } from '../../../core/cloud/agent-reports';
import { ErrorCode } from '../../../core/errors/error-code';
import { LoggerService } from '../../../core/logging/logger-service';
import { createEvent, createJobError } from './device-event';
import { isImmediateJob } from './job-kinds';
import { getJobNextDate } from './job-schedule';
import type { JobStore } from './job-store';

interface Admission {
  isAdmitted: boolean;
  /** What the service is to hear of it. */
  events: AgentEvent[];
  hasNewSchedule?: boolean;
}

/** Leaves out what a CLEAR_JOBS further down was to clear, so that nobody hears of it again. */
export function dropClearedJobs(jobs: AgentJob[]): AgentJob[] {
  const isCleared = (job: AgentJob, index: number) =>
    jobs
      .slice(index + 1)
      .some(({ command, creationDate }) => command === 'CLEAR_JOBS' && !isLater(job, creationDate));
  return jobs.filter((job, index) => isImmediateJob(job) || !isCleared(job, index));
}

function isLater({ creationDate }: AgentJob, date: Date | undefined): boolean {
  return creationDate !== undefined && date !== undefined && creationDate > date;
}

/** Whether a job from a poll enters the queue, which may know it already. */
export function examineJob(job: AgentJob, store: JobStore): Admission {
  const queued = store.getJob(job.jobId);
  const twin = queued ?? store.getDeletedJob(job.jobId);
  if (twin && !haveSameSchedule(job, twin)) {
    const events = [createEvent('jobScheduleChanged', '', job)];
    return { isAdmitted: true, events, hasNewSchedule: true };
  }
  if (twin && !queued) {
    const text = `The same job with id ${job.jobId} is deleted, do not add it to the DataBase`;
    LoggerService.log('agent', text);
    return { isAdmitted: false, events: [] };
  }
  if (twin || job.status !== 'WAITING_FOR_PLAYER') {
    return { isAdmitted: true, events: [] };
  }
  const receipt = createEvent('jobSentToPlayer', '', job);
  if (job.schedule?.cron && !getJobNextDate(job)) {
    const refusal = createJobError(ErrorCode.JobCronParsingFailed_11010, job);
    return { isAdmitted: false, events: [receipt, refusal] };
  }
  return { isAdmitted: true, events: [receipt] };
}

function haveSameSchedule(first: AgentJob, second: AgentJob): boolean {
  return (['startDate', 'endDate', 'cron'] as const).every(
    (name) => (first.schedule?.[name] ?? '') === (second.schedule?.[name] ?? ''),
  );
}
