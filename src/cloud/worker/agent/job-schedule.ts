import { CronExpressionParser } from 'cron-parser';
import type { AgentJob } from '../../../core/cloud/agent-job';
import { ErrorCode } from '../../../core/errors/error-code';
import { LoggerService } from '../../../core/logging/logger-service';
import { JobConverter } from './job-converter';

const hour = 3_600_000;
/** Longer than any change to or from summer time. */
const offsetChangeSpan = 3 * hour;
/** Of occurrences that didn't run. */
const missedCodes: number[] = [ErrorCode.JobSkipped_11002, ErrorCode.JobStartConflict_11001];

/** Every poll asks twice for each job, and the answer holds until the occurrence has come. */
const lastSearches = new WeakMap<AgentJob, { after: number; offset: number; time: number }>();

/** When the job is next due, the present included. Nothing when it has expired. */
export function getJobNextDate(job: AgentJob, now = Date.now()): Date | undefined {
  if (!job.schedule) {
    return new Date(now);
  }
  const { start, end } = readBounds(job);
  const after = Math.max(now - 1, start - 1, findRecentRun(job, now));
  if (job.schedule.cron) {
    return findOccurrence(job, after, end);
  }
  return start > after && now <= end ? new Date(start) : undefined;
}

/** The first occurrence before now that has neither run nor been examined. */
export function findMissedOccurrence(job: AgentJob, now: number): Date | undefined {
  if (!job.schedule) {
    return undefined;
  }
  const { start, end } = readBounds(job);
  const last = job.lastExecution?.lastExecutionCheck ?? job.lastExecution?.lastExecutionDate;
  if (!last && !job.schedule.startDate) {
    return undefined;
  }
  const since = (last ?? job.creationDate)?.getTime() ?? -Infinity;
  if (job.schedule.cron) {
    return findOccurrence(job, Math.max(since, start - 1), Math.min(end, now - 1));
  }
  const instant = Math.max(since, start);
  return instant < Math.min(end, now) ? new Date(instant) : undefined;
}

/** An unreadable date is NaN, with which nothing is ever due. */
function readBounds({ schedule }: AgentJob): { start: number; end: number } {
  return {
    start: schedule?.startDate ? Date.parse(schedule.startDate) : -Infinity,
    end: schedule?.endDate ? Date.parse(schedule.endDate) : Infinity,
  };
}

/**
 * What has run is not due again, in the same millisecond or after the clock was set back a little. A date
 * without status is the server's, one far ahead is that of a wrong clock, and so is one that seemed missed.
 */
function findRecentRun({ lastExecution }: AgentJob, now: number): number {
  const { lastExecutionStatus, lastExecutionCode, lastExecutionDate } = lastExecution ?? {};
  const hasRun = lastExecutionStatus && !missedCodes.includes(lastExecutionCode ?? 0);
  const time = hasRun && lastExecutionDate?.getTime();
  return time && time < now + hour ? time : -Infinity;
}

/** The first one that is later than `after`, and not later than `end`. */
function findOccurrence(job: AgentJob, after: number, end: number): Date | undefined {
  if (!(after < end)) {
    return undefined;
  }
  const offset = getOffset(after);
  let search = lastSearches.get(job);
  if (search?.offset !== offset || after < search.after || after >= search.time) {
    search = { after, offset, time: evaluateCron(job, after) };
    lastSearches.set(job, search);
  }
  return Number.isFinite(search.time) && search.time <= end ? new Date(search.time) : undefined;
}

/** Infinity when there is no occurrence. */
function evaluateCron({ jobId, schedule }: AgentJob, after: number): number {
  const isUtc = schedule?.dateReference === 'UTC';
  // Begun within a change of the clocks, the library repeats an hour in autumn and drops one in spring.
  const earlier = after - offsetChangeSpan;
  const hasOffsetChanged = !isUtc && getOffset(earlier) !== getOffset(after);
  try {
    const occurrences = CronExpressionParser.parse(JobConverter.cutCronFields(schedule!.cron!), {
      currentDate: new Date(hasOffsetChanged ? earlier : after),
      tz: isUtc ? 'UTC' : undefined,
      // "H" must stand for the same number at every reading.
      hashSeed: jobId,
    });
    let time: number;
    do {
      time = occurrences.next().getTime();
    } while (time <= after);
    return time;
  } catch (failure) {
    LoggerService.error('agent', 'Fail to parse cron expression:', failure);
    return Infinity;
  }
}

function getOffset(time: number): number {
  return new Date(time).getTimezoneOffset();
}
