import type { FailedResult } from '../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { ErrorCode } from '../../core/errors/error-code';
import { LoggerService } from '../../core/logging/logger-service';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { cloudFetch, readJsonRecord } from '../worker/cloud-fetch';
import { readClaims } from '../worker/token-claims';

export interface AccessParams {
  /** Follows the path of the endpoint as it is, with whatever separates the two. */
  shareId: string;
  embeddingPage?: string;
  deviceId: string;
  applicationVersion: string;
  /** Takes the grant from the response cache only. */
  updateFromCache?: boolean;
}

interface Access {
  ok: true;
  kvx?: string;
  experienceId?: string;
  experienceSourceDomain?: string;
  credentials?: Record<string, string>;
  licensingMode: 'license' | 'view';
}

type Refusal = FailedResult & { errorTitle?: string; errorIcon?: string };

export type AccessResult = Access | Refusal;

/** Its times are milliseconds of Unix time. */
export interface Grant {
  issueTime: number;
  expiration: number;
  /** Until when the experience may go on without the service. */
  offlineLimit: number | undefined;
  isLicensed: boolean;
  credentials: Record<string, string> | undefined;
}

interface AccessReply {
  token: string;
  kvx: string;
  experienceId: string;
  sourceDomain: string;
  // Of a refusal.
  title: string;
  error: string;
  icon: string;
  errorCode: number;
}

interface GrantClaims {
  retentionLimit: string;
  mode: string;
  tokens: Record<string, string>;
}

type Answer = { result: Access; token: string; grant: Grant } | { result: Refusal; token?: never };

/** Fails for an identifier that leads to another path, to which the cookies would follow. */
export function getAccessAddress(shareId: string, environment: PlayerEnvironment): string {
  const endpoint = PlayerAPIService.getXpWebEndpoint('/experiences/requestAccess', environment);
  const address = endpoint + shareId;
  if (!new URL(address).href.startsWith(new URL(endpoint).href)) {
    throw new Error('The share identifier is invalid.');
  }
  return address;
}

export function sendAccessRequest(
  address: string,
  environment: PlayerEnvironment,
  { deviceId, applicationVersion, embeddingPage }: AccessParams,
): Promise<Response> {
  return cloudFetch(address, {
    headers: {
      'korvel-access-method': 'signed-url',
      'korvel-id': deviceId,
      'korvel-version': applicationVersion,
      ...(embeddingPage ? { 'korvel-embed': embeddingPage } : {}),
    },
    credentials: environment === PlayerEnvironment.Production ? 'omit' : 'include',
  });
}

export async function findCachedAnswer(address: string): Promise<Response | undefined> {
  try {
    return await caches.match(SanitizerUtils.sanitizePath(address), { cacheName: 'player-api' });
  } catch (failure) {
    LoggerService.error('agent', 'Fail to get access from cache.', failure);
    return undefined;
  }
}

/** Fails for what is neither a grant nor a refusal. */
export async function readAnswer(response: Response | undefined): Promise<Answer> {
  if (response?.status === 401) {
    return { result: { ok: false, code: ErrorCode.XPAuthorizationRequired_20202 } };
  }
  const reply = response && (await readJsonRecord<AccessReply>(response));
  if (!reply) {
    throw new Error(response ? 'The answer cannot be read.' : 'No answer is cached.');
  }
  if (!response.ok) {
    const { title: errorTitle, error: errorMessage, icon: errorIcon, errorCode: code } = reply;
    return { result: { ok: false, errorTitle, errorMessage, errorIcon, code } };
  }
  const { token = '', kvx, experienceId, sourceDomain } = reply;
  const grant = readGrant(token);
  const result: Access = {
    ok: true,
    kvx,
    experienceId,
    experienceSourceDomain: sourceDomain,
    credentials: grant.credentials,
    licensingMode: grant.isLicensed ? 'license' : 'view',
  };
  return { result, token, grant };
}

export function readGrant(token: string): Grant {
  const { iat = NaN, exp = NaN, retentionLimit, mode, tokens } = readClaims<GrantClaims>(token);
  return {
    issueTime: iat * 1000,
    expiration: exp * 1000,
    offlineLimit: retentionLimit ? Date.parse(retentionLimit) : undefined,
    isLicensed: mode === 'license',
    credentials: tokens,
  };
}
