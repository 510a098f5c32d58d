import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import type {
  BaseParams,
  ExperiencesResult,
  LoginParams,
  LoginResult,
  RestoreSessionParams,
  StorageTokenResult,
  WorkerResult,
} from '../../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import { toPathSegment } from '../../../core/utils/path-segment';
import { ApiTokenConsumer, ApiTokenHub } from '../api-token';
import { cloudFetch, readJsonRecord } from '../cloud-fetch';
import { readClaims } from '../token-claims';
import { TokenStore } from '../token-store';
import { readSessionReply, readStoredSession, SessionRenewal } from './session-renewal';

interface Refusal {
  errorCode: number | null;
  errorLevel: unknown;
  errorTitle: string;
  errorMessage: string;
  errorShortMessage: string;
}

interface StorageClaims {
  credentials: Record<string, string>;
  experienceDomain: string;
}

/** How long a download waits for the page to ask for the renewal of the stored session. */
const renewalPatience = 10_000;

/**
 * Signs the player in and out, and asks the player API for the account's experiences. The other services
 * read the stored session when they hear of a token, so the store always changes before the hub.
 */
export class AccountService extends ApiTokenConsumer {
  private renewal: SessionRenewal | undefined;
  /** Counts the ends of sessions, so that a restore can tell that it was overtaken. */
  private generation = 0;

  private readonly operations = new Map<
    AgentActionType,
    (environment: PlayerEnvironment, params: never) => Promise<unknown>
  >([
    [AgentActionType.Login, this.login.bind(this)],
    [AgentActionType.RestoreSession, this.restoreSession.bind(this)],
    [AgentActionType.Logout, this.logout.bind(this)],
    [AgentActionType.GetAccountInfo, (environment) => TokenStore.getAccountInfo(environment)],
    [AgentActionType.GetExperiences, this.getExperiences.bind(this)],
    [AgentActionType.GetStorageToken, this.getStorageToken.bind(this)],
  ]);

  canHandleRequest({ action }: AgentRequest): boolean {
    return this.operations.has(action);
  }

  async processAgentRequest({ action, environment, params }: AgentRequest): Promise<unknown> {
    return this.operations.get(action)?.(environment, params as never);
  }

  private async login(
    environment: PlayerEnvironment,
    params: LoginParams,
  ): Promise<LoginResult | undefined> {
    if (!Object.values(PlayerEnvironment).includes(environment)) {
      return { ok: false };
    }
    const former = this.renewal;
    this.stopRenewal();
    const { generation } = this;
    const result = await this.signIn(environment, params);
    if (!result?.ok && former && generation === this.generation && !this.renewal) {
      // The session that was to be replaced is still stored, and goes on.
      this.renewal = former.createSuccessor();
    }
    return result;
  }

  private async signIn(
    environment: PlayerEnvironment,
    params: LoginParams,
  ): Promise<LoginResult | undefined> {
    let response: Response;
    try {
      response = await post('/license/login', environment, params);
    } catch (exception) {
      ApiTokenHub.setApiToken(null, environment);
      return { ok: false, exception };
    }
    if (response.ok) {
      return this.openSession(environment, params, response);
    }
    return response.status === 400 ? takeRefusal(environment, response) : { ok: false };
  }

  private async openSession(
    environment: PlayerEnvironment,
    params: LoginParams,
    response: Response,
  ): Promise<LoginResult | undefined> {
    const reply = await readSessionReply(response);
    if (!reply?.licenseToken || !reply.refreshToken) {
      return reply && { ok: false };
    }
    // A restore may have begun to renew the former session meanwhile.
    this.stopRenewal();
    try {
      await TokenStore.setTokenInDB(reply.licenseToken, reply.refreshToken, environment);
    } catch (exception) {
      return { ok: false, exception };
    }
    this.stopRenewal();
    this.renewal = new SessionRenewal(environment, pickBaseParams(params));
    if (reply.apiToken) {
      this.renewal.useToken(reply.apiToken);
    } else {
      // The hub may still hold the token of the account before.
      ApiTokenHub.setApiToken(undefined, environment);
      this.renewal.renewNow();
    }
    return { ok: true };
  }

  private async restoreSession(
    environment: PlayerEnvironment,
    params: RestoreSessionParams,
  ): Promise<WorkerResult> {
    ApiTokenHub.allowConsumerWaitingToken();
    if (this.renewal && this.renewal.environment !== environment) {
      this.stopRenewal();
    }
    const { generation } = this;
    if (!(await readStoredSession(environment))) {
      if (params.isScrivel) {
        ApiTokenHub.setApiToken(null, environment);
      }
      return { ok: false };
    }
    if (params.deviceId && generation === this.generation) {
      this.renew(environment, params as BaseParams);
    }
    return { ok: true };
  }

