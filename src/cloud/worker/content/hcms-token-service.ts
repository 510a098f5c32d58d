/*
 * Answers three requests of the page: for the signed addresses of a base's published manifests,
 * for a signature that opens its media, and for the rate at which to refresh. Except for the rate,
 * each first gets a content token from `ContentTokens` and wraps it in a function that sends
 * requests about that one base. Failing to get the token fails the request, whereas a refusal by
 * the content service ends in an empty result. A new session token drops a content token that
 * belongs to another user.
 */
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import { toPathSegment } from '../../../core/utils/path-segment';
import { ApiTokenConsumer, type ApiToken } from '../api-token';
import { cloudFetch, readJsonRecord } from '../cloud-fetch';
import { readTokenUser } from '../sender';
import { ContentTokens, type ContentParams } from './content-tokens';

const { GetHCMSManifests, GetHCMSSignedUrlForMedias, GetHCMSRefreshRate } = AgentActionType;

interface Manifest {
  stage: string;
  key: string;
  type: string;
}

interface CookieReply {
  cloudFront: { expireDelay: number | string; signCookies: Record<string, string> };
}

interface Signature {
  /** Only the query. */
  signedUrl: string;
  /** In milliseconds, whereas the content service counts seconds. */
  expireDelay: number;
}

/** Sends a request about one base, by the path below it. */
type AskBase = (path?: string) => Promise<Response>;

/** Gives the page the signed addresses with which it reads a base of the headless content service. */
export class HcmsTokenService extends ApiTokenConsumer {
  /**
   * In milliseconds: the delay that goes with an empty signature when none could be had for the
   * media.
   */
  static readonly ERROR_EXPIRE_DELAY = 60_000;

  private readonly tokens = new ContentTokens(this);

  canHandleRequest({ action }: AgentRequest): boolean {
    return [GetHCMSManifests, GetHCMSSignedUrlForMedias, GetHCMSRefreshRate].includes(action);
  }

  async processAgentRequest({ action, environment, params }: AgentRequest): Promise<unknown> {
    // Answered before a base is opened, so that it costs no request. It is undefined until a token
    // has told a rate.
    if (action === GetHCMSRefreshRate) {
      return this.tokens.refreshRateLimit;
    }
    const content = params as ContentParams;
    const ask = await this.openBase(environment, content);
    if (action === GetHCMSManifests) {
      return signManifests(ask, environment, content.baseId);
    }
    const none = { signedUrl: '', expireDelay: HcmsTokenService.ERROR_EXPIRE_DELAY };
    return (await getSignature(ask, 'media')) ?? none;
  }

  protected override handleApiTokenChanged(token: ApiToken): void {
    // Null and undefined name no user, so the held token stays for now; the next session token
    // decides whether it may be kept.
    if (token) {
      this.tokens.keepOnlyFor(readTokenUser(token).userId);
    }
  }

  private async openBase(environment: PlayerEnvironment, params: ContentParams): Promise<AskBase> {
    const { token, userId, experienceId } = await this.tokens.get(environment, params);
    const headers = {
      authorization: `Bearer ${token}`,
      'user-id': userId,
      'experience-id': experienceId,
    };
    const segment = toPathSegment(params.baseId);
    const bases = `${PlayerAPIService.getHCMSApiUrl(environment)}/bases`;
    // A base whose name gives no path segment is answered here with status 400. The callers treat
    // that like any refusal of the server, and nothing is sent.
    return async (path = '') =>
      segment
        ? cloudFetch(`${bases}/${segment}${path}`, { headers })
        : new Response(null, { status: 400 });
  }
}

/** Their addresses by their types, as a plain record: a `Map` would reach the page empty. */
async function signManifests(ask: AskBase, environment: PlayerEnvironment, baseId: string) {
  const manifests = await listPublishedManifests(ask, baseId);
  const signature = await getSignature(ask, 'manifest');
  if (!signature) {
    return {};
  }
  const files = PlayerAPIService.getHCMSUrl(environment);
  // One signature serves all files of the base. Of two published manifests with the same type, the
  // later one wins.
  return Object.fromEntries(
    manifests.map(({ type, key }) => [type, `${files}/${key}?${signature.signedUrl}`]),
  );
}

/**
 * An empty list stands for a refusal, a failure and a base without published manifests alike; only
 * the log tells them apart.
 */
async function listPublishedManifests(ask: AskBase, baseId: string): Promise<Manifest[]> {
  try {
    const response = await ask();
    if (response.ok) {
      const { manifest } = (await response.json()) as { manifest?: Manifest[] | null };
      return (manifest ?? []).filter(({ stage }) => stage === 'published');
    }
    const text = `Fail to access manifest infos for the base '${baseId}' (status: ${response.status})`;
    LoggerService.error('hcms', text);
  } catch (failure) {
    LoggerService.error('hcms', 'Fail to retrieve manifests infos.', failure);
  }
  return [];
}

async function getSignature(
  ask: AskBase,
  kind: 'manifest' | 'media',
): Promise<Signature | undefined> {
  try {
    const response = await ask(`/${kind}/token`);
    if (!response.ok) {
      return undefined;
    }
    const { cloudFront } = (await readJsonRecord<CookieReply>(response)) ?? {};
    // Thrown so that the `catch` below logs it. A refused request, by contrast, returns undefined
    // without a log entry.
    if (!cloudFront) {
      throw new Error('The reply holds no cookies.');
    }
    // The delay may come as a number or as text: 3600 and "3600" give the same.
    const seconds = parseInt(String(cloudFront.expireDelay), 10);
    // As cookies they are called `CloudFront-Policy` and so on; in a query CloudFront expects the
    // names without that prefix.
    const cookies = ['Policy', 'Signature', 'Key-Pair-Id'].map(
      (name) => `${name}=${cloudFront.signCookies[`CloudFront-${name}`]}`,
    );
    // At 1,000,200 ms the current second rounds up to 1001, so a delay of 3600 gives
    // `Expires=4601`. The page is told the delay in milliseconds, 3,600,000.
    const expires = Math.ceil(Date.now() / 1000) + seconds;
    return { signedUrl: [`Expires=${expires}`, ...cookies].join('&'), expireDelay: seconds * 1000 };
  } catch (failure) {
    LoggerService.error('hcms', 'Fail to get HCMS signed cookies', failure);
    return undefined;
  }
}
