import { NgComponentOutlet } from '@angular/common';
import { Component, effect, inject, signal, type Type } from '@angular/core';
import { AnalyticsService } from '../core/diagnostics/analytics-service';
import { Router, RouterOutlet } from '@angular/router';
import { LoggerService } from '../core/logging/logger-service';
import { ExperiencesManager } from './account/experiences-manager';
import { startAgent } from './agent/start-agent';
import { installDialogHandler } from './dialogs/install-dialog-handler';
import { EnvironmentSwitchService } from './environment-switch/environment-switch-service';
import { LoadingBoxComponent } from './loading-box-component';
import { QuillonManager } from './replay/quillon-manager';
import { waitForServerSettings } from './server-settings';
import { SplashscreenComponent } from './splash-screen/splashscreen-component';
import { ToastHost } from './toasts/toast-host';

/** The root of all views. It lives as long as the page. */
@Component({
  selector: 'korvel-root',
  imports: [LoadingBoxComponent, NgComponentOutlet, RouterOutlet, SplashscreenComponent, ToastHost],
  template: `
    <korvel-splashscreen />
    <router-outlet />
    @if (canDisplaySwitch()) {
      <ng-container [ngComponentOutlet]="environmentPanel()" />
    }
    @if (isLoading()) {
      <korvel-loading-box text="Loading Korvel Player" />
    }
    <ng-template toast-host />
  `,
  styles: `
    korvel-loading-box {
      pointer-events: none;
    }
  `,
})
export class AppComponent {
  protected readonly isLoading = signal(true);
  protected readonly canDisplaySwitch = inject(EnvironmentSwitchService).canDisplaySwitch;
  protected readonly environmentPanel = signal<Type<unknown> | null>(null);

  constructor() {
    void this.initialize();
    effect(() => {
      if (this.canDisplaySwitch()) {
        this.loadEnvironmentPanel().catch((failure: unknown) => {
          LoggerService.error('player', 'Fail to show the environment switch.', failure);
        });
      }
    });
  }

  /** What the first guard relies on stands before the first wait. */
  private async initialize(): Promise<void> {
    void startAgent(inject(ExperiencesManager));
    AnalyticsService.init().catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to resume the upload of usage records.', failure);
    });
    void QuillonManager.initialize(inject(Router));
    installDialogHandler();
    await waitForServerSettings();
    this.isLoading.set(false);
  }

  private async loadEnvironmentPanel(): Promise<void> {
    const panel = await import('./environment-switch/environment-switch-component');
    this.environmentPanel.set(panel.EnvironmentSwitchComponent);
  }
}
