import type { AgentJob } from '../../../core/cloud/agent-job';
import { longestTimerDelay } from '../../../core/utils/long-timers';
import { LoggerService } from '../../../core/logging/logger-service';
import { DateUtils } from '../../../core/utils/date-utils';

/** Between two jobs without schedule, so that the page has left an experience before it plays the next. */
const pause = 1000;
/** Later than this, the device has slept or its clock has jumped: the occurrence counts as missed. */
const longestLateness = 5 * 60_000;

/** Wakes the queue when its next job is due. */
export class JobAlarm {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private instant = Infinity;
  /** The scheduled jobs of that instant, in their order. */
  private jobIds: string[] = [];
  private lastLogged = '';

  constructor(private readonly ring: () => void) {}

  isSetFor(jobId: string): boolean {
    return this.jobIds.includes(jobId);
  }

  set(queue: readonly AgentJob[]): void {
    this.cancel();
    const now = Date.now();
    const toTime = (job: AgentJob) =>
      job.schedule ? (job.nextExecutionDate?.getTime() ?? Infinity) : now + pause;
    const instant = Math.min(...queue.map(toTime));
    const jobs = queue.filter((job) => job.schedule && toTime(job) === instant);
    const isArmed = instant - now < longestTimerDelay;
    if (isArmed) {
      this.instant = instant;
      this.jobIds = jobs.map(({ jobId }) => jobId);
      this.wait();
    }
    if (jobs[0]?.nextExecutionDate) {
      this.log(jobs[0], jobs[0].nextExecutionDate, isArmed);
    }
  }

  /** Cancels it, and gives the jobs whose instant has come: the timer may be late. */
  takeDueJobIds(now: number): string[] {
    const lateness = now - this.instant;
    const due = lateness >= 0 && lateness <= longestLateness ? this.jobIds : [];
    this.cancel();
    return due;
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.instant = Infinity;
    this.jobIds = [];
  }

  /** A timer can also be early. */
  private wait(): void {
    const delay = Math.min(this.instant - Date.now(), longestTimerDelay);
    this.timer = setTimeout(() => (Date.now() < this.instant ? this.wait() : this.ring()), delay);
  }

  private log(job: AgentJob, date: Date, isArmed: boolean): void {
    const hash = [job.jobId, date.toISOString(), isArmed].join('-');
    if (hash === this.lastLogged) {
      return;
    }
    this.lastLogged = hash;
    const time = DateUtils.toLocalTime(date);
    LoggerService.log('agent', `Next job is scheduled to launch at ${time}.\nJob:`, job);
    if (!isArmed) {
      const text = 'Next job is more than 24.8days, it will be really scheduled later.';
      LoggerService.log('agent', text);
    }
  }
}
