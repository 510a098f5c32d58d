import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { PlayerAgentClient } from '../../cloud/player-agent-client';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ListenerList } from '../../core/observation/listener-list';
import type { ExperienceInfo, ExperienceRecord } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import { hasOldLayout, sizeThumbnail } from '../../loading/download/experience-download';
import { cacheVersion } from '../../loading/download/recorded-version';
import { createPlayerAddress } from '../player-address';

/** What to show, those of them that only the device has, and whether the cloud gave its list. */
type ExperienceLists = [list: ExperienceInfo[], localOnly: ExperienceInfo[], ok: boolean];

/** Earlier versions of the player kept the date of the downloaded version here. */
type StoredEntry = ExperienceRecord & { lastModificationDate?: string };

/** The account's experiences, kind by kind: those that the cloud lists and those on the device. */
@Injectable({ providedIn: 'root' })
export class ExperiencesManager {
  private readonly router = inject(Router);
  private readonly subscribers = new Map(
    Object.values(EExperienceKind).map((kind) => [kind, new ListenerList<ExperienceLists>()]),
  );
  /** The kinds whose entries may still be in the form of an earlier version. */
  private readonly unreadyKinds = new Set(Object.values(EExperienceKind));
  private announceAllReady?: () => void;
  private requestCount = 0;
  /** The latest request of each kind that the cloud has answered with a list. */
  private readonly answeredRequests = new Map<EExperienceKind, number>();
  private readonly allReady = new Promise<void>((resolve) => (this.announceAllReady = resolve));

  subscribeToExperiencesChanged(
    kind: EExperienceKind,
    callback: (...lists: ExperienceLists) => void,
  ): void {
    this.subscribers.get(kind)?.add(callback);
  }

  unsubscribeFromExperiencesChanged(
    kind: EExperienceKind,
    callback: (...lists: ExperienceLists) => void,
  ): void {
    this.subscribers.get(kind)?.removeFirst(callback);
  }

  notifySubscribers(kind: EExperienceKind, ...lists: ExperienceLists): void {
    this.subscribers.get(kind)?.deliver(...lists);
  }

  /** Delivers the kind's list to its subscribers. A migration ends once all kinds have been asked for. */
  async getExperienceList(kind: EExperienceKind): Promise<void> {
    const request = ++this.requestCount;
    try {
      const isMigrating = (await openTable().toArray()).some(isOfEarlierVersion);
      if (!isMigrating || !navigator.onLine) {
        this.markReady(kind);
      }
      const { ok, experiences } = await askCloud(kind);
      if (isMigrating && experiences.length > 0) {
        await this.performMigration(experiences, await openTable().toArray(), kind);
        this.markReady(kind);
        // An entry may turn out to be of another kind than it says.
        await this.allReady;
      }
      // Read only now: the cloud's answer may have waited through a logout for the next account.
      const listed = new Set(experiences.map(({ id }) => id));
      const localOnly = (await this.listDownloaded(kind)).filter(({ id }) => !listed.has(id));
      // One that was given up may end after the next one, and tell less.
      if (request >= (this.answeredRequests.get(kind) ?? 0)) {
        if (ok) {
          this.answeredRequests.set(kind, request);
        }
        this.notifySubscribers(kind, [...experiences, ...localOnly], localOnly, ok);
      }
    } finally {
      this.markReady(kind);
    }
  }

  async listDownloaded(kind: EExperienceKind): Promise<ExperienceInfo[]> {
    return (await openTable().toArray())
      .filter((entry) => entry.experienceKind === kind)
      .map((entry) => entry.experienceInfo);
  }

  /** Gives the entries of earlier versions their kind and description from the cloud's list. */
  async performMigration(
    experiences: readonly ExperienceInfo[],
    entries: readonly StoredEntry[],
    experienceKind: EExperienceKind,
  ): Promise<void> {
    for (const entry of entries.filter(isOfEarlierVersion)) {
      const listed = experiences.find(({ id }) => id === entry.experienceId);
      if (listed) {
        const experienceInfo = { ...listed };
        sizeThumbnail(experienceInfo);
        if (entry.lastModificationDate) {
          experienceInfo.lastModificationDate = entry.lastModificationDate;
        }
        await openTable().update(entry.experienceId, (stored) => {
          Object.assign(stored, { experienceKind, experienceInfo });
          // Files in the old layout are moved by the next update, which knows them by this number.
          if (!hasOldLayout(stored)) {
            stored.cacheVersion = cacheVersion;
          }
        });
      }
    }
  }

  /** Opens the player on a downloaded experience; with a job when the agent asks for it. */
  async playExperience(experienceId: string, jobId?: string): Promise<void> {
    const entry = await openTable().get(experienceId);
    if (!entry) {
      LoggerService.error('player', `Can't play experience with id ${experienceId}. id not found.`);
      return;
    }
    const { name } = entry.experienceInfo;
    const address = createPlayerAddress(experienceId, EnvironmentService.getUrlParams(), jobId);
    if (isPlaying(entry)) {
      const eventMessage = `Latest version of '${name}' was already playing`;
      await PlayerAgentClient.sendEvent({ eventName: 'playingExperience', eventMessage });
    } else if (!(await this.navigate(address))) {
      await PlayerAgentClient.sendEvent({
        eventName: 'playExperienceFailed',
        eventMessage: name,
        eventCode: -1,
      });
    }
  }

  private async navigate(address: string): Promise<boolean> {
    try {
      return await this.router.navigateByUrl(address);
    } catch (failure) {
      LoggerService.error('player', 'Fail to open the player.', failure);
      return false;
    }
  }

  private markReady(kind: EExperienceKind): void {
    this.unreadyKinds.delete(kind);
    if (this.unreadyKinds.size === 0) {
      this.announceAllReady?.();
    }
  }
}

function openTable() {
  return DatabaseService.experiencesDB(EnvironmentService.environment).experiences;
}

function isOfEarlierVersion(entry: ExperienceRecord): boolean {
  return typeof entry.cacheVersion === 'number' && entry.cacheVersion < cacheVersion;
}

async function askCloud(
  kind: EExperienceKind,
): Promise<{ ok: boolean; experiences: ExperienceInfo[] }> {
  const result = await VexaCommunicationService.getExperiences(kind).catch((failure: unknown) => {
    LoggerService.error('player', `Fail to list the experiences of kind ${kind}.`, failure);
  });
  return result?.ok ? result : { ok: false, experiences: [] };
}

/** In the version that is on the device. */
function isPlaying({ experienceId, experienceInfo }: ExperienceRecord): boolean {
  const { experience } = ExperienceService.getInstance();
  const toTime = (date?: Date | string) => new Date(date ?? NaN).getTime();
  return (
    experience?.experienceId === experienceId &&
    toTime(experience.lastModificationDate) === toTime(experienceInfo.lastModificationDate)
  );
}
