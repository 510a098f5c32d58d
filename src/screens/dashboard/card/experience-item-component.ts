/*
 * Draws one card and keeps three facts about the device's copy: whether it exists, whether it is
 * behind the cloud, and whether its layout is old. They are read from the database when the
 * experience changes, and set directly when the shared download service reports a change. Together
 * with the running or failed download, which lives in that service and not in the card, they
 * decide which buttons are offered. The card's size follows from its width, and the room for the
 * description from the measured height of the name.
 */
import { formatDate } from '@angular/common';
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  type OnInit,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatIcon } from '@angular/material/icon';
import { ExperiencesManager } from '../../../app/account/experiences-manager';
import { LoggerService } from '../../../core/logging/logger-service';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import type { EExperienceKind } from '../../../core/storage/experience-kind';
import { hasOldLayout, isBehind } from '../../../loading/download/experience-download';
import { ExperienceDownloaderService } from '../../../loading/download/experience-downloader-service';
import { CardDownloads } from './card-downloads';
import { cardHeightRatio, fitDescription } from './card-layout';
import { findStoredCopy } from './stored-copy';
import { noThumbnail, watchThumbnail } from './thumbnail';

interface CardAction {
  label: string;
  icon: string;
  /**
   * The result is left open because some actions return a promise; failures have to be dealt with
   * by what is called.
   */
  run: () => unknown;
  isMain?: boolean;
  hasFailed?: boolean;
}

/** From this width on the buttons have room for their labels. */
const minExperienceWidthBreakpoint = 235;

/** One experience: its picture and name, and on demand its details and what can be done with it. */
@Component({
  selector: 'korvel-experience-item',
  imports: [MatIcon],
  templateUrl: './experience-item-component.html',
  styleUrl: './experience-item-component.css',
  host: {
    role: 'group',
    '[attr.aria-label]': 'experienceItem().name',
    '[class.open]': 'isMore()',
    '[class.small]': '!hasLabels()',
    '[style.width.px]': 'width()',
    '[style.height.px]': 'height()',
    '[style.--description-max-line]': 'fit().lines',
    '[style.--date-margin-top.px]': 'fit().gap',
    '[style.--description-margin-top.px]': '2 * fit().gap',
  },
})
export class ExperienceItemComponent implements OnInit {
  readonly experienceItem = input.required<ExperienceInfo>();
  readonly experienceKind = input.required<EExperienceKind>();
  readonly width = input.required<number>();
  readonly deleted = output();

  private readonly downloads = inject(CardDownloads);
  private readonly manager = inject(ExperiencesManager);
  private readonly destroyRef = inject(DestroyRef);
  private readonly moreButton = viewChild.required<ElementRef<HTMLElement>>('more');
  private readonly nameElement = viewChild<ElementRef<HTMLElement>>('name');
  private readonly nameHeight = signal(0);
  private readonly id = computed(() => this.experienceItem().id);
  private readonly isOutDated = signal(false);
  private readonly needsMigration = signal(false);
  /**
   * Read from the shared service, so a card that is made anew, or one in another tab, shows the
   * same download.
   */
  private readonly downloadState = computed(() => this.downloads.stateOf(this.id()));

  protected readonly isMore = signal(false);
  /** Unknown at first, so that no veil flashes over a downloaded one. */
  protected readonly isDownloaded = signal<boolean | undefined>(undefined);
  protected readonly isFailed = computed(() => this.downloadState() === 'failed');
  protected readonly isDownloading = computed(() => typeof this.downloadState() === 'number');
  /**
   * Neither 'failed' nor undefined converts to a number, and both give 0; a running download at 42
   * gives 42.
   */
  protected readonly progress = computed(() => Number(this.downloadState()) || 0);
  protected readonly thumbnail = watchThumbnail(this.experienceItem);
  protected readonly height = computed(() => cardHeightRatio * this.width());
  protected readonly hasLabels = computed(() => this.width() >= minExperienceWidthBreakpoint);
  protected readonly sharedBy = computed(
    () => (this.experienceItem()['sharedBy'] as { SharedBy?: string } | undefined)?.SharedBy,
  );
  /**
   * With a width of 310, a name 20 high and no sharer, the room is 217 - 95 - 20 = 102. That gives
   * floor(71 / 16) = 4 lines and a gap of floor(22 / 4) = 5. A sharer takes 16 of the room and
   * leaves 3 lines with the same gap.
   */
  protected readonly fit = computed(() =>
    fitDescription(this.width(), this.nameHeight(), Boolean(this.sharedBy())),
  );
  /**
   * A missing or unreadable date gives an empty text, because formatDate would throw on it. The
   * time zone is passed explicitly to agree with the '(UTC)' written into the pattern.
   */
  protected readonly publishedDate = computed(() => {
    const time = Date.parse(this.experienceItem().lastModificationDate ?? '');
    return Number.isNaN(time) ? '' : formatDate(time, "dd-MM-yyyy - HH:mm '(UTC)'", 'en-US', 'UTC');
  });
  protected readonly actions = computed(() => this.listActions());

