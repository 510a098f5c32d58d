import type { StorageTokenResult } from '../core/cloud/cloud-records';
import { limitRefreshDelay } from '../core/cloud/refresh-delay';
import { ErrorCode } from '../core/errors/error-code';
import { PlayerError } from '../core/errors/player-error';
import { LogLevel } from '../core/logging/log-level';
import { LoggerService } from '../core/logging/logger-service';
import { ResourceService } from '../core/resources/resource-service';

/** The automatic refreshing of one experience's credentials, from its first request to its stop. */
interface Refresh {
  timer?: ReturnType<typeof setTimeout>;
}

const refreshLead = 60_000;
const failureCode = ErrorCode.ExperienceGetCredentialsFailed_20411;

/** Has the addresses of experiences' files signed, and keeps the signatures fresh while they download. */
export class ExperienceCredentials {
  private readonly refreshes = new Map<string, Refresh>();
  private readonly signedAddresses = new Set<string>();
  private logouts = 0;

  constructor(
    private readonly request: (experienceId: string) => Promise<StorageTokenResult | undefined>,
  ) {}

  /** Gives the base address of the experience's files. */
  update(experienceId: string, isRefreshedAutomatically: boolean): Promise<string> {
    if (!isRefreshedAutomatically) {
      return this.obtain(experienceId);
    }
    this.stopRefresh(experienceId);
    const refresh: Refresh = {};
    this.refreshes.set(experienceId, refresh);
    return this.obtain(experienceId, refresh);
  }

  /** The credentials stay: the experience may be playing with them. */
  stopRefresh(experienceId: string): void {
    clearTimeout(this.refreshes.get(experienceId)?.timer);
    this.refreshes.delete(experienceId);
  }

  /** They belong to the account that signs out. */
  clear(): void {
    this.logouts++;
    this.refreshes.forEach((_, experienceId) => this.stopRefresh(experienceId));
    this.signedAddresses.forEach((address) => ResourceService.clearCredentials(address));
    this.signedAddresses.clear();
  }

  private async obtain(experienceId: string, refresh?: Refresh): Promise<string> {
    const { logouts } = this;
    try {
      const result = await this.request(experienceId);
      if (!result?.ok) {
        throw new PlayerError(result?.code ?? failureCode, result?.exception, result?.errorMessage);
      }
      const address = `${result.experienceDomain}/${experienceId}`;
      if (logouts === this.logouts) {
        ResourceService.setCredentials(address, result.tokens);
        this.signedAddresses.add(address);
      }
      // It may have been stopped while the request was on its way.
      if (refresh && refresh === this.refreshes.get(experienceId)) {
        this.scheduleRefresh(experienceId, refresh, result.tokensExpiration);
      }
      return address;
    } catch (failure) {
      const text = `Fail to get credentials for experience ${experienceId}.`;
      LoggerService.error('player', text, failure);
      throw new PlayerError(failureCode, failure);
    }
  }

  private scheduleRefresh(experienceId: string, refresh: Refresh, expiration: Date): void {
    const wanted = expiration.getTime() - Date.now() - refreshLead;
    const isFirst = refresh.timer === undefined;
    const delay = Math.min(limitRefreshDelay(wanted), isFirst ? Math.max(wanted, 0) : Infinity);
    debug(`Credentials for experience ${experienceId} will be refreshed in ${delay}ms`);
    refresh.timer = setTimeout(() => {
      debug(`Auto-refreshing credentials for experience ${experienceId}.`);
      // A failure has been logged, and ends the refreshing.
      this.obtain(experienceId, refresh).catch(() => undefined);
    }, delay);
  }
}

function debug(text: string): void {
  LoggerService.debug(LogLevel.Verbose, 'player', text);
}
