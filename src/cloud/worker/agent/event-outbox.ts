import { LoggerService } from '../../../core/logging/logger-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { isPortalPage } from '../cloud-fetch';
import type { DeviceEvent } from './device-event';
import { logFailure } from './log-failure';
import type { MonitoringLink } from './monitoring-link';

const resendPeriod = 30_000;
const resendBatch = 10;

/** Keeps each device event in the database until the monitoring service has taken it. */
export class EventOutbox {
  /** False without a session: what is stored waits for the next. */
  private isActive = true;
  private loop: ReturnType<typeof setInterval> | undefined;
  private isResending = false;
  private sentInLoop = 0;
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
    if (await this.post([event])) {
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
    // One of these may be read here, and be sent and deleted a moment later.
    const wereUnderWay = new Set(this.underWay);
    const first = await this.table.limit(resendBatch + wereUnderWay.size).primaryKeys();
    const keys = first
      .filter((key) => !wereUnderWay.has(key) && !this.underWay.has(key))
      .slice(0, resendBatch);
    if (first.length === 0 && this.underWay.size === 0) {
      if (this.sentInLoop > 0) {
        LoggerService.log('agent', `All events from DB have been sent (${this.sentInLoop} events)`);
      }
      this.stopLoop();
    } else if (keys.length > 0 && (await this.post(await this.table.bulkGet(keys)))) {
      this.sentInLoop += keys.length;
      await this.table.bulkDelete(keys);
    }
  }

  /** Gives whether the service has taken them. */
  private async post(events: unknown[]): Promise<boolean> {
    if (!(await this.link.isReady())) {
      return false;
    }
    try {
      const response = await this.link.post('/deviceEvents', events);
      return response.ok && !(await isPortalPage(response));
    } catch {
      return false;
    }
  }

  private stopLoop(): void {
    clearInterval(this.loop);
    this.loop = undefined;
    this.sentInLoop = 0;
  }
}
