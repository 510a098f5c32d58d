/*
 * Answers a credentials request with one authorized POST to the player API. A reply counts only
 * when its status is good and its body can be read as a record. A bad status, an unreadable body
 * or a failed fetch all end in `{ ok: false }`, so the asker has a single flag to test.
 */
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import type { ZorvanetCredentialsResult } from '../../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import { LoggerService } from '../../../core/logging/logger-service';
import { ApiTokenConsumer } from '../api-token';
import { cloudFetch, readJsonRecord } from '../cloud-fetch';

type Credentials = Extract<ZorvanetCredentialsResult, { ok: true }>;

/** Fetches what the player shows to the relay. Nothing is kept: the caller knows when to ask again. */
export class ZorvaneCredentialsService extends ApiTokenConsumer {
  canHandleRequest({ action }: AgentRequest): boolean {
    return action === AgentActionType.GetCredentialsZorvanet;
  }

  async processAgentRequest({ environment }: AgentRequest): Promise<unknown> {
    // Stands outside the `try`: a failure of this wait rejects the request instead of being logged
    // and answered.
    await this.waitApiToken();
    try {
      const response = await cloudFetch(
        PlayerAPIService.getPlayerAPIEndpoint('/details/user/zorvanet', environment),
        { method: 'POST', headers: this.getAuthorization(environment) },
      );
      const reply = response.ok ? await readJsonRecord<Credentials>(response) : undefined;
      if (reply) {
        // Picked by name, so that other fields of the body go no further.
        const { credentials, email, expirationDelay } = reply;
        return { ok: true, credentials, email, expirationDelay };
      }
    } catch (failure) {
      LoggerService.error('Zorvanet Handler', failure);
    }
    return { ok: false };
  }
}
