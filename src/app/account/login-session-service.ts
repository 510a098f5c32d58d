import { DestroyRef, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { PlayerAgentClient } from '../../cloud/player-agent-client';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import type { FailedLogin, LoginResult } from '../../core/cloud/cloud-records';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DialogService } from '../../core/errors/dialog-service';
import { I18nService } from '../../core/errors/i18n-service';
import { LoggerService } from '../../core/logging/logger-service';
import { DesktopShell } from '../../core/platform/desktop-shell';
import { SettingsService } from '../../core/settings/settings-service';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { QuillonManager } from '../replay/quillon-manager';

/** Where the dashboard keeps its number of columns. */
export const EXPERIENCE_COLUMNS_STORAGE_KEY = 'nbExperienceColumns';

const loginRoute = '/login';

/** Whether the player is signed in, and where it goes once it is. */
@Injectable({ providedIn: 'root' })
export class LoginSessionService {
  isLoggedIn = false;
  /** The address that was blocked because nobody was signed in. The next sign-in opens it. */
  redirectUrl: string | undefined;
  /** Whether the dialog that explains a refused sign-in is open. */
  isPopupAlreadyDisplayed = false;

  private readonly router = inject(Router);

  constructor() {
    const restore = () => this.restoreSession();
    QuillonManager.subscribeToLoginRequests(restore);
    inject(DestroyRef).onDestroy(() => QuillonManager.unsubscribeFromLoginRequests(restore));
    void this.initialize();
  }

  /**
   * Whether a session is stored on the device. It doesn't wait for the network, and never fails: where the
   * session can't be read, the experiences on the device tell, since a sign-out takes them away.
   */
  async restoreSession(): Promise<boolean> {
    try {
      return (await VexaCommunicationService.restoreSession()).ok;
    } catch (failure) {
      LoggerService.error('player', 'Fail to restore the session.', failure);
      return ExperienceDownloaderService.hasExperiences();
    }
  }

  /** A dialog that explains a refusal may still be open when it completes. */
  async loginWithUsernamePwd(userName: string, pwd: string): Promise<void> {
    const result = await VexaCommunicationService.loginWithUsernamePwd(userName, pwd);
    if (!result?.ok) {
      this.handleLoginResponse(result);
    } else if (!this.isLoggedIn) {
      this.handleLoginResponse(result);
      void SettingsService.askServerSettings();
    }
  }

  handleLoginResponse(result: LoginResult | undefined): boolean {
    if (result?.ok) {
      this.isLoggedIn = true;
      if (this.isOnLoginRoute()) {
        this.redirect();
      }
      return true;
    }
    if (result?.code !== undefined && !this.isPopupAlreadyDisplayed) {
      this.isLoggedIn = false;
      this.showRefusal(result.code, result);
    }
    return false;
  }

  redirect(): void {
    const address = this.redirectUrl ?? '/dashboard';
    this.redirectUrl = undefined;
    void this.router.navigateByUrl(address);
  }

  /** Also takes everything that belongs to the account off the device. */
  async logout(): Promise<void> {
    VexaCommunicationService.logout().catch(logAs('Fail to log out.'));
    SettingsService.forgetServerSettings();
    this.isLoggedIn = false;
    CrashReportService.clearUserAndLicenseInformations();

    const logDeletion = logAs('Fail to delete the data of the account.');
    await ExperienceDownloaderService.discardDownloads().catch(logDeletion);
    await ExperienceDownloaderService.deleteAllExperiences().catch(logDeletion);
    await ExperienceDownloaderService.deleteHCMSCache().catch(logDeletion);
    localStorage.removeItem(EXPERIENCE_COLUMNS_STORAGE_KEY);
    if (EnvironmentService.isKiosk) {
      EnvironmentService.storeKioskInfo(false);
    }
    await this.router.navigateByUrl(loginRoute);
  }

  /** A player whose session is stored leaves the login screen by itself. */
  private async initialize(): Promise<void> {
    if (this.isOnLoginRoute() && (await this.restoreSession())) {
      this.handleLoginResponse({ ok: true });
    }
  }

  private showRefusal(code: number, { errorTitle, errorMessage }: FailedLogin): void {
    const { shortMessage } = I18nService.getErrorMessages(code);
    PlayerAgentClient.sendError(code, shortMessage).catch(logAs('Fail to report the refusal.'));

    this.isPopupAlreadyDisplayed = true;
    const onClose = () => {
      this.isPopupAlreadyDisplayed = false;
      if (!this.isLoggedIn) {
        this.returnToLogin();
      }
    };
    if (errorTitle && errorMessage) {
      DialogService.showDialog({ title: errorTitle, message: errorMessage, onClose });
    } else {
      DialogService.showError(code, undefined, undefined, false, onClose);
    }
  }

  private returnToLogin(): void {
    SettingsService.forgetServerSettings();
    if (EnvironmentService.isKiosk) {
      EnvironmentService.storeKioskInfo(false);
      DesktopShell.channel?.send('update-auto-launch', true, true);
    }
    void this.router.navigateByUrl(loginRoute);
  }

  private isOnLoginRoute(): boolean {
    return this.router.url.split(/[?#]/)[0] === loginRoute;
  }
}

function logAs(text: string): (failure: unknown) => void {
  return (failure) => LoggerService.error('player', text, failure);
}
