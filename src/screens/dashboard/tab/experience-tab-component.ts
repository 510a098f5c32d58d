/*
 * Shows the experiences of one kind as rows of cards and keeps them up to date with the account. A
 * request goes to the manager, but the answer comes back through the subscribed onList, which
 * hands it to the ExperienceList; the rows follow from that list, the number of columns and the
 * measured width. Two timers cover a silent cloud: the first shows what is downloaded, the second
 * ends the loading and reports the failure. Listeners and timers live from the start of the
 * component until ngOnDestroy.
 */
import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import {
  type AfterViewInit,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  model,
  type OnDestroy,
  type OnInit,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { ExperiencesManager } from '../../../app/account/experiences-manager';
import { ErrorCode } from '../../../core/errors/error-code';
import { LoggerService } from '../../../core/logging/logger-service';
import { SystemInfoService } from '../../../core/platform/system-info-service';
import { SettingsService } from '../../../core/settings/settings-service';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import type { EExperienceKind } from '../../../core/storage/experience-kind';
import { DefaultVirtualKeyboardComponent } from '../../../keyboard/screens/default-virtual-keyboard-component';
import { cardHeightRatio } from '../card/card-layout';
import { ExperienceItemComponent } from '../card/experience-item-component';
import { Notice } from '../notice';
import { cutIntoRows, findMaxColumns, storeColumns } from './columns';
import { ExperienceList } from './experience-list';
import { ListControlsComponent } from './list-controls-component';

/**
 * Taken off the width of a card and added to the height of a row, so the space is the same both
 * ways.
 */
const cardGap = 20;
const narrowWindowWidth = 600;
/** A cloud that is out of order may never answer, and what is downloaded plays without it. */
const firstListPatienceMilliseconds = 3000;
/** A list may still come later, a long one on a slow line. */
const listPatienceMilliseconds = 30_000;

/** The experiences of one kind, as cards under a toolbar. Only the rows in view are in the page. */
@Component({
  selector: 'korvel-experience-tab',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ExperienceItemComponent,
    ListControlsComponent,
    MatIcon,
    MatIconButton,
  ],
  templateUrl: './experience-tab-component.html',
  styleUrl: './experience-tab-component.css',
})
export class ExperienceTabComponent implements OnInit, AfterViewInit, OnDestroy {
  readonly kind = input.required<EExperienceKind>();
  /** Whether it is the tab on screen. */
  readonly isActive = input(false);
  /** As wished for; a narrow window shows fewer. */
  readonly nbExperienceColumns = model.required<number>();
  /** How many of its experiences are not downloaded, after each list. */
  readonly nbXPsChange = output<number>();

  private readonly manager = inject(ExperiencesManager);
  private readonly destroyRef = inject(DestroyRef);
  private readonly viewport = viewChild.required(CdkVirtualScrollViewport);
  /**
   * Also fires when a hidden tab gets its size on being shown, which is when the width is first
   * known.
   */
  private readonly sizeObserver = new ResizeObserver(() => this.refreshViewport());
  private readonly offlineNotice = Notice.ofError(ErrorCode.GetExperiencesListFailed_20302);
  private readonly cloudNotice = Notice.ofError(ErrorCode.GetExperiencesListFailedFromVexa_20303);
  private readonly windowWidth = signal(innerWidth);
  /** Zero until the tab is first shown. */
  private readonly listWidth = signal(0);
  /**
   * True until onList is first called. Showing the downloaded ones after the first timer does not
   * end it.
   */
  private isInitialization = true;
  private readonly patienceTimer = setTimeout(() => {
    this.showDownloaded().catch(logListFailure);
  }, firstListPatienceMilliseconds);

  private silenceTimer: ReturnType<typeof setTimeout> | undefined;

  /**
   * A choice by a person brings the list back to its top; a list that merely arrives leaves the
   * scroll position alone.
   */
  protected readonly list = new ExperienceList(() => this.viewport().scrollToOffset(0));
  protected readonly isLoadingExperiences = signal(false);
  /** The icon finishes the turn that it has begun. */
  protected readonly isIconTurning = signal(false);
  protected readonly hideFilterButtons = computed(() => this.windowWidth() <= narrowWindowWidth);
  protected readonly maxColumns = computed(() => findMaxColumns(this.windowWidth()));
  /**
   * The wish itself stays untouched, so a wish for five shows as three in a window of 900 and as
   * five again in one of 1500.
   */
  protected readonly columns = computed(() =>
    Math.min(this.nbExperienceColumns(), this.maxColumns()),
  );
  /**
   * A list 1000 wide in four columns gives 250 each, less the gap of 20: cards of 230. The lower
   * bound keeps the width from going negative before the list is measured.
   */
  protected readonly experienceWidth = computed(() =>
    Math.max(0, this.listWidth() / this.columns() - cardGap),
  );
  protected readonly experienceHeight = computed(() => cardHeightRatio * this.experienceWidth());
  /**
   * The virtual scroll works with one fixed height for all rows, so the card's height is rounded
   * before the gap is added.
   */
  protected readonly rowHeight = computed(() => Math.round(this.experienceHeight()) + cardGap);
  /**
   * No rows before the width is known, as their cards would have no size.
   */
  protected readonly rows = computed(() =>
    this.listWidth() > 0 ? cutIntoRows(this.list.experiences(), this.columns()) : [],
  );
  /**
   * The rows are new arrays after each change, so their position is what stays the same.
   */
  protected readonly trackByIndex = (index: number) => index;

