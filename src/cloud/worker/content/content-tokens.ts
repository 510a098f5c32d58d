/*
 * Gets the tokens with which the content service is read, and keeps the latest for as long as it
 * fits the experience and the environment and is still alive. A caller either receives the held
 * token, waits for a fetch that is under way, or starts one. The fetch asks in the name of the
 * signed-in account or, in play mode, of the authoring tool's user. What the token's claims say
 * about its user, its life and the refresh rate is stored along with it.
 */
import type { BaseParams } from '../../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import type { ApiTokenConsumer } from '../api-token';
import { askAuthoringToolUser, type PlayModeParams } from '../authoring-tool-user';
import { cloudFetch, readJsonRecord } from '../cloud-fetch';
import { measureLife, readClaims } from '../token-claims';

export interface ContentParams extends BaseParams, PlayModeParams {
  baseId: string;
  experienceId: string;
}

interface ContentToken {
  token: string;
  userId: string;
  /** In milliseconds, by the device's clock. */
  expiry: number;
  /** In milliseconds. With more than that left, the clock has been set back. */
  life: number;
  experienceId: string;
  environment: PlayerEnvironment;
}

const failureText = 'Fail to get HCMS token';

/** Holds one token of the content service, and fetches one at a time. */
export class ContentTokens {
  /** In milliseconds, from the last token that told one. */
  refreshRateLimit: number | undefined;
  private held: ContentToken | undefined;
  private fetching: Promise<ContentToken> | undefined;

  constructor(private readonly account: ApiTokenConsumer) {}

  /** Fails when the fetch that it waits for does. */
  async get(environment: PlayerEnvironment, params: ContentParams): Promise<ContentToken> {
    const fits = (token: ContentToken) =>
      token.experienceId === params.experienceId && token.environment === environment;
    if (this.held && fits(this.held) && isAlive(this.held)) {
      return this.held;
    }
    // Of calls for X1, X2, X1 and X2 at once, the first fetches and the rest wait. When X1's token
    // comes, the second call finds that it doesn't fit and starts a fetch for X2, the third takes
    // the token, and the fourth waits once more. That makes two requests. Nothing may be awaited
    // between this loop and the assignment to `fetching`, or two callers could both start a fetch.
    while (this.fetching) {
      const token = await this.fetching;
      if (fits(token)) {
        return token;
      }
    }
    this.held = undefined;
    // Cleared after a failure too, so that the next call tries again instead of meeting the same
    // rejection.
    this.fetching = this.fetch(environment, params).finally(() => (this.fetching = undefined));
    return this.fetching;
  }

  /** The next account must not read with the token of the one before. */
  keepOnlyFor(userId: string | undefined): void {
    // A renewed session of the same user keeps the token. An undefined user drops whatever is
    // held.
    if (this.held?.userId !== userId) {
      this.held = undefined;
    }
  }

  private async fetch(environment: PlayerEnvironment, params: ContentParams) {
    let response: Response;
    try {
      response = await (params.isScrivel
        ? askAsAuthor(environment, params)
        : this.askAsPlayer(environment, params));
      if (response.ok) {
        return await this.keep(response, environment, params);
      }
    } catch (failure) {
      LoggerService.error('hcms', failureText, failure);
      throw new Error(failureText, { cause: failure });
    }
    LoggerService.error('hcms', `${failureText}. Server response (${response.status})`);
    throw new Error(failureText);
  }

  private async askAsPlayer(environment: PlayerEnvironment, { experienceId }: ContentParams) {
    // Also goes on when there is known to be no session token; the server then refuses the
    // request, and `fetch` fails.
    await this.account.waitApiToken();
    return cloudFetch(`${PlayerAPIService.getLicenseUrl(environment)}/hcms/tokenforvrk`, {
      method: 'POST',
      headers: {
        ...this.account.getAuthorization(environment),
        'content-type': 'application/json',
      },
      body: JSON.stringify({ experienceId }),
    });
  }

  private async keep(
    response: Response,
    environment: PlayerEnvironment,
    { experienceId }: ContentParams,
  ): Promise<ContentToken> {
    const token = (await readJsonRecord<{ token: string }>(response))?.token ?? '';
    const claims = readClaims<{ userId: string; refreshHcmsBases: number | null }>(token);
    const { userId = '', refreshHcmsBases } = claims;
    // The claim counts seconds: 300 becomes 300,000. A token without it leaves the former rate in
    // place.
    if (refreshHcmsBases !== undefined && refreshHcmsBases !== null) {
      this.refreshRateLimit = refreshHcmsBases * 1000;
    }
    // With a life of 0 the token still serves the callers that wait for it, but `isAlive` turns it
    // down at the next call.
    const life = measureLife(claims) ?? 0;
    const expiry = Date.now() + life;
    return (this.held = { token, userId, expiry, life, experienceId, environment });
  }
}

function isAlive({ expiry, life }: ContentToken): boolean {
  // With a life of one hour, a clock set back by five hours leaves a rest of up to six. That is
  // more than the life, so the token counts as dead rather than being used long after its end.
  const rest = expiry - Date.now();
  return rest > 0 && rest <= life;
}

async function askAsAuthor(environment: PlayerEnvironment, params: ContentParams) {
  // Empty strings stand in for what the tool didn't tell, as `URLSearchParams` would write an
  // undefined value as "undefined".
  const { userId = '', licenseId = '' } = await askAuthoringToolUser(params);
  const query = new URLSearchParams({
    userId,
    licenseId,
    application: 'KorvelPresentationScrivel',
    deviceKey: params.deviceId,
    version: params.version,
    experienceId: params.experienceId,
  });
  return cloudFetch(`${PlayerAPIService.getLicenseUrl(environment)}/hcms/token_app?${query}`);
}
