import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import {
  type AccountChange,
  VexaCommunicationService,
} from '../../cloud/vexa-communication-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { LoggerService } from '../../core/logging/logger-service';

/** `EnvironmentService` reads its `env`. Absent on a device in production that may not switch. */
interface StoredSwitch {
  env: PlayerEnvironment;
  switchEnabled: boolean;
  switchEnabledBy: string | null;
}

const storageKey = 'env';

/** Who may point this device at another cloud environment, and how it gets there. */
@Injectable({ providedIn: 'root' })
export class EnvironmentSwitchService {
  private readonly router = inject(Router);
  private readonly account = signal<AccountChange['account']>(undefined);
  private readonly switchEnabled = signal(false);
  private readonly isDisplayed = signal(false);
  private switchEnabledBy: string | null = null;

  /** Whether the signed-in account has the right. */
  readonly isUserAllowToSwitch = computed(() => this.account()?.canSwitchEnvironment === true);
  /** Whether such an account has allowed it to everybody on this device. */
  readonly isSwitchEnabled = this.switchEnabled.asReadonly();
  readonly canDisplaySwitch = this.isDisplayed.asReadonly();

  constructor() {
    this.loadInfo();
    const onAccountChange = ({ ok, account }: AccountChange) => {
      this.account.set(ok ? account : undefined);
      this.updateDisplaySwitch();
    };
    VexaCommunicationService.subscribeToAccountChanges(onAccountChange);
    const navigations = this.router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) {
        this.updateDisplaySwitch();
      }
    });
    inject(DestroyRef).onDestroy(() => {
      VexaCommunicationService.unsubscribeFromAccountChanges(onAccountChange);
      navigations.unsubscribe();
    });
    this.updateDisplaySwitch();
  }

  toggleEnvironmentSwitching(isEnabled: boolean): void {
    if (isEnabled && !this.isUserAllowToSwitch()) {
      return;
    }
    this.switchEnabled.set(isEnabled);
    this.switchEnabledBy = isEnabled ? (this.account()?.userMail ?? null) : null;
    const state = isEnabled ? `enabled by ${this.switchEnabledBy}` : 'disabled';
    LoggerService.info('player', `Environment switching has been ${state}`);
    this.storeInfo(EnvironmentService.environment);
  }

  /** Restarts the page, since each environment has its own session and databases. */
  switchTo(environment: PlayerEnvironment): void {
    this.storeInfo(environment);
    if (EnvironmentService.traits.hasPageForEachRoute) {
      location.reload();
    } else {
      location.assign(new URL('index.html', location.href));
    }
  }

  private updateDisplaySwitch(): void {
    this.isDisplayed.set(
      /^\/(login|dashboard)/.test(this.router.url) &&
        (this.isSwitchEnabled() ||
          this.isUserAllowToSwitch() ||
          EnvironmentService.environment !== PlayerEnvironment.Production),
    );
  }

  private storeInfo(env: PlayerEnvironment): void {
    const switchEnabled = this.isSwitchEnabled();
    if (env === PlayerEnvironment.Production && !switchEnabled) {
      localStorage.removeItem(storageKey);
    } else {
      const record: StoredSwitch = { env, switchEnabled, switchEnabledBy: this.switchEnabledBy };
      localStorage.setItem(storageKey, JSON.stringify(record));
    }
  }

  private loadInfo(): void {
    const record = readRecord();
    this.switchEnabled.set(record?.switchEnabled === true);
    this.switchEnabledBy = record?.switchEnabledBy ?? null;
    const switching = this.isSwitchEnabled()
      ? ` and switching has been enabled on device by ${this.switchEnabledBy}`
      : '';
    LoggerService.info(
      'player',
      `Current targeted server environment is '${EnvironmentService.environment}'${switching}`,
    );
  }
}

function readRecord(): Partial<StoredSwitch> | null {
  try {
    return JSON.parse(localStorage.getItem(storageKey) ?? 'null') as Partial<StoredSwitch> | null;
  } catch {
    // An entry that can't be read must not keep the player from starting.
    return null;
  }
}