  constructor() {
    // The next tab would put the same notice on top.
    effect(() => {
      if (!this.isActive()) {
        // Untracked, so that signals read while removing a notice don't run this effect again.
        untracked(() => this.removeNotices());
      }
    });
  }

  /**
   * The kind is an input and can't be read in the constructor. The subscription comes before the
   * request, whose answer arrives through it.
   */
  ngOnInit(): void {
    this.manager.subscribeToExperiencesChanged(this.kind(), this.onList);
    SystemInfoService.getInstance().addOnlineListener(this.onOnline);
    this.getExperiences();
  }

  ngAfterViewInit(): void {
    // The viewport's element exists from here on.
    this.sizeObserver.observe(this.viewport().elementRef.nativeElement);
  }

  ngOnDestroy(): void {
    // A timer that fires after the end would work on a component that is gone.
    clearTimeout(this.patienceTimer);
    clearTimeout(this.silenceTimer);
    this.removeNotices();
    SystemInfoService.getInstance().removeOnlineListener(this.onOnline);
    this.manager.unsubscribeFromExperiencesChanged(this.kind(), this.onList);
    this.sizeObserver.disconnect();
  }

  protected getExperiences(): void {
    // Offline with a list, even an empty one, the notice is enough. Without any list the manager
    // is asked all the same.
    if (!navigator.onLine && this.list.receivedCount !== undefined) {
      this.offlineNotice.show();
      return;
    }
    this.isLoadingExperiences.set(true);
    this.isIconTurning.set(true);
    // A second request restarts the wait, so the first one's timer can't end the loading of the
    // second.
    clearTimeout(this.silenceTimer);
    this.silenceTimer = setTimeout(() => {
      this.endLoading();
      this.reportCloudFailure();
    }, listPatienceMilliseconds);
    // Success is not handled here: the loading goes on until onList, the timer or a failure ends
    // it.
    this.manager.getExperienceList(this.kind()).catch((failure: unknown) => {
      this.endLoading();
      logListFailure(failure);
    });
  }

  protected updateNbExperienceColumns(columns: number): void {
    this.nbExperienceColumns.set(columns);
    // Stores the wish and not the number that fits the window at present.
    storeColumns(columns);
  }

  protected async showVirtualKeyboard(field: HTMLInputElement): Promise<void> {
    // The setting is read asynchronously, and the focus may have moved on by then.
    if ((await SettingsService.getKeyboardSettingValue()) && document.activeElement === field) {
      DefaultVirtualKeyboardComponent.displayVirtualKeyboard(field);
    }
  }

  protected hideVirtualKeyboard(): void {
    DefaultVirtualKeyboardComponent.hideVirtualKeyboard();
  }

  private refreshViewport(): void {
    const { clientWidth } = this.viewport().elementRef.nativeElement;
    // A hidden tab has no width; keeping its last measures spares it from losing its rows. The
    // scroll must then measure itself again, as it doesn't follow the element's size by itself.
    if (clientWidth > 0) {
      this.windowWidth.set(innerWidth);
      this.listWidth.set(clientWidth);
      this.viewport().checkViewportSize();
    }
  }

  private endLoading(): void {
    clearTimeout(this.silenceTimer);
    this.isLoadingExperiences.set(false);
  }

  private reportCloudFailure(): void {
    // A device that starts offline gets no notice about the cloud, and neither does a tab in the
    // background.
    if (this.isActive() && (navigator.onLine || !this.isInitialization)) {
      this.cloudNotice.show();
    }
  }

  private removeNotices(): void {
    this.offlineNotice.remove();
    this.cloudNotice.remove();
  }

  private async showDownloaded(): Promise<void> {
    const downloaded = await this.manager.listDownloaded(this.kind());
    // Checked after the wait, as the account's list may have come meanwhile and must not be
    // replaced.
    if (this.isInitialization) {
      // Until the account answers, each of them counts as being on the device alone.
      await this.takeIn(downloaded, downloaded);
    }
  }

  private readonly onOnline = () => {
    this.cloudNotice.remove();
    this.getExperiences();
  };

  /**
   * An arrow function in a field, so that the very same function can be unsubscribed later.
   */
  private readonly onList = (list: ExperienceInfo[], onlyLocal: ExperienceInfo[], ok: boolean) => {
    this.endLoading();
    if (ok) {
      this.offlineNotice.remove();
    } else {
      // Must come before isInitialization is cleared, which tells a first answer offline from a
      // later failure.
      this.reportCloudFailure();
    }
    this.isInitialization = false;
    clearTimeout(this.patienceTimer);
    // Without the cloud, the list that it gave before tells more than that of the device.
    if (ok || (this.list.receivedCount ?? 0) < onlyLocal.length) {
      // After a failure, five experiences received before stay when the device alone has two; with
      // none received, those two are shown.
      void this.takeIn(list, onlyLocal);
    }
  };

  private async takeIn(list: ExperienceInfo[], onlyLocal: ExperienceInfo[]): Promise<void> {
    await this.list.takeIn(list, onlyLocal);
    const count = await this.list.getNbXPNotDownloaded();
    // An output throws when it emits after its component is destroyed, which may happen during the
    // two waits.
    if (!this.destroyRef.destroyed) {
      this.nbXPsChange.emit(count);
    }
  }
}

function logListFailure(failure: unknown): void {
  LoggerService.error('player', 'Fail to list the experiences.', failure);
}
