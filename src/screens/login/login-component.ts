import {
  afterNextRender,
  Component,
  type ElementRef,
  inject,
  Injector,
  type OnDestroy,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { LoginSessionService } from '../../app/account/login-session-service';
import { LEGAL_NOTICE_TEXT } from '../../app/legal-notice';
import { deploymentSettings } from '../../core/environment/deployment-settings';
import { EnvironmentService } from '../../core/environment/environment-service';
import {
  DefaultVirtualKeyboardComponent,
  type VirtualKeyboardHost,
} from '../../keyboard/screens/default-virtual-keyboard-component';
import { trackOnline } from '../shared/online-state';
import { ScreenPanelComponent } from '../shared/screen-panel-component';

type Field = ElementRef<HTMLInputElement>;

/** Asks for the e-mail address, then for the password. What follows is the login session's work. */
@Component({
  selector: 'korvel-login',
  imports: [DefaultVirtualKeyboardComponent, MatButton, ScreenPanelComponent],
  templateUrl: './login-component.html',
  styleUrl: './login-component.css',
})
export class LoginComponent implements VirtualKeyboardHost, OnDestroy {
  protected readonly displayPasswordField = signal(false);
  protected readonly loginButtonActive = signal(false);
  protected readonly virtualKeyboardIsDisplayed = signal(false);
  protected readonly isOnline = trackOnline();
  protected readonly traits = EnvironmentService.traits;
  protected readonly passwordResetPage = deploymentSettings.passwordResetPage;
  protected readonly legalNotice = LEGAL_NOTICE_TEXT;

  private readonly session = inject(LoginSessionService);
  private readonly injector = inject(Injector);
  private readonly loginInput = viewChild<Field>('loginInput');
  private readonly passwordInput = viewChild<Field>('passwordInput');

  constructor() {
    DefaultVirtualKeyboardComponent.initHost(this);
  }

  ngOnDestroy(): void {
    DefaultVirtualKeyboardComponent.releaseHost(this);
  }

  nextLogInStep(): void {
    if (this.hasAddress()) {
      this.showStep(true);
    }
  }

  async logIn(): Promise<void> {
    await this.session.loginWithUsernamePwd(
      this.loginInput()?.nativeElement.value ?? '',
      this.passwordInput()?.nativeElement.value ?? '',
    );
  }

  protected previousLogInStep(): void {
    this.showStep(false);
  }

  protected onEnterInAddress(): void {
    if (this.traits.hasOneStepLogin && !this.hasAddress()) {
      void this.logIn();
    } else {
      this.nextLogInStep();
    }
  }

  /** A key that is held down has only just led here from the address, and the password is still empty. */
  protected onEnterInPassword(event: Event): void {
    if (!(event as KeyboardEvent).repeat) {
      void this.logIn();
    }
  }

  protected closeWindow(): void {
    window.close();
  }

  protected hasAddress(): boolean {
    return this.loginInput()?.nativeElement.value.includes('@') ?? false;
  }

  protected showVirtualKeyboard(field: HTMLInputElement): void {
    this.virtualKeyboardIsDisplayed.set(true);
    DefaultVirtualKeyboardComponent.displayVirtualKeyboard(field);
  }

  protected hideVirtualKeyboard(): void {
    this.virtualKeyboardIsDisplayed.set(false);
  }

  /** What had the focus is hidden with its step, and a field takes it only once it is shown. */
  private showStep(isPasswordStep: boolean): void {
    this.displayPasswordField.set(isPasswordStep);
    const field = isPasswordStep ? this.passwordInput : this.loginInput;
    afterNextRender(() => field()?.nativeElement.focus(), { injector: this.injector });
  }
}
