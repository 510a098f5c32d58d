import type { AgentJob } from '../../../core/cloud/agent-job';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { ErrorCode } from '../../../core/errors/error-code';
import { DatabaseService } from '../../../core/storage/database-service';
import { findMissedOccurrence, getJobNextDate } from './job-schedule';

const deletedJobMemory = 7 * 86_400_000;

/** The queue of jobs and its copy in the database. Each operation changes the queue before it waits. */
export class JobStore {
  private queue: AgentJob[] = [];
  /** So that a poll which gives them again doesn't bring them back. */
  private deletedJobs: AgentJob[] = [];

  constructor(private readonly environment: PlayerEnvironment) {}

  private get table() {
    return DatabaseService.agentDB(this.environment).jobs;
  }

  async loadJobs(signal: AbortSignal): Promise<void> {
    const jobs = await this.table.toArray();
    if (!signal.aborted) {
      this.queue = jobs;
    }
  }

  async storeJobs(jobs: AgentJob[]): Promise<void> {
    for (const job of jobs) {
      const twin = this.getJob(job.jobId);
      job.lastExecution = twin?.lastExecution ?? job.lastExecution;
      job.nextExecutionDate = getJobNextDate(job);
      this.queue = [...this.queue.filter((queued) => queued !== twin), job];
    }
    await this.updateJobs(jobs);
  }

  /** Leaves out those that have left the queue: one that ends after a logout must not come back. */
  async updateJobs(jobs: AgentJob[]): Promise<void> {
    const queued = jobs.filter((job) => this.queue.includes(job));
    if (queued.length > 0) {
      await this.table.bulkPut(queued);
    }
  }

  async clearJobs(): Promise<void> {
    this.queue = [];
    this.deletedJobs = [];
    await this.table.clear();
  }

  /** In the order in which the jobs are due. */
  getJobQueue(): AgentJob[] {
    this.updateJobsQueue(Date.now());
    return [...this.queue];
  }

  getDeletedJobs(): AgentJob[] {
    return [...this.deletedJobs];
  }

  getJob(jobId: string | undefined): AgentJob | undefined {
    return this.queue.find((job) => job.jobId === jobId);
  }

  getDeletedJob(jobId: string): AgentJob | undefined {
    return this.deletedJobs.find((job) => job.jobId === jobId);
  }

  removeDeletedJob(jobId: string): void {
    this.deletedJobs = this.deletedJobs.filter((job) => job.jobId !== jobId);
  }

  /** Gives the queue itself. */
  updateJobsQueue(now: number): readonly AgentJob[] {
    for (const job of this.queue) {
      job.nextExecutionDate = getJobNextDate(job, now);
    }
    const toTime = (job: AgentJob) => job.nextExecutionDate?.getTime() ?? Number.MAX_VALUE;
    return this.queue.sort(
      (a, b) => toTime(a) - toTime(b) || (a.priority ?? 0) - (b.priority ?? 0),
    );
  }

  /** Marks and gives them, each once for all that it has missed. The queue must be updated for `now`. */
  searchJobsWithMissingOccurrences(now: number, startTime: Date, currentJob?: AgentJob) {
    // A device without a battery begins in 1970 or 2015. What it examined then would all seem missed later.
    const existing = this.queue.filter(
      ({ creationDate }) => !(creationDate && creationDate > new Date(now)),
    );
    return existing.filter((job) => {
      const missed = job.jobType === 'SYSTEM' ? undefined : findMissedOccurrence(job, now);
      // What is due in this very millisecond can still run, or still be missed.
      const isDue = job.nextExecutionDate?.getTime() === now;
      const lastExecutionCheck = new Date(isDue ? now - 1 : now);
      if (!missed || (job.jobId === currentJob?.jobId && missed >= startTime)) {
        job.lastExecution = { ...job.lastExecution, lastExecutionCheck };
        return false;
      }
      job.lastExecution = {
        lastExecutionCheck,
        lastExecutionDate: missed,
        lastExecutionStatus: 'failed',
        lastExecutionCode:
          missed < startTime ? ErrorCode.JobSkipped_11002 : ErrorCode.JobStartConflict_11001,
      };
      return true;
    });
  }

  async deleteExpiredJobs(): Promise<void> {
    const expired = this.queue.filter((job) => !job.nextExecutionDate);
    if (expired.length > 0) {
      this.queue = this.queue.filter((job) => job.nextExecutionDate);
      await this.table.bulkDelete(expired.map(({ jobId }) => jobId));
    }
  }

  async deleteJob(jobId: string): Promise<void> {
    const job = this.getJob(jobId);
    if (job) {
      this.queue = this.queue.filter((queued) => queued !== job);
      this.deletedJobs = [...this.deletedJobs, job].filter(isRecent);
    }
    await this.table.delete(jobId);
  }
}

function isRecent({ lastExecution, creationDate }: AgentJob): boolean {
  return [lastExecution?.lastExecutionDate, creationDate].some(
    (date) => date && Date.now() - date.getTime() < deletedJobMemory,
  );
}
