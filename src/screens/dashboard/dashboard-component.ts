/*
 * Holds the tabs of experiences and what surrounds them: the account, the offline notice, the
 * player's update, the on-screen keyboard and the log panel. The constructor registers the
 * component as keyboard host, follows the connection and starts reading the account. Settings and
 * About open as dialogs over it, and when the last one closes the setting for the log panel is
 * read again, so a change there shows at once. What outlives a component by itself, such as
 * dialogs, the toast and the host registration, is taken back on destruction.
 */
import { Dialog } from '@angular/cdk/dialog';
import { NgComponentOutlet } from '@angular/common';
import {
  Component,
  computed,
  effect,
  inject,
  type OnDestroy,
  signal,
  type Type,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTab, MatTabGroup, MatTabLabel } from '@angular/material/tabs';
import { LoginSessionService } from '../../app/account/login-session-service';
import { ApplicationCloser } from '../../app/application-closer';
import { PhoneShell } from '../../app/platforms/phone/phone-shell';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import { deploymentSettings } from '../../core/environment/deployment-settings';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import {
  DefaultVirtualKeyboardComponent,
  type VirtualKeyboardHost,
} from '../../keyboard/screens/default-virtual-keyboard-component';
import { AboutPanelComponent } from '../about/about-panel-component';
import { SettingsDialogComponent } from '../settings/settings-dialog-component';
import { trackOnline } from '../shared/online-state';
import { ScreenPanelComponent } from '../shared/screen-panel-component';
import { ThumbnailReader } from './card/thumbnail-reader';
import { confirmLogout } from './confirm-logout';
import { Notice } from './notice';
import { findStartColumns } from './tab/columns';
import { ExperienceTabComponent } from './tab/experience-tab-component';
import { PlayerUpdate } from './update/player-update';
import { UpdatePopUpComponent } from './update/update-pop-up-component';

/**
 * The order is that of the tabs on screen. The examples are appended after these, so the indexes 0
 * and 1 stay valid whether that tab is there or not.
 */
const accountTabs = [
  { kind: EExperienceKind.MINE, label: 'My Experiences' },
  { kind: EExperienceKind.SHAREDWITHME, label: 'Shared' },
];
const examplesTab = { kind: EExperienceKind.MARKET, label: 'Examples' };

/** The home of a signed-in player. */
@Component({
  selector: 'korvel-dashboard',
  imports: [
    DefaultVirtualKeyboardComponent,
    ExperienceTabComponent,
    MatButton,
    MatIcon,
    MatTab,
    MatTabGroup,
    MatTabLabel,
    NgComponentOutlet,
    ScreenPanelComponent,
    UpdatePopUpComponent,
  ],
  providers: [ThumbnailReader],
  templateUrl: './dashboard-component.html',
  styleUrl: './dashboard-component.css',
})
export class DashboardComponent implements OnDestroy, VirtualKeyboardHost {
  private readonly dialog = inject(Dialog);
  private readonly session = inject(LoginSessionService);
  /** At first for everybody: after an upgrade no list comes before all three have been asked for. */
  private readonly isMarketPlaceDisplayed = signal(true);

  protected readonly offlineNotice = Notice.ofBeingOffline();
  protected readonly version = SystemInfoService.getInstance().getApplicationVersion();
  protected readonly email = signal<string | undefined>(undefined);
  protected readonly tabs = computed(() =>
    this.isMarketPlaceDisplayed() ? [...accountTabs, examplesTab] : accountTabs,
  );
  protected readonly selectedTab = signal(0);
  protected readonly nbExperienceColumns = signal(findStartColumns());
  /**
   * Partial, because a kind has no count until its tab has reported one.
   */
  protected readonly nbXPsToDownload = signal<Partial<Record<EExperienceKind, number>>>({});
  protected readonly displayVirtualKeyboard = signal(false);
  protected readonly logPanel = signal<Type<unknown> | null>(null);
  protected readonly update = new PlayerUpdate();
  protected readonly isCovered = computed(
    () => this.update.isLoadingUpdate() || this.update.isDownloadingUpdate(),
  );

