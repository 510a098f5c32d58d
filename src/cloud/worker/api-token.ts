import type { AgentRequest } from '../../core/cloud/agent-worker-messages';
import type { PlayerEnvironment } from '../../core/environment/player-environment';
import { PromiseUtils } from '../../core/utils/promise-utils';
import type { WorkerService } from './agent-worker-host';

/**
 * Absent while it is unknown: requests wait. Null when there is known to be none, which is no logout:
 * a stored session has none either while the cloud can't be reached.
 */
export type ApiToken = string | null | undefined;

/** Hands the session's bearer token to every service of the worker. */
export class ApiTokenHub {
  static apiToken: ApiToken;
  /** The one that gave the token out. No other may see it. */
  static environment: PlayerEnvironment | undefined;
  private static consumers: ApiTokenConsumer[] = [];

  static setApiToken(token: ApiToken, environment: PlayerEnvironment): void {
    ApiTokenHub.apiToken = token;
    ApiTokenHub.environment = environment;
    for (const consumer of ApiTokenHub.consumers) {
      consumer.apiToken = token;
    }
  }

  static addSubConsumer(consumer: ApiTokenConsumer): void {
    ApiTokenHub.consumers.push(consumer);
  }

  static allowConsumerWaitingToken(): void {
    for (const consumer of ApiTokenHub.consumers) {
      consumer.allowWaitingToken();
    }
  }
}

/** A service of the worker that speaks in the name of the signed-in account. */
export abstract class ApiTokenConsumer implements WorkerService {
  private token: ApiToken;
  private nextToken: Promise<void> | undefined;
  private releaseWaiters: (() => void) | undefined;

  constructor() {
    ApiTokenHub.addSubConsumer(this);
  }

  /** Of whichever environment; what goes into a request comes from `getAuthorization`. */
  get apiToken(): ApiToken {
    return this.token;
  }

  set apiToken(token: ApiToken) {
    if (token !== this.token) {
      this.token = token;
      this.handleApiTokenChanged(token);
    }
    if (token !== undefined) {
      this.releaseWaiters?.();
      this.nextToken = this.releaseWaiters = undefined;
    }
  }

  abstract canHandleRequest(request: AgentRequest): boolean;

  abstract processAgentRequest(request: AgentRequest): Promise<unknown>;

  /** The token, if it is one of this environment. */
  getApiToken(environment: PlayerEnvironment): string | null {
    return environment === ApiTokenHub.environment ? (this.token ?? null) : null;
  }

  /** The header for a request to this environment. Without a token it is one that the server refuses. */
  getAuthorization(environment: PlayerEnvironment): { authorization: string } {
    return { authorization: `Bearer ${this.getApiToken(environment)}` };
  }

  /** Also completes, without a token, once it is known that there is none. */
  async waitApiToken(milliseconds = 0): Promise<void> {
    if (this.token !== undefined) {
      return;
    }
    this.nextToken ??= new Promise((resolve) => (this.releaseWaiters = resolve));
    await (milliseconds === 0
      ? this.nextToken
      : PromiseUtils.waitUntil(this.nextToken, milliseconds, true, 'Api Token wait timeout'));
  }

  /** Forgets that there was no token, so that requests wait for the next. */
  allowWaitingToken(): void {
    this.token ??= undefined;
  }

  protected handleApiTokenChanged(_token: ApiToken): void {
    // Most services only read the token when they send something.
  }
}
