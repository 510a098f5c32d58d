import type { AgentJob } from '../../../core/cloud/agent-job';
import type { AgentEvent } from '../../../core/cloud/agent-reports';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { CurrentJob } from './current-job';
import { createEvent, createJobError, type JobStatus } from './device-event';
import { JobAlarm } from './job-alarm';
import { examineJob } from './job-intake';
import { holdsQueue, isImmediateJob, readJobIdArgument } from './job-kinds';
import { JobStore } from './job-store';
import { logFailure } from './log-failure';

interface JobHandlers {
  /** Sends an event about a job, and ends none. */
  report(event: AgentEvent): void;
  /** For the commands that are not about the queue. The promise tells when the job's start is stored. */
  carryOut(job: AgentJob, stored: Promise<unknown>): void;
}

const contextKey = 'JOB_CONTEXT';
const restartPatience = 60_000;
const logStoreFailure = logFailure('Fail to store jobs');

/** Decides when each job runs. The database follows its decisions; none waits for it. */
export class JobRunner {
  readonly store: JobStore;
  current: CurrentJob | undefined;
  private lastExecutedJob: AgentJob | undefined;
  /** Absent while the queue stands still. */
  private startTime: Date | undefined;
  private readonly alarm = new JobAlarm(() => this.tryDequeueNextJob());

  constructor(
    private readonly environment: PlayerEnvironment,
    private readonly handlers: JobHandlers,
  ) {
    this.store = new JobStore(environment);
  }

  private get settings() {
    return DatabaseService.agentDB(this.environment).settings;
  }

  /** The job that was current when the player stopped is so again, until the event of its outcome. */
  async start(startTime: Date, signal: AbortSignal): Promise<AgentJob | undefined> {
    const logLoadFailure = logFailure('Fail to load jobs');
    await this.store.loadJobs(signal).catch(logLoadFailure);
    const job = (await this.settings.get(contextKey).catch(logLoadFailure)) as AgentJob | undefined;
    if (signal.aborted) {
      return undefined;
    }
    this.startTime = startTime;
    this.current = job && job.command !== 'STOP_PLAYER' ? new CurrentJob(job) : undefined;
    if (this.current) {
      this.current.isEnding = true;
    }
    return this.current?.job;
  }

  /** The current job stays, for the next start to report. */
  stop(): void {
    this.startTime = this.lastExecutedJob = undefined;
    this.alarm.cancel();
    this.store.clearJobs().catch(logStoreFailure);
    if (this.current?.restartTimer !== undefined) {
      void this.setJobContext(undefined);
    }
  }

  listJobs() {
    return {
      currentJob: this.current?.job,
      lastExecutedJob: this.lastExecutedJob,
      jobQueue: this.store.getJobQueue(),
      deletedJobs: this.store.getDeletedJobs(),
    };
  }

  parseJobsResult(jobs: AgentJob[]): void {
    const admitted: AgentJob[] = [];
    const deletions: AgentJob[] = [];
    for (const job of jobs.filter(({ command }) => command !== 'NONE')) {
      if (!isImmediateJob(job)) {
        admitted.push(...this.admit(job));
      } else if (job.command === 'DELETE_JOB') {
        deletions.push(job);
      } else {
        this.requestJobExecution(job);
      }
    }
    this.store.storeJobs(admitted).catch(logStoreFailure);
    // After an outage, a job and its deletion come in one reply.
    deletions.forEach((job) => this.requestJobExecution(job));
  }

  tryDequeueNextJob(): void {
    if (!this.startTime) {
      return;
    }
    const now = Date.now();
    for (const jobId of this.alarm.takeDueJobIds(now)) {
      const job = this.store.getJob(jobId);
      if (job && !this.current) {
        this.requestJobExecution(job);
      }
    }
    let queue = this.tidyQueue(now);
    if (!this.current && queue.length > 0 && !queue[0].schedule) {
      this.requestJobExecution(queue[0]);
      queue = queue.filter((job) => this.store.getJob(job.jobId));
    }
    if (!this.current) {
      this.alarm.set(queue);
    }
  }

  endCurrentJob(current: CurrentJob, status: JobStatus, code: number): void {
    // While it is still current, so that what fell into its own run doesn't count as missed.
    this.tidyQueue(Date.now());
    const job = this.store.getJob(current.job.jobId) ?? current.job;
    job.lastExecution = {
      ...job.lastExecution,
      lastExecutionStatus: status === 'succeeded' ? 'ok' : 'failed',
      lastExecutionCode: code,
    };
    this.lastExecutedJob = job;
    void this.setJobContext(undefined);
    this.store.updateJobs([job]).catch(logStoreFailure);
  }

