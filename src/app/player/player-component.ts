/*
 * Turns each change of the route's query into a load that replaces the one before. The load clears
 * the screen, obtains a configuration and hands it to the experience view, which answers with the
 * running experience or a failure; either is reported for the newest load. Leaving is split:
 * exitExperience decides where to go, and ngOnDestroy takes the engines and the root component
 * away. Both, like a new load, go through clearScreen, so the order of the cleaning is kept in one
 * place.
 */
import { NgComponentOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ErrorHandler,
  inject,
  type OnDestroy,
  type OnInit,
  type Type,
} from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { Subscription } from 'rxjs';
import { PlayerAgentClient } from '../../cloud/player-agent-client';
import '../../core/binding/converters/index';
import type { ExperienceConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DialogService } from '../../core/errors/dialog-service';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { ExperienceService } from '../../core/experience/experience-service';
import { PlayerScreen } from '../../core/experience/player-screen';
import { LoggerService } from '../../core/logging/logger-service';
import { DataEngine } from '../../core/pipeline/data-engine';
import { GarbageCollectorEngine } from '../../core/pipeline/garbage-collector-engine';
import { Pipeline } from '../../core/pipeline/pipeline';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { DeviceService } from '../../core/platform/device-service';
import { EExitPreference, ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import '../../elements/component-resolver-service';
import type { Experience } from '../../runtime/experience/experience';
import { TriggerActionEngine } from '../../runtime/triggers/trigger-action-engine';
import { ExperienceComponent } from '../../views/experience/experience-component';
import { ApplicationCloser } from '../application-closer';
import { LoadingBoxComponent } from '../loading-box-component';
import { PhoneShell } from '../platforms/phone/phone-shell';
import { QuillonManager } from '../replay/quillon-manager';
import { closePlayModeWindow, findExitPreference } from './exit-rules';
import { ExperienceLoad } from './experience-load';
import { reportFailure, reportPlaying } from './load-reports';
import { checkPlayability } from './playability';

/** The data engine stands twice, so that what actions change is drawn in the same frame. */
const engines = [DataEngine, TriggerActionEngine, DataEngine, GarbageCollectorEngine, RenderEngine];

/**
 * Plays the experience that the page's address names. Nothing on this screen refreshes by itself: the
 * screen and the render engine say when.
 */
@Component({
  selector: 'korvel-player',
  imports: [ExperienceComponent, LoadingBoxComponent, NgComponentOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (experienceConfiguration) {
      <korvel-experience
        [configuration]="experienceConfiguration"
        (experienceLoaded)="onExperienceLoaded($event)"
        (error)="onExperienceLoadingError($event)"
      />
    }
    @if (!isExperienceLoaded) {
      <korvel-loading-box text="Loading experience" />
    }
    <ng-container [ngComponentOutlet]="logPanel" />
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      /* Unlike a hidden overflow, this can't be scrolled by focusing what lies outside. */
      overflow: hidden;
      overflow: clip;
      background: #000;
      /* For texts that name no font, and for the notices in place of an asset. */
      font-family: sans-serif;
      /* Fingers are the experience's: the browser neither zooms the page nor goes back for them. */
      touch-action: none;
    }
  `,
})
export class PlayerComponent implements OnInit, OnDestroy {
  readonly changeDetector = inject(ChangeDetectorRef);

  /**
   * Once set, the next detectChanges creates the experience's view; once cleared, the next one
   * destroys it.
   */
  protected experienceConfiguration?: ExperienceConfiguration;
  protected isExperienceLoaded = false;
  protected logPanel: Type<unknown> | null = null;

  private readonly errorHandler = inject(ErrorHandler);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private querySubscription?: Subscription;
  private experience?: Experience;
  /** The newest load, and what gives it up. */
  private load!: ExperienceLoad;
  private loadController?: AbortController;
  /** Withdraws the dialog about a failed load. */
  private dialogController?: AbortController;
  /**
   * Leaving doesn't abort the load, since an aborted load ends in silence and a waiting job would
   * never hear of it. This flag tells the load instead.
   */
  private isLeft = false;

  /**
   * A single function for the component's whole life, so that unsubscribing names the one that was
   * subscribed. It drops what callers pass, so an event's argument can't be taken for force.
   */
  private readonly exitCallback = (): void => this.requestExit();

  ngOnInit(): void {
    const { hasBackButton, hasStatusBar } = EnvironmentService.traits;
    if (hasBackButton) {
      PhoneShell.application?.addListener('backButton', this.exitCallback);
    }
    if (hasStatusBar) {
      PhoneShell.statusBar?.hide();
    }
    // From here on a change of a field shows only after an explicit detectChanges.
    this.changeDetector.detach();
    RenderEngine.rootComponent = this;
    RenderEngine.errorHandler = this.errorHandler;
    PlayerScreen.isOpen = true;
    // The engines are registered in the order of the list, and before the subscription below,
    // which can start a load at once.
    engines.forEach((engine) => Pipeline.registerEngine(engine));
    this.querySubscription = this.route.queryParams.subscribe(() => void this.loadExperience());
    this.showLogsWhenAsked().catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to show the log panel.', failure);
    });
  }

  ngOnDestroy(): void {
    // Comes first, so that a load which resumes later finds the screen left and shows nothing.
    this.isLeft = true;
    this.querySubscription?.unsubscribe();
    if (EnvironmentService.traits.hasBackButton) {
      PhoneShell.application?.removeAllListeners();
    }
    // True when the view has its configuration but has given neither experience nor failure.
    // Before that point loadExperience reports by itself, and after a failure the dialog's
    // controller shows that a report was made. It must be worked out before shutDown, which clears
    // these fields.
    const isViewLoading =
      this.experienceConfiguration && !this.isExperienceLoaded && !this.dialogController;
    if (isViewLoading) {
      this.reportLeftLoad();
    }
    this.shutDown();
    RenderEngine.rootComponent = undefined;
    RenderEngine.errorHandler = undefined;
    PlayerScreen.isOpen = false;
  }

  /** A kiosk is left only by force, which always leads to the dashboard. */
  async exitExperience(force = false): Promise<void> {
    if (EnvironmentService.isKiosk && !force) {
      return;
    }
    await DeviceService.getInstance().allowSleep();
    if (EnvironmentService.isScrivelPlayMode) {
      // The experience ends before the window is asked to close, so it doesn't play on while that
      // waits. ngOnDestroy may run this a second time.
      this.shutDown();
      await closePlayModeWindow();
      return;
    }
    PlayerAgentClient.sendFullStatus();
    // Force skips the lookup and stands for the dashboard. If the lookup gives nothing, the screen
    // stays as it is.
    const preference = force ? EExitPreference.Panel : await findExitPreference();
    if (preference === EExitPreference.Close) {
      // Where the application can't be closed, the dashboard is the way out.
      await ApplicationCloser.close().catch(() => this.openDashboard());
    } else if (preference) {
      await this.openDashboard();
    }
  }

  protected onExperienceLoaded(experience: Experience): void {
    this.experience = experience;
    experience.subscribeToExitRequested(this.exitCallback);
    reportPlaying(experience, this.load);
    // Not awaited, so the loading box goes without waiting for the search.
    void this.load.noteMissingFiles();
    this.isExperienceLoaded = true;
    this.changeDetector.detectChanges();
  }

  protected onExperienceLoadingError(failure: unknown): void {
    // Reported before the check for a left screen: a job learns of the failure even when there is
    // nobody to show a dialog to.
    const texts = reportFailure(failure, this.load);
    void this.load.noteMissingFiles();
    if (this.isLeft) {
      return;
    }
    // Somebody who presses "OK" may get out of a kiosk, which would otherwise be stuck on the
    // failed load. For a job the kiosk holds.
    const force = !this.load.isJob;
    // Also serves ngOnDestroy as the sign that this load has already been reported.
    this.dialogController = new AbortController();
    DialogService.showDialog({
      ...texts,
      actions: [{ name: 'OK', displayName: 'OK', callback: () => this.requestExit(force) }],
      signal: this.dialogController.signal,
    });
    QuillonManager.failAwaitedScenario(texts.title);
  }

  private async showLogsWhenAsked(): Promise<void> {
    if ((await SettingsService.getSettingValue(ESettingName.ShowLogs)) === true) {
      // Imported here, so the panel's code is fetched only when the setting is on.
      this.logPanel = (await import('../../views/log-panel/logger-component')).LoggerComponent;
      this.changeDetector.detectChanges();
    }
  }

  private async loadExperience(): Promise<void> {
    // The earlier load may be waiting anywhere below; once aborted, it returns or drops its
    // failure without touching the screen.
    this.loadController?.abort();
    this.loadController = new AbortController();
    const load = new ExperienceLoad(this.loadController.signal);
    // The field may point to a newer load after any wait, so the checks below ask the local one.
    this.load = load;
    this.isExperienceLoaded = false;
    // Runs before the first wait, so the old experience ends in the same call that brings the new
    // query.
    this.clearScreen();
    try {
      await DeviceService.getInstance().keepAwake();
      const obtained = await load.obtain();
      // Being overtaken is checked before being left: an overtaken load must not report in the
      // name of the newer one.
      if (!obtained || load.signal.aborted) {
        return;
      }
      if (this.isLeft) {
        this.reportLeftLoad();
        return;
      }
      // Throws before the shared address is set or a view exists, and the catch below turns that
      // into the dialog.
      checkPlayability(obtained.configuration);
      // Shared by the whole program, so it is written only once this load is known to be the
      // newest, and before the view is created.
      ExperienceService.getInstance().experienceUrl = obtained.experienceUrl;
      this.experienceConfiguration = obtained.configuration;
      this.changeDetector.detectChanges();
    } catch (failure) {
      if (!load.signal.aborted) {
        this.onExperienceLoadingError(failure);
      }
    }
  }

  /** Nothing is wrong with the experience, but the job that waits for it to play must end. */
  private reportLeftLoad(): void {
    if (this.load.isJob) {
      reportFailure(new PlayerError(ErrorCode.ExperienceLoadingFailed_20404), this.load);
    }
  }

  /**
   * The view goes first: it queues its tree, finished or not, and the cleaning disposes of that at once.
   * A later disposal would take the resources and the identity of the next experience with it.
   */
  private clearScreen(): void {
    // Clearing the controller as well keeps the next load from being taken for one that has
    // already failed.
    this.dialogController?.abort();
    this.dialogController = undefined;
    // Done while the experience is still known; once the field is cleared, nothing could take the
    // callback back.
    this.experience?.unsubscribeFromExitRequested(this.exitCallback);
    this.experience = undefined;
    this.experienceConfiguration = undefined;
    this.changeDetector.detectChanges();
    Pipeline.clean();
  }

  private shutDown(): void {
    // The cleaning comes while the engines are still registered.
    this.clearScreen();
    Pipeline.unregisterAllEngines();
  }

  /**
   * For callers that can't wait for a promise, such as listeners and the dialog's button; a failed
   * exit ends in the log.
   */
  private requestExit(force = false): void {
    this.exitExperience(force).catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to exit experience.', failure);
    });
  }

  private async openDashboard(): Promise<void> {
    await this.router.navigateByUrl('/dashboard');
  }
}
