import { LoggerService } from '../../../core/logging/logger-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { isPresent } from '../../../core/utils/is-present';
import { isPortalPage } from '../cloud-fetch';
import type { DeviceEvent } from './device-event';
import { logFailure } from './log-failure';
import type { MonitoringLink } from './monitoring-link';

const resendPeriod = 30_000;
const resendBatch = 10;
/** With these the service will never take the events, or not so many at once. */
const finalStatuses = [400, 413, 422];

type Answer = 'taken' | 'refused for good' | 'failed' | 'none';

/** Keeps each device event in the database until the monitoring service has taken it. */
export class EventOutbox {
  /** False without a session: what is stored waits for the next. */
  private isActive = true;
  private loop: ReturnType<typeof setInterval> | undefined;
  private isResending = false;
  private sentInLoop = 0;
  /** The key of the last that the service failed to take: those behind it have their turn first. */
  private lastFailed = 0;
  /** The keys of those whose first attempt is under way. */
  private readonly underWay = new Set<number>();

  constructor(private readonly link: MonitoringLink) {}

  private get table() {
    return DatabaseService.agentDB(this.link.environment).events;
  }

  /** Completes after the first attempt, and never fails. */
  async send(event: DeviceEvent): Promise<void> {
    const key = await this.table.add(event).catch(logFailure('Fail to store event'));
    if (key === undefined) {
      await this.post([event]);
      return;
    }
    this.underWay.add(key);
    if ((await this.post([event])) === 'taken') {
      await this.table.delete(key).catch(logFailure('Fail to delete a sent event'));
    } else {
      this.startSendEventLoop();
    }
    this.underWay.delete(key);
  }

  activate(): void {
    this.isActive = true;
  }

  deactivate(): void {
    this.isActive = false;
    this.stopLoop();
  }

  startSendEventLoop(): void {
    if (this.isActive) {
      this.loop ??= setInterval(() => void this.tick(), resendPeriod);
    }
  }

  private async tick(): Promise<void> {
    if (!this.isResending) {
      this.isResending = true;
      await this.resend().catch(logFailure('Fail to send stored events'));
      this.isResending = false;
    }
  }

  private async resend(): Promise<void> {
    // A kiosk can be offline for months: it needn't read its database every time.
    if (!(await this.link.isReady())) {
      return;
    }
    // One of these may be read here, and be sent and deleted a moment later.
    const wereUnderWay = new Set(this.underWay);
    const first = await this.table
      .where(':id')
      .above(this.lastFailed)
      .limit(resendBatch + wereUnderWay.size)
      .primaryKeys();
    const keys = first
      .filter((key) => !wereUnderWay.has(key) && !this.underWay.has(key))
      .slice(0, resendBatch);
    if (keys.length > 0) {
      await this.resendBatch(keys);
    } else if (this.lastFailed > 0) {
      this.lastFailed = 0;
      await this.resend();
    } else if (first.length === 0 && this.underWay.size === 0) {
      if (this.sentInLoop > 0) {
        LoggerService.log('agent', `All events from DB have been sent (${this.sentInLoop} events)`);
      }
      this.stopLoop();
    }
  }

  private async resendBatch(keys: number[]): Promise<Answer> {
    // Another page's worker may have sent some meanwhile.
    const events = (await this.table.bulkGet(keys)).filter(isPresent);
    let answer = events.length > 0 ? await this.post(events) : 'taken';
    if (answer === 'refused for good' && keys.length > 1) {
      for (const key of keys) {
        answer = await this.resendBatch([key]);
        if (answer === 'none') break;
      }
      return answer;
    }
    if (answer === 'refused for good') {
      LoggerService.error('agent', 'The monitoring service refuses an event:', ...events);
    }
    if (answer === 'taken') {
      this.sentInLoop += events.length;
    }
    if (answer === 'taken' || answer === 'refused for good') {
      await this.table.bulkDelete(keys);
    } else if (answer === 'failed') {
      this.lastFailed = keys[keys.length - 1];
    }
    return answer;
  }

  private async post(events: unknown[]): Promise<Answer> {
    if (!(await this.link.isReady())) {
      return 'none';
    }
    try {
      const response = await this.link.post('/deviceEvents', events);
      if (response.ok) {
        return (await isPortalPage(response)) ? 'none' : 'taken';
      }
      return finalStatuses.includes(response.status) ? 'refused for good' : 'failed';
    } catch {
      return 'none';
    }
  }

  private stopLoop(): void {
    clearInterval(this.loop);
    this.loop = undefined;
    this.sentInLoop = 0;
  }
}
