import { signal } from '@angular/core';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import type { AccountInfo } from '../../core/cloud/cloud-records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import {
  type ESettingName,
  ESettingOrigin,
  type SettingValues,
} from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import type { SettingRecord } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';

/** The signed-in account's settings, with the changes that are not stored yet. */
export class SettingsDraft {
  readonly account = signal<AccountInfo | undefined>(undefined);

  private readonly records = signal<readonly SettingRecord[]>([]);
  /** Changes and the saving wait for it, and so go on in the order in which they were asked for. */
  private readonly loading = this.load();

  getValue<Name extends ESettingName>(name: Name): SettingValues[Name] | undefined {
    const record = this.records().find((candidate) => candidate.name === (name as string));
    return record?.value as SettingValues[Name] | undefined;
  }

  async change(name: string, value: unknown): Promise<void> {
    await this.loading;
    const userId = this.account()?.userId;
    if (userId) {
      const lastModificationDate = new Date().toISOString();
      this.records.update((records) => [
        ...records.filter((record) => record.name !== name),
        { userId, name, value, lastModificationDate, origin: ESettingOrigin.Player },
      ]);
    }
  }

  /** Completes when the write has begun: the database lets no later read overtake it. */
  async save(): Promise<void> {
    await this.loading;
    const own = this.records().filter(({ origin }) => origin === (ESettingOrigin.Player as string));
    DatabaseService.settingsDB(EnvironmentService.environment)
      .settings.bulkPut(own)
      .catch((failure: unknown) => {
        LoggerService.error('settings', 'Fail to save settings', failure);
      });
  }

  private async load(): Promise<void> {
    try {
      this.account.set(await VexaCommunicationService.getAccountInfo());
      this.records.set(await SettingsService.getAllSettingsValues());
    } catch (failure) {
      LoggerService.error('settings', 'Fail to get all settings values', failure);
    }
  }
}