  constructor() {
    // A refreshed list may bring a newer version to the same card.
    effect((onCleanup) => {
      // Each run has its own flag, lowered when the experience changes or the card goes. An answer
      // from the database that comes late can then no longer overwrite the facts about a newer
      // item.
      let isCurrent = true;
      onCleanup(() => (isCurrent = false));
      void this.checkStoredCopy(this.experienceItem(), () => isCurrent);
    });
    // The service reports for all experiences, hence the comparison of ids. After a download the
    // copy is taken as current without another read, and after a deletion there is nothing left
    // that could be outdated or need migration.
    this.downloads.changes.pipe(takeUntilDestroyed()).subscribe(({ id, isDownloaded }) => {
      if (id === this.id()) {
        this.isDownloaded.set(isDownloaded);
        this.isOutDated.set(false);
        this.needsMigration.set(false);
      }
    });
    afterRenderEffect({
      // Measured after rendering, when the layout is known. Reading the width makes this run again
      // when the card is resized, since a narrower card may wrap the name onto more lines.
      read: () => {
        const name = this.nameElement()?.nativeElement;
        if (name && this.width() > 0) {
          this.nameHeight.set(name.offsetHeight);
        }
      },
    });
  }

  ngOnInit(): void {
    // Has to wait for this hook, as a required input cannot be read in the constructor. A card
    // made while its download is running or has failed opens with its details, where Cancel or the
    // failure is found.
    this.isMore.set(this.downloadState() !== undefined);
  }

  protected toggleMore(): void {
    this.isMore.update((isMore) => !isMore);
  }

  protected onPictureFailed(): void {
    this.thumbnail.set(noThumbnail);
  }

  protected dismissFailure(): void {
    this.downloads.forgetFailure(this.id());
    this.keepFocus();
  }

  /**
   * A running download leaves only Cancel. Without a copy, or while that is still unknown, there
   * is only Download. With a copy, an outdated one gets Update, Delete comes last, and Play is
   * left out while the layout is old: outdated with an old layout gives Update and Delete, a
   * current copy Play and Delete.
   */
  private listActions(): CardAction[] {
    if (this.isDownloading()) {
      const run = () => ExperienceDownloaderService.cancelDownloadExperience(this.id());
      return [{ label: 'Cancel', icon: 'cancel', run }];
    }
    // The mark of a failure goes to whichever button would repeat the download, Download without a
    // copy and Update with one.
    const hasFailed = this.isFailed();
    if (!this.isDownloaded()) {
      const run = () => this.download(false);
      return [{ label: 'Download', icon: 'cloud_download', run, isMain: true, hasFailed }];
    }
    const update = { label: 'Update', icon: 'update', run: () => this.download(true), hasFailed };
    const play = {
      label: 'Play',
      icon: 'play_circle_filled',
      run: () => this.playExperience(),
      isMain: true,
    };
    return [
      ...(this.isOutDated() ? [update] : []),
      ...(this.needsMigration() ? [] : [play]),
      { label: 'Delete', icon: 'delete_forever', run: () => this.deleteExperience() },
    ];
  }

  private download(isUpdate: boolean): Promise<void> {
    return this.downloads.download(this.experienceItem(), this.experienceKind(), isUpdate);
  }

  private playExperience(): Promise<void> {
    return this.manager.playExperience(this.id());
  }

  private async deleteExperience(): Promise<void> {
    // Done before the deletion, while the pressed button still has the focus to hand over.
    this.keepFocus();
    // False means that the deletion failed or that another one is already running, so the list is
    // not told. The card may also have gone during the wait, and an output must not emit after its
    // component is destroyed.
    if ((await this.downloads.delete(this.id())) && !this.destroyRef.destroyed) {
      this.deleted.emit();
    }
  }

  /** For a button that is about to go: the keyboard would have to begin at the top again. */
  private keepFocus(): void {
    this.moreButton().nativeElement.focus({ preventScroll: true });
  }

  /**
   * Answers three questions with one read. Without a record all three are false, so the card
   * offers a download.
   */
  private async checkStoredCopy(
    { id, lastModificationDate }: ExperienceInfo,
    isCurrent: () => boolean,
  ): Promise<void> {
    try {
      const copy = await findStoredCopy(id);
      if (isCurrent()) {
        this.isDownloaded.set(copy !== undefined);
        this.isOutDated.set(copy !== undefined && isBehind(copy, lastModificationDate));
        this.needsMigration.set(copy !== undefined && hasOldLayout(copy));
      }
    } catch (failure) {
      // One failed read leaves all three questions open, so each gets its own line in the log. The
      // flags keep their former values.
      for (const question of ['is downloaded', 'is outdated', 'migration required']) {
        LoggerService.error('player', `Fail to check if '${id}' ${question}.`, failure);
      }
    }
  }
}
