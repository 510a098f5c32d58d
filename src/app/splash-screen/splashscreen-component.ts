import { Component, inject, type OnDestroy, signal } from '@angular/core';
import { Router } from '@angular/router';
import { EnvironmentService } from '../../core/environment/environment-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { SettingsService } from '../../core/settings/settings-service';
import { LEGAL_NOTICE_TEXT } from '../legal-notice';

const showingTime = 3000;
const longPressTime = 1000;

/**
 * Covers the first seconds, while the screen below it opens. A long press on the right of its band is the
 * way to the dashboard of a player that launches an experience by itself.
 */
@Component({
  selector: 'korvel-splashscreen',
  templateUrl: './splashscreen-component.html',
  styleUrl: './splashscreen-component.css',
})
export class SplashscreenComponent implements OnDestroy {
  protected readonly isShown = signal(
    EnvironmentService.getUrlParams().splashscreen && !EnvironmentService.isScrivelPlayMode,
  );
  protected readonly version = SystemInfoService.getInstance().getApplicationVersion();
  protected readonly legalNotice = LEGAL_NOTICE_TEXT;

  private readonly router = inject(Router);
  private readonly showingTimer = this.isShown()
    ? setTimeout(() => this.hide(), showingTime)
    : undefined;
  private pressTimer: ReturnType<typeof setTimeout> | undefined;

  ngOnDestroy(): void {
    this.hide();
  }

  protected onBypassPressed(): void {
    this.endPress();
    this.pressTimer = setTimeout(() => {
      SettingsService.bypassLaunchPreference = true;
      void this.router.navigateByUrl('/dashboard');
    }, longPressTime);
  }

  protected endPress(): void {
    clearTimeout(this.pressTimer);
  }

  private hide(): void {
    clearTimeout(this.showingTimer);
    this.endPress();
    this.isShown.set(false);
  }
}