  constructor() {
    if (EnvironmentService.traits.hasStatusBar) {
      PhoneShell.statusBar?.show();
    }
    DefaultVirtualKeyboardComponent.initHost(this);
    const isOnline = trackOnline();
    effect(() => {
      // The only signal this effect should follow. Showing or closing the notice reads the toast's
      // signal and showing also writes it, so without untracked the effect would depend on the
      // notice it changes and run again.
      const hasNetwork = isOnline();
      untracked(() => (hasNetwork ? this.offlineNotice.close() : this.offlineNotice.show()));
    });
    void this.showAccount();
    // Also tells at once when no dialog is open.
    this.dialog.afterAllClosed.pipe(takeUntilDestroyed()).subscribe(() => {
      this.readShowLogs().catch(logAs('Fail to show the log panel.'));
    });
  }

  /**
   * The notice is removed and not closed, since closing only starts the slide-out and would leave
   * the toast to a dashboard that has gone. Releasing the host matches the registration in the
   * constructor.
   */
  ngOnDestroy(): void {
    this.dialog.closeAll();
    this.update.dispose();
    this.offlineNotice.remove();
    DefaultVirtualKeyboardComponent.releaseHost(this);
  }

  changeVirtualKeyboardVisibility(visible: boolean): void {
    // A request to show the keyboard counts only where one is needed, while a request to hide it
    // is followed in either case.
    this.displayVirtualKeyboard.set(visible && DefaultVirtualKeyboardComponent.needToBeDisplayed());
  }

  protected nbXPsChanged(count: number, kind: EExperienceKind): void {
    // Makes a new object, because a signal compares by identity and would not notice a count
    // changed in place. The counts of the other kinds are kept.
    this.nbXPsToDownload.update((counts) => ({ ...counts, [kind]: count }));
  }

  protected openSettings(): void {
    this.openPanel(SettingsDialogComponent, 'settings-panel', 'Player Settings');
  }

  protected openAboutPlayer(): void {
    this.openPanel(AboutPanelComponent, 'about-panel', 'About Player');
  }

  protected logout(): void {
    // The session ends only after the confirmation. Nobody awaits the callback, so its failure is
    // caught and logged here.
    confirmLogout(() => void this.session.logout().catch(logAs('Fail to log out.')));
  }

  protected close(): void {
    ApplicationCloser.close().catch(logAs('Fail to close the player.'));
  }

  private openPanel(component: Type<unknown>, panelClass: string, ariaLabel: string): void {
    // With disableClose neither Escape nor a click on the backdrop closes the panel, so each
    // component opened here needs a way to close itself.
    this.dialog.open(component, { panelClass, ariaLabel, disableClose: true });
  }

  private async showAccount(): Promise<void> {
    // A failed read is logged and goes on as undefined, just like an answer without an account, so
    // the address is set to an empty text instead of staying undefined.
    const account = await VexaCommunicationService.getAccountInfo().catch(
      logAs('Fail to read the account.'),
    );
    const email = account?.userMail ?? '';
    this.email.set(email);
    this.isMarketPlaceDisplayed.set(
      deploymentSettings.staffAccountEndings.some((ending) => email.endsWith(ending)),
    );
  }

  private async readShowLogs(): Promise<void> {
    // Compared with true, so a setting that is missing or of another type keeps the panel hidden.
    const showLogs = (await SettingsService.getSettingValue(ESettingName.ShowLogs)) === true;
    this.logPanel.set(
      showLogs ? (await import('../../views/log-panel/logger-component')).LoggerComponent : null,
    );
  }
}

/**
 * Makes a handler for catch that logs and returns undefined, so the awaited result becomes the
 * value or undefined and the caller can go on.
 */
function logAs(text: string): (failure: unknown) => undefined {
  return (failure) => {
    LoggerService.error('player', text, failure);
  };
}
