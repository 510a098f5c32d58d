import { Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { DialogService } from '../../../core/errors/dialog-service';
import { PlayerError } from '../../../core/errors/player-error';
import { PlayerScreen } from '../../../core/experience/player-screen';
import { LoggerService } from '../../../core/logging/logger-service';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import type { EExperienceKind } from '../../../core/storage/experience-kind';
import { ExperienceDownloaderService } from '../../../loading/download/experience-downloader-service';
import { isCancellation } from '../../../loading/fetch/network';

/** The whole percentage of a running download, or that the last one has failed. */
type DownloadState = number | 'failed';

/** What cards do to the device's copies. It outlives them, since a card goes when it is scrolled away. */
@Injectable({ providedIn: 'root' })
export class CardDownloads {
  /** An experience has been downloaded, updated or deleted. It may have a card in several tabs. */
  readonly changes = new Subject<{ id: string; isDownloaded: boolean }>();

  private readonly states = signal<ReadonlyMap<string, DownloadState>>(new Map());
  private readonly deletions = new Set<string>();

  stateOf(id: string): DownloadState | undefined {
    return this.states().get(id);
  }

  /** A second press can come before the button has changed. */
  async download(
    experience: ExperienceInfo,
    kind: EExperienceKind,
    isUpdate: boolean,
  ): Promise<void> {
    const { id } = experience;
    if (typeof this.stateOf(id) !== 'number' && !this.deletions.has(id)) {
      await this.run(experience, kind, isUpdate);
    }
  }

  forgetFailure(id: string): void {
    if (this.stateOf(id) === 'failed') {
      this.setState(id, undefined);
    }
  }

  /** Gives whether it has gone. A second deletion would end first, and the first take what is downloaded next. */
  async delete(id: string): Promise<boolean> {
    if (this.deletions.has(id)) {
      return false;
    }
    this.deletions.add(id);
    try {
      await ExperienceDownloaderService.deleteExperience(id);
    } catch (failure) {
      LoggerService.error('player', `Fail to delete experience '${id}'.`, failure);
      return false;
    } finally {
      this.deletions.delete(id);
    }
    this.changes.next({ id, isDownloaded: false });
    this.forgetFailure(id);
    return true;
  }

  private async run(
    experience: ExperienceInfo,
    kind: EExperienceKind,
    isUpdate: boolean,
  ): Promise<void> {
    const { id } = experience;
    this.setState(id, 0);
    try {
      await ExperienceDownloaderService.downloadExperience({
        // The downloader writes into it, and the list is sorted by what the cloud has said.
        experienceInfo: { ...experience },
        experienceKind: kind,
        fileName: experience['kvx'] as string | undefined,
        isUpdate,
        onProgress: ({ totalPercentage }) => this.reportProgress(id, Math.round(totalPercentage)),
      });
      this.changes.next({ id, isDownloaded: true });
      this.setState(id, undefined);
    } catch (failure) {
      if (isCancellation(failure)) {
        this.setState(id, undefined);
      } else if (PlayerScreen.isOpen) {
        // The visitors of another experience are not asked.
        this.setState(id, 'failed');
      } else if (isUpdate || failure instanceof PlayerError) {
        if (isUpdate) {
          this.setState(id, undefined);
        }
        this.offerRetry(id, failure, () => void this.run(experience, kind, isUpdate));
      } else {
        LoggerService.error('player', `Fail to download experience '${id}'.`, failure);
        this.setState(id, undefined);
      }
    }
  }

  private offerRetry(id: string, failure: unknown, retry: () => void): void {
    let isRetried = false;
    const actions = [
      { name: 'OK', displayName: 'OK' },
      {
        name: 'Retry',
        displayName: 'Retry',
        isDefaultChoice: true,
        callback: () => (isRetried = true),
      },
    ];
    // The dialog also closes without an answer, when the dashboard goes.
    DialogService.showError(failure, actions, undefined, false, () =>
      isRetried ? retry() : this.setState(id, 'failed'),
    );
  }

  /** Files that were still on their way may report after the end. */
  private reportProgress(id: string, percentage: number): void {
    const state = this.stateOf(id);
    if (typeof state === 'number' && state !== percentage) {
      this.setState(id, percentage);
    }
  }

  private setState(id: string, state: DownloadState | undefined): void {
    const states = new Map(this.states());
    if (state === undefined) {
      states.delete(id);
    } else {
      states.set(id, state);
    }
    this.states.set(states);
  }
}
