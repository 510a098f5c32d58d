import { Device } from '@capacitor/device';
import { readPageParameters, toPort } from '../../../core/environment/url-parameters';
import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import { OS } from '../../../core/platform/os';
import { Platform } from '../../../core/platform/platform';
import { MobileSystemInfoService } from '../phone/mobile-system-info-service';
import { identifyDevice } from './device-identifier';
import { OsHelper } from './os-helper';
import { shell } from './shell-modules';

export class DesktopSystemInfoService extends MobileSystemInfoService {
  // Known from the start: a failed reading must not make a browser, and so a new device, of the machine.
  override platform: string = Platform.Desktop;
  override os: string = toOS(shell.process().platform);
  private readonly isScrivel = readPageParameters().has('scrivel');
  private readonly port = toPort(readPageParameters().get('port'));
  private scrivelVersion = '';
  private isRaspberryPi = false;
  private macAddresses: string[] | undefined;
  private computedId: Promise<string> | undefined;

  override async getDeviceId(): Promise<string> {
    this.deviceId ||= await (this.isScrivel ? this.askAuthoringTool() : this.computeId());
    return this.deviceId;
  }

  override async getDeviceName(): Promise<string> {
    await this.deviceReady;
    return shell.os().hostname();
  }

  override async getMacAddresses(): Promise<string[]> {
    this.macAddresses ??= await readMacAddresses();
    return this.macAddresses;
  }

  override getApplicationName(): string {
    if (this.os === OS.Linux) {
      return this.isRaspberryPi ? 'PlayerRaspberryPi' : 'PlayerLinux';
    }
    return this.os === OS.Windows ? 'PlayerWindows' : 'PlayerMacOs';
  }

  override getApplicationVersion(ignoreScrivel = false): string {
    return this.isScrivel && !ignoreScrivel ? this.scrivelVersion : super.getApplicationVersion();
  }

  protected override async readDeviceInfo(): Promise<void> {
    this.osVersion = await OsHelper.getOsVersion();
    LoggerService.debug(LogLevel.Verbose, 'platform', 'os:', this.osVersion);
    this.isRaspberryPi = this.os === OS.Linux && (await OsHelper.isRaspberryPi());
    if (this.isRaspberryPi) {
      LoggerService.debug(LogLevel.Verbose, 'platform', 'Running on Raspberry Pi detected.');
    }
    this.deviceInfo = await Device.getInfo();
    LoggerService.debug(LogLevel.Verbose, 'platform', 'DeviceInfo:', this.deviceInfo);
  }

  private async askAuthoringTool(): Promise<string> {
    const response = await fetch(`http://localhost:${this.port}/korvel/scrivel/device`, {
      headers: { Accept: 'application/json' },
    });
    if (!response.ok) {
      return super.getDeviceId();
    }
    const answer = (await response.json()) as { Id: string; CompleteVersion: string };
    this.scrivelVersion = answer.CompleteVersion;
    return answer.Id;
  }

  /** A query may fail while the machine starts, and succeed later. */
  private computeId(): Promise<string> {
    this.computedId ??= Device.getId()
      .then(({ identifier }) => identifyDevice(identifier, shell.hardware()))
      .catch((failure: unknown) => {
        this.computedId = undefined;
        throw failure;
      });
    return this.computedId;
  }
}

function toOS(hostPlatform: string): OS {
  if (hostPlatform === 'win32') {
    return OS.Windows;
  }
  return hostPlatform === 'darwin' ? OS.Mac : OS.Linux;
}

async function readMacAddresses(): Promise<string[]> {
  const addresses = [await shell.hardware().networkInterfaces()]
    .flat()
    .filter(({ mac, virtual, internal, ip4, ip6 }) => mac && !virtual && !internal && (ip4 || ip6))
    .map(({ mac, type }) => `${mac}|${type === 'wired' ? 'ETH' : 'WLAN'}`);
  return [...new Set(addresses)];
}
