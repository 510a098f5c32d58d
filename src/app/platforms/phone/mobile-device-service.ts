import { KeepAwake } from '@capacitor-community/keep-awake';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { LoggerService } from '../../../core/logging/logger-service';
import { CommonDeviceService } from '../../../core/platform/device-service';

/**
 * Keeps the screen on, on phones and in the desktop shell. It never fails, and nobody waits for the plug-in,
 * which may never answer.
 */
export class MobileDeviceService extends CommonDeviceService {
  private isKeptAwake = false;
  private lastChange = Promise.resolve();

  override async keepAwake(): Promise<void> {
    this.change(true);
  }

  /** A kiosk stays awake. */
  override async allowSleep(): Promise<void> {
    if (!EnvironmentService.isKiosk) {
      this.change(false);
    }
  }

  /** In turn: where one experience follows another, the last call must hold. */
  private change(keepsAwake: boolean): void {
    this.lastChange = this.lastChange.then(async () => {
      if (keepsAwake === this.isKeptAwake || EnvironmentService.applicationKind !== 'player') {
        return;
      }
      const verb = keepsAwake ? 'Activate' : 'Disable';
      try {
        if ((await KeepAwake.isSupported()).isSupported) {
          await (keepsAwake ? KeepAwake.keepAwake() : KeepAwake.allowSleep());
          this.isKeptAwake = keepsAwake;
          LoggerService.info('player', `${verb} keep awake mode.`);
        }
      } catch (failure) {
        LoggerService.error('player', `Fail to ${verb.toLowerCase()} keep awake mode.`, failure);
      }
    });
  }
}
