/*
 * Stamps usage records with the ids of the account, queues them and sends them in batches from a
 * timer. Storing starts the timer; an empty queue, a stop request or a failed upload ends it.
 * `post` decides the fate of a batch: when it throws, the records stay queued, and when it
 * returns, `upload` removes them. Two counters let work that has waited notice a stop or a new
 * request that came in the meantime.
 */
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import { ApiTokenConsumer, type ApiToken } from '../api-token';
import { cloudFetch, isPortalPage, jsonHeaders } from '../cloud-fetch';
import { Sender } from '../sender';
import { DatapointsInMemory, StoredDatapoints, type DatapointQueue } from './datapoint-queue';

const { SendDatapoints, StopSendingDatapoints, FlushDatapoints } = AgentActionType;

const MAX_RECORDS_TO_SEND = 500;
const PLAYER_SEND_INTERVAL = 30_000;
const XP_SEND_INTERVAL = 3000;
const tokenTimeLimit = 10_000;
/** They say nothing against the records. With any other, a batch would block the rest for good. */
const passingStatuses = [401, 408, 429, 502, 503, 504];

/** Keeps usage records until they are sent. After a failed upload it waits for the page to ask again. */
export class DatapointUploadService extends ApiTokenConsumer {
  private readonly sender = new Sender();
  private readonly inMemory = new DatapointsInMemory();
  /**
   * Undefined whenever no timer runs; `store` relies on that to start no second one.
   */
  private timer: ReturnType<typeof setInterval> | undefined;
  /**
   * Shared by ticks and flushes: two uploads at once would peek at the same batch and send it
   * twice.
   */
  private isSending = false;
  private stops = 0;
  private resumptions = 0;

  canHandleRequest({ action }: AgentRequest): boolean {
    return [SendDatapoints, StopSendingDatapoints, FlushDatapoints].includes(action);
  }

  async processAgentRequest(request: AgentRequest): Promise<void> {
    this.sender.takeRequest(request);
    if (request.action === SendDatapoints) {
      // An empty list is still passed on, because it starts the timer again for records already
      // queued.
      await this.store((request.params as { datapoints?: object[] | null }).datapoints ?? []);
    } else if (request.action === FlushDatapoints) {
      await this.upload();
    } else {
      this.stops++;
      this.stopTimer();
    }
  }

  protected override handleApiTokenChanged(token: ApiToken): void {
    if (token) {
      this.sender.takeToken(token);
    }
  }

  /**
   * Chosen at each access, as the sender's state can change. A new `StoredDatapoints` finds the
   * same table again, while the records in memory live in one instance that has to be kept.
   */
  private get queue(): DatapointQueue {
    const { keepsInMemory, environment } = this.sender;
    return keepsInMemory ? this.inMemory : new StoredDatapoints(environment);
  }

  private async store(datapoints: object[]): Promise<void> {
    // Compared again after the waits below: if it went from 0 to 1, a stop came in between, and
    // the records are queued without starting the timer.
    const { stops } = this;
    const { userId, licenseId } = await this.sender.getUser();
    if (userId && datapoints.length > 0) {
      // The ids follow the spread, so they win over fields of the same name.
      await this.queue.add(
        datapoints.map((record) => ({ ...record, LicenseId: licenseId, UserId: userId })),
      );
    }
    if (stops === this.stops) {
      this.resumptions++;
      const isPlayer = this.sender.applicationKind === 'player';
      // A running timer keeps its rhythm; another application kind changes the interval only after
      // a stop.
      this.timer ??= setInterval(
        () => this.tick(),
        isPlayer ? PLAYER_SEND_INTERVAL : XP_SEND_INTERVAL,
      );
    }
  }

  private tick(): void {
    // If this is 1 now and 2 when the upload fails, the page has asked again and the timer goes
    // on.
    const { resumptions } = this;
    this.upload().catch((failure: unknown) => {
      // No fault of the player: a kiosk can be offline for months.
      LoggerService.log('analytics', 'Fail to send datapoints.', failure);
      // The network may have come back while this upload hung, and the page asks only once.
      if (resumptions === this.resumptions) {
        this.stopTimer();
      }
    });
  }

  private stopTimer(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  private async upload(): Promise<void> {
    // Such a call ends at once, without waiting for the upload under way.
    if (this.isSending) {
      return;
    }
    this.isSending = true;
    try {
      await this.waitApiToken(tokenTimeLimit);
      // Read together and only once, so that a batch is posted for the environment it came from
      // and removed from its own queue, even if the sender changes during the request.
      const { queue } = this;
      const { environment } = this.sender;
      const batch = await queue.peek(MAX_RECORDS_TO_SEND);
      if (batch.records.length > 0) {
        await this.post(batch.records, environment);
        await batch.remove();
      }
      // Records that joined during the upload keep the timer running.
      if (await this.queue.isEmpty()) {
        this.stopTimer();
      }
    } finally {
      this.isSending = false;
    }
  }

  /** Fails when the records are worth another try. */
  private async post(records: unknown[], environment: PlayerEnvironment): Promise<void> {
    // The replacer leaves out fields that are null, but keeps 0, false and empty text.
    const response = await cloudFetch(PlayerAPIService.getAnalyticsUrl(environment), {
      method: 'POST',
      headers: { ...jsonHeaders, ...this.getAuthorization(environment) },
      body: JSON.stringify({ Records: records }, (_name, value: unknown) => value ?? undefined),
    });
    const { ok, status } = response;
    // Tested before `ok`, because a portal page can come with status 200 and would pass for a
    // delivery.
    if (passingStatuses.includes(status) || (await isPortalPage(response))) {
      throw new Error(`The analytics service took no datapoints (status: ${status}).`);
    }
    // Returns instead of throwing, which makes `upload` remove the batch.
    if (!ok) {
      const text = `${records.length} datapoints were refused and are dropped (status: ${status}).`;
      LoggerService.error('analytics', text);
    }
  }
}
