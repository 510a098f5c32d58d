/*
 * Runs the agent for whoever is signed in: it polls for jobs, has them carried out and reports
 * what became of them. `follow` opens a shift for an account and closes it again, while the runner
 * and the outbox live on from one shift to the next. Polled jobs go to the runner, which calls
 * `carryOut`. Polling and status commands are handled there, and the others are pushed to the
 * page. Events come back through `sendDeviceEvent`, which reports them, ends the current job on a
 * final status and lets the next one begin.
 */
import type { AgentJob } from '../../../core/cloud/agent-job';
import type { AgentEvent } from '../../../core/cloud/agent-reports';
import type { AccountInfo } from '../../../core/cloud/cloud-records';
import { LoggerService } from '../../../core/logging/logger-service';
import { ESettingName } from '../../../core/settings/setting-names';
import { DatabaseService } from '../../../core/storage/database-service';
import { DurationFormat } from '../../../core/utils/duration-format';
import { createDeviceEvent, downloadEndings, findStatus } from './device-event';
import { EventOutbox } from './event-outbox';
import { needsPollingFast } from './job-kinds';
import { JobPoller } from './job-poller';
import { JobRunner } from './job-runner';
import { logFailure } from './log-failure';
import type { MonitoringLink } from './monitoring-link';
import { listStartEvents } from './start-events';
import { StatusReporter } from './status-reporter';

/** What lasts from the agent's start for an account until that account goes. */
interface Shift {
  /**
   * Its signal goes to the poller, the reporter and the runner, and `start` checks it between its
   * steps.
   */
  controller: AbortController;
  poller: JobPoller;
  reporter: StatusReporter;
  /**
   * Set only during the random delay, which is how `stop` knows that polling had not begun.
   */
  startTimer?: ReturnType<typeof setTimeout>;
}

/** Spreads the load of devices that are switched on together. */
const longestStartDelay = 60_000;
const logStatusFailure = logFailure('Fail to send full status.');

/** The agent of one environment. */
export class Agent {
  readonly runner: JobRunner;
  private readonly outbox: EventOutbox;
  /**
   * Undefined while nobody is signed in. Its identity also serves as a check: work that finishes
   * late compares it with the shift it began in.
   */
  private shift: Shift | undefined;

  constructor(
    readonly link: MonitoringLink,
    private readonly pushJob: (job: AgentJob) => void,
  ) {
    this.outbox = new EventOutbox(link);
    this.runner = new JobRunner(link.environment, {
      // Goes to `report` directly, so an event from the runner does not pass through the
      // job-ending steps of `sendDeviceEvent`.
      report: (event) => void this.report(event, event.jobContext),
      carryOut: (job, stored) => this.carryOut(job, stored),
    });
  }

  /** Absent without a session. */
  get reporter(): StatusReporter | undefined {
    return this.shift?.reporter;
  }

  /** Takes who is signed in now. */
  follow(account: AccountInfo | undefined): void {
    // Must be worked out before the next line replaces the account it compares with.
    const isSameUser = this.shift && account?.userId === this.link.account?.userId;
    this.link.account = account;
    if (!account) {
      this.stop();
    } else if (isSameUser) {
      // The shift goes on for the same user, so neither polling nor the current job is disturbed.
      this.reporter?.catchUp().catch(logStatusFailure);
    } else {
      if (this.shift) {
        this.stop();
        // Happens only when one user directly replaces another. A sign-out stops the shift without
        // this step.
        void this.runner.setJobContext(undefined);
      }
      this.start().catch(logFailure('Agent woker was not updated'));
    }
  }

  /** Completes when the event is sent or stored. One with a final status then ends the current job. */
  async sendDeviceEvent(event: AgentEvent): Promise<void> {
    const { runner } = this;
    const { current } = runner;
    const { eventName, jobContext } = event;
    // A job named by the event comes first, in its stored form if the store has it. Otherwise the
    // current job is taken, provided the event is meant for it. If neither applies, the event is
    // reported without a job.
    const job = jobContext
      ? (runner.store.getJob(jobContext.jobId) ?? jobContext)
      : current?.isMeantBy(event)
        ? current.job
        : undefined;
    // Set only if the event concerns the job that is running now. An event about another job must
    // not end this one.
    const run = job?.jobId === current?.job.jobId ? current : undefined;
    const status = findStatus(event, job);
    // Leaves 'succeeded', 'failed' and 'canceled'. A deleted or newly scheduled job has not been
    // run to an end.
    const isFinal = status !== undefined && status !== 'scheduled' && status !== 'deleted';
    if (run) {
      // Marked before the `await` below: `isMeantBy` then refuses further events without a job,
      // which could arrive while this one is being sent. `||=` keeps a mark that is already set.
      run.isEnding ||= isFinal;
      run.isDownloadOver ||= downloadEndings.has(eventName);
    }
    if (eventName === 'restartingPlayer' || eventName === 'rebootingDevice') {
      runner.confirmRestart();
    }

    await this.report(event, job);

    // The current job may have changed during the `await`, so it is compared once more before it
    // is ended.
    if (run && isFinal && run === runner.current) {
      if (needsPollingFast(run.job)) {
        this.shift?.poller.startFastModeAutoStop();
      }
      runner.endCurrentJob(run, status, event.eventCode);
    }
    // A cancelled download is still clearing up: the next job waits for the next poll.
    if (isFinal && eventName !== 'pushExperienceCanceled') {
      // Reached by a final event without a running job too, since that may also be the moment to
      // go on.
      runner.tryDequeueNextJob();
    }
  }

