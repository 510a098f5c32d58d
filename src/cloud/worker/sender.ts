import type { AgentRequest } from '../../core/cloud/agent-worker-messages';
import type { ApplicationKind } from '../../core/environment/environment-service';
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { LoggerService } from '../../core/logging/logger-service';
import { ApiTokenHub } from './api-token';
import { askAuthoringToolUser, type PlayModeParams, type User } from './authoring-tool-user';
import { readClaims } from './token-claims';
import { TokenStore } from './token-store';

interface SenderParams extends PlayModeParams {
  applicationKind?: ApplicationKind | null;
}

/** Whom an API token names. It is read while the hub informs its services, so it must not fail. */
export function readTokenUser(token: string): User & { mode?: string } {
  try {
    const { userId, licenseId, mode } = readClaims<User & { mode: string }>(token);
    return { userId, licenseId, mode };
  } catch {
    LoggerService.warn('worker', 'The API token names no user: it cannot be read.');
    return {};
  }
}

/** In whose name a service queues and sends, also while the cloud gives no token. */
export class Sender {
  /** That of the last request. */
  environment = PlayerEnvironment.Production;
  applicationKind: ApplicationKind = 'player';
  private playMode: PlayModeParams = {};
  private accessMode: string | undefined;
  private known: { user: User; environment: PlayerEnvironment | undefined } | undefined;
  private reading: Promise<User> | undefined;

  /** Who only views a shared experience leaves nothing on the device. */
  get keepsInMemory(): boolean {
    return this.applicationKind === 'embedded-experience' && this.accessMode !== 'license';
  }

  takeRequest({ environment, params }: AgentRequest): void {
    const { applicationKind, isScrivel, scrivelPortNumber } = (params ?? {}) as SenderParams;
    this.environment = environment;
    this.applicationKind = applicationKind ?? this.applicationKind;
    if (isScrivel !== undefined) {
      this.playMode = { isScrivel, scrivelPortNumber };
    }
  }

  takeToken(token: string): void {
    const { mode, ...user } = readTokenUser(token);
    this.accessMode = mode;
    this.known = { user, environment: ApiTokenHub.environment };
  }

  forgetUser(): void {
    this.known = undefined;
  }

  /** Calls complete in the order in which they were made. */
  async getUser(): Promise<User> {
    const user = this.getKnownUser();
    if (!this.reading && (user || this.applicationKind !== 'player')) {
      return user ?? {};
    }
    return (this.reading ??= this.readUser().finally(() => (this.reading = undefined)));
  }

  private getKnownUser(): User | undefined {
    const user = this.known?.environment === this.environment ? this.known.user : undefined;
    return user?.userId || user?.licenseId ? user : undefined;
  }

  private async readUser(): Promise<User> {
    const { environment } = this;
    const account = this.playMode.isScrivel
      ? await askAuthoringToolUser(this.playMode)
      : await TokenStore.getAccountInfo(environment);
    // A token that came meanwhile knows better.
    const user = this.getKnownUser() ?? { userId: account?.userId, licenseId: account?.licenseId };
    this.known = { user, environment };
    return user;
  }
}
