import type { AgentJob } from '../../../core/cloud/agent-job';
import { longestTimerDelay } from '../../../core/utils/long-timers';
import { LoggerService } from '../../../core/logging/logger-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { DurationFormat } from '../../../core/utils/duration-format';
import { readJsonRecord } from '../cloud-fetch';
import { JobConverter, type VexaJob } from './job-converter';
import { dropClearedJobs } from './job-intake';
import { logFailure } from './log-failure';
import type { MonitoringLink } from './monitoring-link';

type PollingMode = 'slow' | 'fast';

interface PollListener {
  /** Hears of every poll's end, with no jobs when it failed. */
  takeJobs(jobs: AgentJob[]): void;
  needsPollingFast(): boolean;
}

const POLLING_SLOW_TIME = 30_000;
const POLLING_FAST_TIME = 5000;
const STOP_POLLING_FAST_TIMEOUT = 60_000;

const settingKeys = { slow: 'POLLING_SLOW', fast: 'POLLING_FAST' };

/** Asks the monitoring service for one account's jobs, until the signal says that it has gone. */
export class JobPoller {
  private mode: PollingMode | undefined;
  private interval: number | undefined;
  private readonly intervals = { slow: POLLING_SLOW_TIME, fast: POLLING_FAST_TIME };
  private isFirstPoll = true;
  private pollTimer: ReturnType<typeof setInterval> | undefined;
  private fastModeCheck: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly link: MonitoringLink,
    private readonly listener: PollListener,
    private readonly signal: AbortSignal,
  ) {
    signal.addEventListener('abort', () => this.stopPollingJobs());
  }

  private get settings() {
    return DatabaseService.agentDB(this.link.environment).settings;
  }

  async loadIntervals(): Promise<void> {
    for (const mode of ['slow', 'fast'] as const) {
      this.takeInterval(mode, Number(await this.settings.get(settingKeys[mode])));
    }
  }

  /** Polls at once, and slowly from then on unless a job has chosen otherwise. */
  start(): void {
    void this.getJobs();
    if (!this.mode) {
      this.startPollingJobs('slow');
    }
  }

  /** A text that doesn't begin with a positive number leaves the mode its interval. */
  setPollingTime(mode: PollingMode, text: string | null | undefined): void {
    if (this.takeInterval(mode, parseInt(text ?? '', 10))) {
      this.settings
        .put(this.intervals[mode], settingKeys[mode])
        .catch(logFailure('Fail to store the polling interval'));
    }
    this.startPollingJobs(mode);
  }

  startPollingJobs(mode: PollingMode): void {
    this.stopTimers();
    this.mode = mode;
    if (this.interval !== this.intervals[mode]) {
      this.interval = this.intervals[mode];
      const duration = DurationFormat.toReadableString(this.interval);
      LoggerService.info('agent', `Go into polling '${mode}' mode (${duration})'`);
    }
    this.startFastModeAutoStop();
    this.pollTimer = setInterval(() => void this.getJobs(), this.interval);
  }

  startFastModeAutoStop(): void {
    if (this.mode !== 'fast') {
      return;
    }
    clearInterval(this.fastModeCheck);
    this.fastModeCheck = setInterval(() => {
      if (!this.listener.needsPollingFast()) {
        LoggerService.log('agent', 'Automatically stop fast polling mode.');
        this.startPollingJobs('slow');
      }
    }, STOP_POLLING_FAST_TIMEOUT);
  }

  private stopPollingJobs(): void {
    LoggerService.log('agent', 'Player Agent stops polling jobs.');
    this.stopTimers();
    this.mode = this.interval = undefined;
  }

  private async getJobs(): Promise<void> {
    const record = { ...this.link.describeSender(new Date()), Source: 'PLAYER' };
    const { isFirstPoll } = this;
    const jobs = await this.fetchJobs(isFirstPoll ? '/getAllJobs' : '/getJobs', record);
    if (!isFirstPoll || !jobs) {
      this.deliver(dropClearedJobs(jobs ?? []));
      return;
    }
    if (!this.isFirstPoll) {
      // A later poll was quicker, and may have heard that these jobs are cleared.
      this.deliver([]);
      return;
    }
    this.isFirstPoll = false;
    const newJobs = (await this.fetchJobs('/getJobs', record)) ?? [];
    // Of a job that is in both replies, the later one is right.
    const olderJobs = jobs.filter(({ jobId }) => !newJobs.some((job) => job.jobId === jobId));
    const remaining = dropClearedJobs([...olderJobs, ...newJobs]);
    this.deliver(newJobs.filter((job) => remaining.includes(job)));
    // These may be about a job that only the older reply holds.
    const deletions = newJobs.filter(({ command }) => command === 'DELETE_JOB');
    this.deliver([...olderJobs.filter((job) => remaining.includes(job)), ...deletions]);
  }

  private async fetchJobs(path: string, record: object): Promise<AgentJob[] | undefined> {
    if (!(await this.link.isReady()) || this.signal.aborted) {
      return undefined;
    }
    const response = await this.link.post(path, record).catch((failure: unknown) => {
      LoggerService.warn('agent', 'Error fetching jobs:', failure);
    });
    try {
      return response?.ok ? await readJobs(response) : undefined;
    } catch (failure) {
      LoggerService.warn('agent', 'Error getting jobs:', failure);
      return undefined;
    }
  }

  private deliver(jobs: AgentJob[]): void {
    if (!this.signal.aborted) {
      this.listener.takeJobs(jobs);
    }
  }

  private takeInterval(mode: PollingMode, milliseconds: number): boolean {
    if (milliseconds > 0) {
      this.intervals[mode] = Math.min(milliseconds, longestTimerDelay);
    }
    return milliseconds > 0;
  }

  private stopTimers(): void {
    clearInterval(this.pollTimer);
    clearInterval(this.fastModeCheck);
  }
}

async function readJobs(response: Response): Promise<AgentJob[]> {
  const reply = await readJsonRecord<{ GetResult: { Jobs?: VexaJob[] } }>(response);
  if (!reply?.GetResult) {
    throw new Error('The reply holds no result.');
  }
  return (reply.GetResult.Jobs ?? []).map(JobConverter.convertJobFromVexa);
}