  /** The page has begun to restart, so the job is left for the next start to end. */
  confirmRestart(): void {
    if (this.current) {
      clearTimeout(this.current.restartTimer);
      this.current.restartTimer = undefined;
    }
  }

  setJobContext(job: AgentJob | undefined): Promise<unknown> {
    clearTimeout(this.current?.restartTimer);
    this.current = job && new CurrentJob(job);
    return this.storeJobContext();
  }

  private storeJobContext(): Promise<unknown> {
    const { current, settings } = this;
    const write: Promise<unknown> = current
      ? settings.put(current.job, contextKey)
      : settings.delete(contextKey);
    return write.catch(logStoreFailure);
  }

  /** Gives the job when it is to be stored. */
  private admit(job: AgentJob): AgentJob[] {
    const { isAdmitted, events, hasNewSchedule } = examineJob(job, this.store);
    if (hasNewSchedule) {
      this.store.removeDeletedJob(job.jobId);
      if (this.current?.job.jobId === job.jobId) {
        this.current.job = job;
        void this.storeJobContext();
      }
    }
    events.forEach((event) => this.handlers.report(event));
    return isAdmitted ? [job] : [];
  }

  /** Reports what was missed and drops what has expired. Gives the rest, in order. */
  private tidyQueue(now: number): AgentJob[] {
    const { store, startTime, current } = this;
    if (!startTime) {
      return [];
    }
    const queue = store.updateJobsQueue(now);
    const missed = store.searchJobsWithMissingOccurrences(now, startTime, current?.job);
    for (const job of missed) {
      const { lastExecutionCode, lastExecutionDate } = job.lastExecution!;
      const error = createJobError(lastExecutionCode!, job);
      this.handlers.report({ ...error, eventTime: lastExecutionDate! });
    }
    Promise.all([store.updateJobs(missed), store.deleteExpiredJobs()]).catch(logStoreFailure);
    return queue.filter((job) => job.nextExecutionDate);
  }

  private requestJobExecution(job: AgentJob): void {
    const now = new Date();
    job.lastExecution = {
      lastExecutionCheck: now,
      lastExecutionDate: now,
      lastExecutionStatus: 'ok',
      lastExecutionCode: 0,
    };
    const stored = isImmediateJob(job) ? Promise.resolve() : this.takeFromQueue(job);
    LoggerService.info('agent', `Requesting job execution: ${job.command} - ${job.arguments}`, job);
    if (job.command === 'CLEAR_JOBS') {
      this.clearJobs(job);
    } else if (job.command === 'DELETE_JOB') {
      this.deleteJob(job);
    } else {
      this.handlers.carryOut(job, stored);
    }
  }

  private takeFromQueue(job: AgentJob): Promise<unknown> {
    const { store } = this;
    const context = holdsQueue(job) ? this.setJobContext(job) : undefined;
    if (this.current && ['RESTART', 'REBOOT'].includes(job.command)) {
      // A platform that can't do it says nothing.
      this.current.restartTimer = setTimeout(() => {
        void this.setJobContext(undefined);
        this.tryDequeueNextJob();
      }, restartPatience);
    }
    const write = job.schedule?.cron ? store.updateJobs([job]) : store.deleteJob(job.jobId);
    return Promise.all([context, write.catch(logStoreFailure)]);
  }

  private clearJobs(request: AgentJob): void {
    this.store.clearJobs().catch(logStoreFailure);
    const running = this.current?.job;
    if (running?.command === 'UPDATE_EXP') {
      const target = `jobid=${encodeURIComponent(running.jobId)}`;
      this.requestJobExecution({ ...request, command: 'UPDATE_EXP_CANCEL', arguments: target });
    }
  }

  private deleteJob(request: AgentJob): void {
    const job = this.store.getJob(readJobIdArgument(request, 'jobId'));
    if (!job) {
      return;
    }
    if (this.alarm.isSetFor(job.jobId)) {
      LoggerService.info(
        'agent',
        'A delete was called for a job already scheduled with timeout. Schedule has been cancelled for this job.',
      );
    }
    this.store.deleteJob(job.jobId).catch(logStoreFailure);
    this.handlers.report({ ...createEvent('jobDeleted', '', job), requestorJob: request });
  }
}
