import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../core/cloud/agent-worker-messages';
import { limitRefreshDelay } from '../../core/cloud/refresh-delay';
import type { PlayerEnvironment } from '../../core/environment/player-environment';
import { ErrorCode } from '../../core/errors/error-code';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { MemoryLoggerChannel } from '../../core/logging/memory-logger-channel';
import { DurationFormat } from '../../core/utils/duration-format';
import { ApiTokenConsumer, ApiTokenHub, type ApiToken } from '../worker/api-token';
import {
  findCachedAnswer,
  getAccessAddress,
  readAnswer,
  readGrant,
  sendAccessRequest,
  type AccessParams,
  type AccessResult,
  type Grant,
} from './access-exchange';

const { RequestAccess, UpdateBrowserStatus, GetMemoryLogs } = AgentActionType;

interface BrowserStatus {
  isOnline: boolean;
  /** A passive page is visible, but has no focus. */
  pageStatus: 'active' | 'passive' | 'hidden';
}

/** A grant is renewed so long before it expires. */
const CHECK_TIMEOUT_THRESHOLD = 20_000;
const fallbackDelay = 120_000;
const passiveDelay = 10_000;
const retryDelays = [5000, 5000, 10_000];
/** An older grant comes from a cache on the way. */
const freshAge = 90_000;

