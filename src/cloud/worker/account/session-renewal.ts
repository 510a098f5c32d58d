import type { BaseParams } from '../../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import { limitRefreshDelay } from '../../../core/cloud/refresh-delay';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import { ApiTokenHub } from '../api-token';
import { cloudFetch, readJsonRecord } from '../cloud-fetch';
import { measureLife, readClaims } from '../token-claims';
import { TokenStore } from '../token-store';

/** What the player API answers to a sign-in and to a renewal. */
export interface SessionReply {
  licenseToken: string;
  refreshToken: string;
  apiToken: string;
}

type StoredSession = Omit<SessionReply, 'apiToken'>;

const minute = 60_000;
const hour = 60 * minute;
/** How long the services wait for a renewal before they go on without a token. */
const patience = 10_000;

/**
 * Keeps the hub supplied with API tokens for one stored session, until it is stopped. No answer of the
 * cloud ends the session: a kiosk must not lose its experiences through one bad reply.
 */
export class SessionRenewal {
  private isStopped = false;
  private isRunning = false;
  private retryDelay = minute;
  /** By the device's clock, of the last token that it gave to the services. */
  private tokenExpiry = 0;
  /** The newest tokens while a full disk doesn't take them. Those that are stored may serve no more. */
  private unstored: StoredSession | undefined;
  private nextTimer: ReturnType<typeof setTimeout> | undefined;
  private storeTimer: ReturnType<typeof setTimeout> | undefined;
  private patienceTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly environment: PlayerEnvironment,
    private readonly baseParams: BaseParams,
  ) {}

  /** Joins a renewal that is under way, for a refresh token may serve only once. */
  renewNow(): void {
    this.retryDelay = minute;
    void this.renew();
  }

  /** Gives the token to the services, and renews it a minute before it expires. */
  useToken(apiToken: string): void {
    this.retryDelay = minute;
    const life = readLife(apiToken);
    this.tokenExpiry = Date.now() + life;
    this.renewBeforeExpiry(limitRefreshDelay(life - minute));
    ApiTokenHub.setApiToken(apiToken, this.environment);
  }

  /** Goes on with a session whose renewal was stopped for a sign-in that has failed. */
  createSuccessor(): SessionRenewal {
    const successor = new SessionRenewal(this.environment, this.baseParams);
    successor.tokenExpiry = this.tokenExpiry;
    successor.unstored = this.unstored;
    successor.retryLater();
    return successor;
  }

  private retryLater(): void {
    this.renewAfter(this.retryDelay);
    this.retryDelay = Math.min(this.retryDelay * 2, hour);
  }

  /** For good: a reply that is still on its way changes nothing. */
  stop(): void {
    this.isStopped = true;
    clearTimeout(this.nextTimer);
    clearTimeout(this.storeTimer);
    this.stopPatienceTimer();
  }

  private async renew(): Promise<void> {
    this.patienceTimer ??= setTimeout(() => {
      this.patienceTimer = undefined;
      this.admitMissingToken();
    }, patience);
    if (this.isRunning) {
      return;
    }
    this.isRunning = true;
    clearTimeout(this.nextTimer);
    const apiToken = await this.exchangeTokens().catch((failure: unknown) => {
      LoggerService.warn('agent', 'Fail to renew the session.', failure);
    });
    this.isRunning = false;
    if (this.isStopped) {
      return;
    }
    this.stopPatienceTimer();
    if (apiToken) {
      this.useToken(apiToken);
    } else {
      this.retryLater();
      this.admitMissingToken();
    }
  }

  private async exchangeTokens(): Promise<string | undefined> {
    const { environment } = this;
    const stored = this.unstored ?? (await readStoredSession(environment));
    if (!stored || this.isStopped) {
      return undefined;
    }
    const response = await cloudFetch(
      PlayerAPIService.getPlayerAPIEndpoint(deploymentSettings.sessionRenewalPath, environment),
      { method: 'POST', body: JSON.stringify({ ...this.baseParams, ...stored }) },
    );
    const reply = response.ok ? await readSessionReply(response) : undefined;
    if (this.isStopped) {
      return undefined;
    }
    const licenseToken = reply?.licenseToken ?? stored.licenseToken;
    const refreshToken = reply?.refreshToken ?? stored.refreshToken;
    if (licenseToken !== stored.licenseToken || refreshToken !== stored.refreshToken) {
      await this.store({ licenseToken, refreshToken });
    }
    if (!reply?.apiToken) {
      throw new Error(`The reply with status ${response.status} holds no API token.`);
    }
    return reply.apiToken;
  }

  /** Tries again every minute: a power cut would lose the session. */
  private async store(session: StoredSession): Promise<void> {
    clearTimeout(this.storeTimer);
    const { licenseToken, refreshToken } = session;
    try {
      await TokenStore.setTokenInDB(licenseToken, refreshToken, this.environment);
      this.unstored = undefined;
    } catch (failure) {
      LoggerService.error('agent', 'Fail to store the renewed session.', failure);
      this.unstored = session;
      if (!this.isStopped) {
        this.storeTimer = setTimeout(() => void this.store(session), minute);
      }
    }
  }

  /** Releases those who wait for a token, unless the last one still serves. */
  private admitMissingToken(): void {
    const { apiToken, environment } = ApiTokenHub;
    if (!apiToken || environment !== this.environment || this.tokenExpiry <= Date.now()) {
      ApiTokenHub.setApiToken(null, this.environment);
    }
  }

  private renewAfter(milliseconds: number): void {
    clearTimeout(this.nextTimer);
    this.nextTimer = setTimeout(() => void this.renew(), milliseconds);
  }

  /** In short steps, because timers stand still while a device sleeps. Its date goes on, but can be set. */
  private renewBeforeExpiry(milliseconds: number): void {
    const step = Math.min(milliseconds, minute);
    clearTimeout(this.nextTimer);
    this.nextTimer = setTimeout(() => {
      if (step === milliseconds || this.tokenExpiry <= Date.now()) {
        void this.renew();
      } else {
        this.renewBeforeExpiry(milliseconds - step);
      }
    }, step);
  }

  private stopPatienceTimer(): void {
    clearTimeout(this.patienceTimer);
    this.patienceTimer = undefined;
  }
}

/** Nothing unless both tokens are there. */
export async function readStoredSession(
  environment: PlayerEnvironment,
): Promise<StoredSession | undefined> {
  const [licenseToken, refreshToken] = await Promise.all([
    TokenStore.getTokenFromDB('kvl', environment),
    TokenStore.getTokenFromDB('refresh', environment),
  ]);
  return licenseToken && refreshToken ? { licenseToken, refreshToken } : undefined;
}

/** Only texts count as tokens: anything else would replace a stored token by nothing. */
export async function readSessionReply(
  response: Response,
): Promise<Partial<SessionReply> | undefined> {
  const reply = await readJsonRecord<Record<string, unknown>>(response);
  const tokens = Object.entries(reply ?? {}).filter(([, text]) => text && typeof text === 'string');
  return reply && Object.fromEntries(tokens);
}

/** In milliseconds. A token that doesn't tell its end is renewed every hour. */
function readLife(apiToken: string): number {
  try {
    return measureLife(readClaims(apiToken)) ?? hour;
  } catch {
    return hour;
  }
}
