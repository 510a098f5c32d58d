import { Platform } from '../../../core/platform/platform';
import { CommonSystemInfoService } from '../../../core/platform/system-info-service';
import { PromiseUtils } from '../../../core/utils/promise-utils';
import { capabilities, display } from './display-interfaces';

const interfaceTimeout = 10_000;
const pollInterval = 100;

export class TizenSystemInfoService extends CommonSystemInfoService {
  override platform: string = Platform.Tizen;
  private isInterfaceOverdue = false;

  constructor() {
    super();
    setTimeout(() => (this.isInterfaceOverdue = true), interfaceTimeout);
  }

  override async getDeviceId(): Promise<string> {
    this.deviceId ||= (display.tizen.systeminfo.getCapability(capabilities.deviceId) ?? '')
      .replaceAll('+', '_')
      .replaceAll('/', '-');
    return this.deviceId;
  }

  /** Signing in waits for the name, so it must come also where the web interface never loads. */
  override async getDeviceName(): Promise<string> {
    while (!display.webapis?.productinfo && !this.isInterfaceOverdue) {
      await PromiseUtils.timeout(pollInterval);
    }
    return display.webapis?.productinfo?.getRealModel() ?? super.getDeviceName();
  }

  override getApplicationName(): string {
    return 'PlayerSSSPTizen';
  }
}
