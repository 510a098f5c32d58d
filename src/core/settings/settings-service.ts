import { AccountSource } from '../cloud/account-source';
import { AgentActionType } from '../cloud/agent-action-type';
import { AgentWorkerClient } from '../cloud/agent-worker-client';
import { EnvironmentService } from '../environment/environment-service';
import { LoggerService } from '../logging/logger-service';
import { DesktopShell } from '../platform/desktop-shell';
import { SystemInfoService } from '../platform/system-info-service';
import type { SettingRecord } from '../storage/database-records';
import { DatabaseService } from '../storage/database-service';
import type { SettingsDatabase } from '../storage/databases';
import { ESettingName, ESettingOrigin, type SettingValues } from './setting-names';

let pendingFetch: Promise<string | undefined> | undefined;

/** The settings of the signed-in account on this device. */
export class SettingsService {
  /** The account whose settings were brought from the cloud. */
  static userFetchedSettings: string | undefined;
  /** Whether the player starts with the list of experiences, whatever is set. */
  static bypassLaunchPreference = false;

  static async getSettingValue<Name extends ESettingName>(
    name: Name,
  ): Promise<SettingValues[Name] | undefined> {
    try {
      const userId = await getUserId();
      const record = userId && (await openTable().get([userId, name]));
      return record ? (record.value as SettingValues[Name]) : undefined;
    } catch (failure) {
      LoggerService.error('settings', `Fail to get setting ${name} in base`, failure);
      return undefined;
    }
  }

  /** Changes the setting on this device only; the cloud's value replaces it at the next fetch. */
  static async updateSettingValue<Name extends ESettingName>(
    name: Name,
    value: SettingValues[Name],
  ): Promise<void> {
    try {
      const userId = await getUserId();
      if (userId) {
        await openTable().put({
          userId,
          name,
          value,
          lastModificationDate: new Date().toISOString(),
          origin: ESettingOrigin.Player,
        });
      }
    } catch (failure) {
      LoggerService.error('settings', `Fail to put setting ${name} in base`, failure);
    }
  }

  /** Fails when nobody is signed in. */
  static async getAllSettingsValues(): Promise<SettingRecord[]> {
    const userId = await getUserId();
    if (!userId) {
      throw new Error('Nobody is signed in.');
    }
    return openTable().where('userId').equals(userId).toArray();
  }

  static async getDeviceName(hasFallback: boolean): Promise<string | undefined> {
    const nickname = await this.getSettingValue(ESettingName.Nickname);
    if (nickname) {
      return nickname;
    }
    return hasFallback ? SystemInfoService.getInstance().getDeviceName() : undefined;
  }

  /** Off where the device leaves no choice. */
  static async getKeyboardSettingValue(): Promise<boolean | undefined> {
    const { traits, isScrivelPlayMode } = EnvironmentService;
    return traits.hasKeyboardChoice && !isScrivelPlayMode
      ? this.getSettingValue(ESettingName.Keyboard)
      : false;
  }

  /** Brings the account's settings from the cloud, once per account. It never fails. */
  static async askServerSettings(): Promise<void> {
    if (this.userFetchedSettings !== undefined) {
      return;
    }
    if (pendingFetch) {
      await pendingFetch;
      return;
    }
    const fetch = (pendingFetch = fetchServerSettings());
    const userId = await fetch;
    if (fetch === pendingFetch) {
      pendingFetch = undefined;
      this.userFetchedSettings = userId;
      await this.updatePreferences();
    }
  }

  /** At sign-out: the next account gets its own, even while the last one's are still on their way. */
  static forgetServerSettings(): void {
    this.userFetchedSettings = pendingFetch = undefined;
  }

  /** Tells what starts the player how to do it the next time. */
  static async updatePreferences(): Promise<void> {
    if (!EnvironmentService.traits.hasLauncher) {
      return;
    }
    const { channel } = DesktopShell;
    channel?.send('update-auto-launch', await this.getSettingValue(ESettingName.AutomaticLaunch));
    channel?.send(
      'update-restart-after-crash',
      await this.getSettingValue(ESettingName.RestartAfterCrash),
    );
    EnvironmentService.storeKioskInfo(await this.getSettingValue(ESettingName.KioskMode));
  }
}

function openTable(): SettingsDatabase['settings'] {
  return DatabaseService.settingsDB(EnvironmentService.environment).settings;
}

async function getUserId(): Promise<string | undefined> {
  return (await AccountSource.getAccount())?.userId;
}

/** The worker writes the cloud's values into the settings table. Gives the account that has them now. */
async function fetchServerSettings(): Promise<string | undefined> {
  try {
    const userId = await getUserId();
    if (userId) {
      await AgentWorkerClient.sendRequestToWorker({
        action: AgentActionType.GetSettings,
        environment: EnvironmentService.environment,
        params: { platform: EnvironmentService.platform },
      });
    }
    return userId;
  } catch (failure) {
    LoggerService.error('settings', 'Fail to get settings', failure);
    return undefined;
  }
}