/** Obtains the grant for a shared experience, and renews it while somebody may be watching. */
export class ExperienceAccessService extends ApiTokenConsumer {
  private status: BrowserStatus = { isOnline: true, pageStatus: 'active' };
  private grant: Grant | undefined;
  private remembered: { environment: PlayerEnvironment; params: AccessParams } | undefined;
  private retries = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onAccessUpdated: (result: AccessResult) => void) {
    super();
  }

  canHandleRequest({ action }: AgentRequest): boolean {
    return [RequestAccess, UpdateBrowserStatus, GetMemoryLogs].includes(action);
  }

  async processAgentRequest({ action, environment, params }: AgentRequest): Promise<unknown> {
    switch (action) {
      case RequestAccess:
        trace('Process requesting access from main thread.');
        return this.requestAccess(environment, params as AccessParams);
      case UpdateBrowserStatus:
        return this.updateBrowserStatus(params as BrowserStatus);
      default:
        return LoggerService.channels
          .find((channel) => channel instanceof MemoryLoggerChannel)
          ?.flush();
    }
  }

  protected override handleApiTokenChanged(token: ApiToken): void {
    if (!token) {
      return;
    }
    const { isLicensed, offlineLimit } = (this.grant = readGrant(token));
    if (isLicensed) {
      const limit = offlineLimit ? new Date(offlineLimit) : 'none';
      LoggerService.debug(LogLevel.Info, 'agent', 'Offline limit:', limit);
    }
  }

  /** Nobody sees the page, and its grant is only for viewing. */
  private get isResting(): boolean {
    return this.status.pageStatus === 'hidden' && this.grant?.isLicensed === false;
  }

  private async requestAccess(
    environment: PlayerEnvironment,
    given: AccessParams,
  ): Promise<AccessResult> {
    const { updateFromCache } = given;
    const params = updateFromCache ? (this.remembered?.params ?? given) : given;
    let isNetworkAttempt = false;
    try {
      const address = getAccessAddress(params.shareId, environment);
      this.remembered = { environment, params: { ...params, updateFromCache: false } };
      if (updateFromCache) {
        this.retries = 0;
        trace('Request access fetched from cache.');
      } else if (this.isResting) {
        trace('Waiting for page to be in foreground to request new access');
      } else {
        isNetworkAttempt = true;
        trace('Sending request access through network.');
      }
      const response = await (isNetworkAttempt
        ? sendAccessRequest(address, environment, params)
        : findCachedAnswer(address));
      return await this.takeAnswer(response, environment, isNetworkAttempt);
    } catch (exception) {
      if (isNetworkAttempt) {
        LoggerService.debug(LogLevel.Error, 'agent', 'Request access failed.', exception);
        this.retryAfterFailure();
      }
      return { ok: false, code: ErrorCode.XPRequestAccessFailed_20203, exception };
    }
  }

  private async takeAnswer(
    response: Response | undefined,
    environment: PlayerEnvironment,
    isFromNetwork: boolean,
  ): Promise<AccessResult> {
    const answer = await readAnswer(response);
    if (answer.token === undefined) {
      this.onAccessUpdated(answer.result);
      return answer.result;
    }
    const { token, grant, result } = answer;
    const now = Date.now();
    if (isFromNetwork && grant.issueTime < now - freshAge) {
      trace('Request access fetched from cache, launch retry.');
      this.retry();
    } else if (isFromNetwork) {
      trace('Request access successful, reset retry counter.');
      this.retries = 0;
    }
    ApiTokenHub.setApiToken(token, environment);
    // Here and not in the hub's hook, which stays silent when a cache repeats the grant.
    if (this.retries === 0) {
      this.startCheckTimeout();
    }
    if (
      grant.expiration - CHECK_TIMEOUT_THRESHOLD > now &&
      (grant.offlineLimit ?? Infinity) > now
    ) {
      this.onAccessUpdated(result);
    }
    return result;
  }

  private retryAfterFailure(): void {
    if (this.retry()) {
      return;
    }
    const mayPlayOffline = (this.grant?.offlineLimit ?? 0) > Date.now();
    if (!mayPlayOffline) {
      this.onAccessUpdated({ ok: false, code: ErrorCode.XPRequestAccessRetriesFailed_20205 });
    }
    this.startCheckTimeout();
  }

  /** Gives whether one was left. */
  private retry(): boolean {
    const delay = retryDelays.at(this.retries++);
    if (delay === undefined) {
      this.retries = 0;
      return false;
    }
    trace(`Start timeout for next retry (${this.retries})`);
    this.startCheckTimeout(delay);
    return true;
  }

  private startCheckTimeout(delay = this.getRegularDelay()): void {
    if (delay === undefined) {
      return;
    }
    clearTimeout(this.timer);
    // An answer can come after the page was hidden.
    if (this.isResting) {
      return;
    }
    trace(`Start check access timeout (next in ${DurationFormat.toReadableString(delay)})`);
    this.timer = setTimeout(() => {
      trace(`Timeout (${delay}) expired. Requesting access.`);
      this.renewNow();
    }, delay);
  }

  /** Nothing when the grant gives none, and a retry is waiting anyway. */
  private getRegularDelay(): number | undefined {
    const delay = (this.grant?.expiration ?? 0) - Date.now() - CHECK_TIMEOUT_THRESHOLD;
    if (delay > 0) {
      return limitRefreshDelay(delay);
    }
    if (this.retries > 0) {
      return undefined;
    }
    trace('Timeout is negative. Fallback to 2min.');
    return fallbackDelay;
  }

  private renewNow(): void {
    clearTimeout(this.timer);
    if (this.remembered) {
      void this.requestAccess(this.remembered.environment, this.remembered.params);
    }
  }

  private updateBrowserStatus(status: BrowserStatus): void {
    const before = this.status;
    this.status = status;
    if (!this.grant || (this.grant.expiration < Date.now() && this.wakeUp(before))) {
      return;
    }
    if (this.isResting) {
      trace('Page is now hidden, stop any attempt to request access');
      clearTimeout(this.timer);
      this.retries = 0;
    } else {
      this.startCheckTimeout();
    }
  }

  /** For an expired grant. Gives whether the change is a reason to ask for a new one. */
  private wakeUp(before: BrowserStatus): boolean {
    trace('Token is expired.');
    const { isOnline, pageStatus } = this.status;
    if (pageStatus === 'active' && before.pageStatus !== 'active') {
      trace('Page has become fully active, so request access immediately');
      this.renewNow();
    } else if (isOnline && !before.isOnline && !this.isResting) {
      trace('Page is back online, so request access immediately');
      this.renewNow();
    } else if (pageStatus === 'passive' && before.pageStatus === 'hidden') {
      trace('Page has become visible but passive. Wait 10s before sending request access');
      this.startCheckTimeout(passiveDelay);
    } else {
      return false;
    }
    return true;
  }
}

function trace(text: string): void {
  LoggerService.debug(LogLevel.Verbose, 'agent', text);
}
