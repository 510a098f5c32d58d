import { Capacitor } from '@capacitor/core';
import { Device, type DeviceInfo } from '@capacitor/device';
import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import { OS } from '../../../core/platform/os';
import { Platform } from '../../../core/platform/platform';
import { CommonSystemInfoService } from '../../../core/platform/system-info-service';
import { PromiseUtils } from '../../../core/utils/promise-utils';

const applicationNames = new Map<string, string>([
  [Platform.Android, 'PlayerAndroid'],
  [Platform.IOS, 'PlayerIPad'],
]);

/** How long the player's start waits for the device, before it goes on with what is known. */
const patience = 5000;

/** Answers for phones and for plain browsers. Without a phone shell, the page is in a plain browser. */
export class MobileSystemInfoService extends CommonSystemInfoService {
  // Never empty, also when the reading fails: an empty platform counts as packaged.
  override platform: string = Capacitor.getPlatform();
  protected deviceInfo: DeviceInfo | undefined;
  /** Begins after the constructors, whose fields would wipe what it sets. `getDeviceId` must not await it. */
  protected readonly deviceReady = PromiseUtils.waitUntil(this.askDevice(), patience, false);

  override async getDeviceId(): Promise<string> {
    this.deviceId ||= (await super.getDeviceId()) || (await Device.getId()).identifier;
    return this.deviceId;
  }

  override async getDeviceName(): Promise<string> {
    await this.deviceReady;
    return this.deviceInfo?.name || super.getDeviceName();
  }

  override async getPlatform(): Promise<string> {
    await this.deviceReady;
    return this.platform;
  }

  override async getOS(): Promise<string> {
    await this.deviceReady;
    return this.os;
  }

  override async getOSVersion(): Promise<string> {
    await this.deviceReady;
    return this.osVersion;
  }

  override getApplicationName(): string {
    return applicationNames.get(this.platform) ?? super.getApplicationName();
  }

  private async askDevice(): Promise<void> {
    await Promise.resolve();
    await this.readDeviceInfo().catch(logFailure('DeviceInfo'));
    await this.getDeviceId().catch(logFailure('DeviceId'));
  }

  protected async readDeviceInfo(): Promise<void> {
    this.deviceInfo = await Device.getInfo();
    const { platform, operatingSystem, osVersion, manufacturer } = this.deviceInfo;
    this.platform = platform;
    if (operatingSystem === 'ios') {
      this.os = OS.IOS;
      this.osVersion = osVersion;
    } else if (operatingSystem === 'mac' && manufacturer === 'Apple Computer, Inc.') {
      // Tablets present themselves as desktops.
      this.os = navigator.maxTouchPoints > 0 ? OS.IOS : OS.Mac;
    }
  }
}

function logFailure(subject: string): (failure: unknown) => void {
  return (failure) => {
    LoggerService.debug(LogLevel.Warning, 'platform', `[System Info]: ${subject}:`, failure);
  };
}
