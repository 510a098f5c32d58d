import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { EnvironmentService } from '../../core/environment/environment-service';
import { createUrlParameters, type UrlParameters } from '../../core/environment/url-parameters';
import { LoggerService } from '../../core/logging/logger-service';
import { ELaunchPreference, ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import type { ExperienceRecord } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { createPlayerAddress } from '../player-address';
import { waitForServerSettings } from '../server-settings';

export interface Destination {
  isPlayer: boolean;
  /** Of the address that was asked for, before any redirect. */
  query: URLSearchParams;
}

/**
 * Opens the experience that the address names, or the one that was opened last, in place of the dashboard.
 * It decides once in the life of the page: whatever is asked for later is somebody's own choice.
 */
@Injectable({ providedIn: 'root' })
export class LaunchPreferenceGuard {
  private readonly router = inject(Router);
  private hasDecided = false;

  /** It refuses nothing, but a navigation that it starts takes the place of the guarded one. */
  async canActivate({ isPlayer, query }: Destination): Promise<true> {
    if (EnvironmentService.isScrivelPlayMode || SettingsService.bypassLaunchPreference) {
      this.decideAgainstLaunch();
    }
    if (this.hasDecided) {
      return true;
    }
    this.hasDecided = isPlayer && query.has('id');
    await waitForServerSettings();
    if (!this.hasDecided) {
      const { environment } = EnvironmentService;
      const hasQuery = !isPlayer && query.toString() !== '';
      await this.launch(
        hasQuery ? createUrlParameters(query, environment) : EnvironmentService.getUrlParams(),
      );
    }
    return true;
  }

  decideAgainstLaunch(): void {
    this.hasDecided = true;
  }

  private async launch(parameters: UrlParameters): Promise<void> {
    const experienceId = await findExperience(parameters).catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to find the experience to launch.', failure);
    });
    // A later navigation may have been quicker.
    const isOvertaken = this.hasDecided || SettingsService.bypassLaunchPreference;
    this.hasDecided = true;
    if (experienceId && !isOvertaken) {
      const address = createPlayerAddress(experienceId, parameters);
      void this.router.navigateByUrl(address, { replaceUrl: true });
    }
  }
}

/** By the settings that are stored now. */
export async function wantsLastExperience({ playlastexperience }: UrlParameters): Promise<boolean> {
  return (
    playlastexperience === true ||
    EnvironmentService.isKiosk ||
    (await SettingsService.getSettingValue(ESettingName.LaunchPreference)) ===
      ELaunchPreference.LastXP
  );
}

async function findExperience(parameters: UrlParameters): Promise<string | undefined> {
  const { experienceId } = parameters;
  if (experienceId) {
    const isDownloaded = await ExperienceDownloaderService.isDownloaded(experienceId);
    return isDownloaded ? experienceId : undefined;
  }
  return (await wantsLastExperience(parameters)) ? findLastOpened() : undefined;
}

async function findLastOpened(): Promise<string | undefined> {
  const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
  const toTime = ({ lastOpeningDate }: ExperienceRecord) =>
    lastOpeningDate ? new Date(lastOpeningDate).getTime() : -1;
  const records = await experiences.toArray();
  return records.sort((first, second) => toTime(second) - toTime(first))[0]?.experienceId;
}