  private renew(environment: PlayerEnvironment, params: BaseParams): void {
    if (this.renewal?.environment !== environment) {
      this.renewal?.stop();
      this.renewal = new SessionRenewal(environment, pickBaseParams(params));
    }
    if (ApiTokenHub.environment !== environment) {
      // Requests wait for this environment's token; that of another is of no use to them.
      ApiTokenHub.setApiToken(undefined, environment);
    }
    this.renewal.renewNow();
  }

  private async logout(environment: PlayerEnvironment): Promise<void> {
    this.stopRenewal();
    await TokenStore.deleteTokenFromDB('kvl', environment);
    await TokenStore.deleteTokenFromDB('refresh', environment);
    ApiTokenHub.setApiToken(null, environment);
    ApiTokenHub.allowConsumerWaitingToken();
  }

  private stopRenewal(): void {
    this.generation++;
    this.renewal?.stop();
    this.renewal = undefined;
  }

  private async getExperiences(
    environment: PlayerEnvironment,
    params: BaseParams,
  ): Promise<ExperiencesResult> {
    await this.waitApiToken();
    let response: Response;
    try {
      response = await post(
        '/experiences',
        environment,
        params,
        this.getAuthorization(environment),
      );
    } catch (exception) {
      LoggerService.error('agent', 'Fail to get experiences:', exception);
      return { ok: false, exception };
    }
    if (!response.ok) {
      return { ok: false, code: response.status, errorMessage: 'Unmanaged error' };
    }
    const reply = await readJsonRecord<{ experiences: ExperienceInfo[] }>(response);
    if (!Array.isArray(reply?.experiences)) {
      throw new Error('The reply holds no list of experiences.');
    }
    return { ok: true, experiences: reply.experiences.map(addFileName) };
  }

  private async getStorageToken(
    environment: PlayerEnvironment,
    params: BaseParams & { experienceId: string },
  ): Promise<StorageTokenResult> {
    try {
      const segment = toPathSegment(params.experienceId);
      if (!segment) {
        return { ok: false, code: 400 };
      }
      if (this.renewal) {
        // A download may begin right after the start. The renewal ends this wait, with a token or without.
        await this.waitApiToken();
      } else if (await readStoredSession(environment)) {
        // The page is about to have it renewed.
        await this.waitApiToken(renewalPatience).catch(() => undefined);
      }
      const response = await post(`/experience/${segment}`, environment, params, {
        ...this.getAuthorization(environment),
        'korvel-access-method': 'aws-cf',
      });
      if (!response.ok) {
        return { ok: false, code: response.status };
      }
      const reply = await readJsonRecord<{ storageConfToken: string }>(response);
      const claims = readClaims<StorageClaims>(reply?.storageConfToken ?? '');
      const { credentials: tokens = {}, exp, experienceDomain } = claims;
      if (exp === undefined || !experienceDomain) {
        throw new Error('The storage token names no domain or no expiry.');
      }
      return { ok: true, tokens, tokensExpiration: new Date(exp * 1000), experienceDomain };
    } catch (failure) {
      LoggerService.error('agent', 'Fail to get storage token', failure);
      return { ok: false };
    }
  }
}

function post(
  path: string,
  environment: PlayerEnvironment,
  params: object,
  headers?: HeadersInit,
): Promise<Response> {
  const address = PlayerAPIService.getPlayerAPIEndpoint(path, environment);
  return cloudFetch(address, { method: 'POST', headers, body: JSON.stringify(params) });
}

async function takeRefusal(
  environment: PlayerEnvironment,
  response: Response,
): Promise<LoginResult | undefined> {
  const refusal = await readJsonRecord<Refusal>(response);
  if (refusal?.errorCode === undefined || refusal.errorCode === null) {
    return refusal && { ok: false };
  }
  ApiTokenHub.setApiToken(null, environment);
  const { errorCode: code, errorLevel, errorTitle, errorMessage, errorShortMessage } = refusal;
  return { ok: false, code, errorLevel, errorTitle, errorMessage, errorShortMessage };
}

/** The password is not kept. */
function pickBaseParams({ deviceId, deviceName, application, version }: BaseParams): BaseParams {
  return { deviceId, deviceName, application, version };
}

/** The player reads the JSON file that lies beside the authoring tool's own. */
function addFileName(experience: ExperienceInfo): ExperienceInfo {
  const { location } = experience;
  return typeof location === 'string'
    ? { ...experience, kvx: location.split('/').at(-1)?.replace('.kvx', '.kvx.json') }
    : experience;
}