  private report(event: AgentEvent, job: AgentJob | undefined): Promise<void> {
    const status = findStatus(event, job);
    const subject = `for job '${job?.command}' (${job?.jobId})`;
    LoggerService.log('agent', `Send event '${event.eventName}' (status=${status}) ${subject}`);
    return this.outbox.send(createDeviceEvent(this.link, event, job, status));
  }

  private async start(): Promise<void> {
    LoggerService.info('agent', 'Starting Player Agent');
    const startTime = new Date();
    // Assigned before the first `await`, so that a `stop` during the start finds the shift and can
    // abort it.
    const shift = (this.shift = this.createShift(startTime));
    const { signal } = shift.controller;
    this.outbox.activate();

    // A failed read is logged and does not keep the agent from starting.
    await shift.poller.loadIntervals().catch(logFailure('Fail to read the polling intervals'));
    const isKiosk = await this.isKiosk().catch(logFailure('Fail to read the kiosk mode'));
    const storedJob = await this.runner.start(startTime, signal);
    const { Version = '' } = this.link.device;
    // Sent one by one, to keep their order. The signal is checked before each, as the account can
    // go while an event is on its way. Any setting other than `true` counts as no kiosk.
    for (const event of listStartEvents(Version, isKiosk === true, storedJob)) {
      if (!signal.aborted) {
        await this.sendDeviceEvent(event);
      }
    }
    if (!signal.aborted) {
      this.pollAfterDelay(shift);
    }
  }

  private createShift(startTime: Date): Shift {
    const { link, runner } = this;
    const controller = new AbortController();
    const listener = {
      takeJobs: (jobs: AgentJob[]) => {
        // New jobs have to be in the store before the runner looks for the next one.
        runner.parseJobsResult(jobs);
        runner.tryDequeueNextJob();
      },
      needsPollingFast: () => needsPollingFast(runner.current?.job),
    };
    return {
      controller,
      poller: new JobPoller(link, listener, controller.signal),
      reporter: new StatusReporter(link, startTime, controller.signal),
    };
  }

  private pollAfterDelay(shift: Shift): void {
    // Gives 0 to 60,000 ms. A random value of 0.25 makes 15,000 ms.
    const delay = Math.round(Math.random() * longestStartDelay);
    const duration = DurationFormat.toReadableString(delay);
    const text = `Agent will send status and start polling after random delay of ${duration}`;
    LoggerService.log('agent', text);
    shift.startTimer = setTimeout(() => {
      // Cleared first, or a later `stop` would log that the account went during the delay.
      shift.startTimer = undefined;
      shift.reporter.sendFullStatus().catch(logStatusFailure);
      shift.poller.start();
      this.outbox.startSendEventLoop();
    }, delay);
  }

  private stop(): void {
    if (this.shift?.startTimer !== undefined) {
      clearTimeout(this.shift.startTimer);
      const text =
        'Player was logged out during agent random starting delay. Agent will not start.';
      LoggerService.warn('agent', text);
    }
    // Aborts before the reference is dropped, as nothing else here could reach the controller
    // afterwards.
    this.shift?.controller.abort();
    this.shift = undefined;
    this.outbox.deactivate();
    this.runner.stop();
  }

  private carryOut(job: AgentJob, stored: Promise<unknown>): void {
    // Remembered for the check after `stored`: if the shift has changed by then, the job is not
    // pushed to the page.
    const { shift } = this;
    if (job.command === 'POLLING_FAST' || job.command === 'POLLING_SLOW') {
      shift?.poller.setPollingTime(job.command === 'POLLING_FAST' ? 'fast' : 'slow', job.arguments);
    } else if (job.command === 'FULL_STATUS') {
      shift?.reporter.sendFullStatus().catch(logStatusFailure);
    } else {
      if (needsPollingFast(job)) {
        // Begins before the page has the job. `sendDeviceEvent` starts the automatic stop when
        // that job ends.
        shift?.poller.startPollingJobs('fast');
      }
      // The page may restart the device at once.
      void stored.then(() => shift === this.shift && this.pushJob(job));
    }
  }

  private async isKiosk(): Promise<unknown> {
    const { environment, account } = this.link;
    const { settings } = DatabaseService.settingsDB(environment);
    // Settings are keyed by user and name. Without a stored record the result is undefined.
    return (await settings.get([account?.userId ?? '', ESettingName.KioskMode]))?.value;
  }
}
