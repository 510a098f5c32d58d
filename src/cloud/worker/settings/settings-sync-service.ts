import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import type { Platform } from '../../../core/platform/platform';
import { getPlatformTraits } from '../../../core/platform/platform-traits';
import { ESettingName, ESettingOrigin } from '../../../core/settings/setting-names';
import type { SettingRecord } from '../../../core/storage/database-records';
import { DatabaseService } from '../../../core/storage/database-service';
import { ApiTokenConsumer, type ApiToken } from '../api-token';
import { cloudFetch, jsonHeaders } from '../cloud-fetch';
import { readTokenUser } from '../sender';

type CloudSetting = Omit<SettingRecord, 'userId'>;

/** Brings the account's settings into the table from which the page reads them. */
export class SettingsSyncService extends ApiTokenConsumer {
  private userId: string | undefined;
  /** One that did not reach the cloud or had no token, and runs again with the next token. */
  private failedRequest: { environment: PlayerEnvironment; platform: Platform } | undefined;

  canHandleRequest({ action }: AgentRequest): boolean {
    return action === AgentActionType.GetSettings || action === AgentActionType.UpdateSettings;
  }

  processAgentRequest({ action, environment, params }: AgentRequest): Promise<unknown> {
    return action === AgentActionType.GetSettings
      ? this.getSettings(environment, (params as { platform: Platform }).platform)
      : this.updateSettings(environment, (params as { settings: CloudSetting[] }).settings);
  }

  protected override handleApiTokenChanged(token: ApiToken): void {
    this.userId = token ? readTokenUser(token).userId : undefined;
    const { failedRequest } = this;
    if (token && failedRequest) {
      this.failedRequest = undefined;
      void this.getSettings(failedRequest.environment, failedRequest.platform);
    }
  }

  private async getSettings(environment: PlayerEnvironment, platform: Platform): Promise<void> {
    await this.waitApiToken();
    // Who asked: somebody else may have signed in when the answer comes.
    const { userId } = this;
    if (!this.getApiToken(environment)) {
      // A slow renewal: the page asks only once for each user.
      this.failedRequest = { environment, platform };
    }
    try {
      const response = await this.send(environment);
      if (response.ok) {
        await store(environment, userId, await response.json(), findKeyboardDefault(platform));
      } else {
        LoggerService.error('settings', 'Fail to get settings', await response.json());
      }
    } catch (failure) {
      this.failedRequest = { environment, platform };
      LoggerService.error('settings', 'Fail to get settings', failure);
    }
  }

  private async updateSettings(environment: PlayerEnvironment, settings: CloudSetting[]) {
    await this.waitApiToken();
    const { userId } = this;
    try {
      const body = JSON.stringify({ settings });
      const reply: unknown = await (await this.send(environment, { method: 'PUT', body })).json();
      await store(environment, userId, reply);
      return reply;
    } catch (failure) {
      LoggerService.error('settings', 'Fail to update settings with server', failure);
      return undefined;
    }
  }

  private send(environment: PlayerEnvironment, init?: RequestInit): Promise<Response> {
    return cloudFetch(PlayerAPIService.getPlayerAPIEndpoint('settings/settings', environment), {
      ...init,
      headers: { ...jsonHeaders, ...this.getAuthorization(environment) },
    });
  }
}

/** Whether the player's own keyboard is on, where the account has not chosen but could. */
function findKeyboardDefault(platform: Platform): boolean | undefined {
  const { hasKeyboardChoice, startsWithOwnKeyboard } = getPlatformTraits(platform);
  return hasKeyboardChoice ? startsWithOwnKeyboard : undefined;
}

async function store(
  environment: PlayerEnvironment,
  userId: string | undefined,
  reply: unknown,
  keyboardDefault?: boolean,
): Promise<void> {
  if (!userId || !Array.isArray(reply)) {
    throw new Error('The reply is no list of settings of a known user.');
  }
  const database = DatabaseService.settingsDB(environment);
  const { settings } = database;
  await database.transaction('rw', settings, async () => {
    await settings.bulkPut(reply.map((setting: CloudSetting) => ({ ...setting, userId })));
    if (keyboardDefault !== undefined && !(await settings.get([userId, ESettingName.Keyboard]))) {
      await settings.put({
        userId,
        name: ESettingName.Keyboard,
        value: keyboardDefault,
        lastModificationDate: new Date().toISOString(),
        origin: ESettingOrigin.Player,
      });
    }
  });
}
