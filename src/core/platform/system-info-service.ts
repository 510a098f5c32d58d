import UAParser from 'ua-parser-js';
import { OS } from './os';

const applicationName = 'DiroziRid';

/** What a browser can tell of its device; the base of what the platforms tell. */
export class CommonSystemInfoService {
  platform = '';
  os: string;
  osVersion: string;
  /** With its pre-release and build parts. */
  completeVersion = KORVEL_VERSION;
  protected deviceId = '';
  private shortVersion = '';

  constructor() {
    const { name, version } = new UAParser(navigator.userAgent).getOS();
    this.os = name?.includes('Mac OS') ? OS.Mac : (name ?? OS.Unknown);
    this.osVersion = version ?? '';
  }

  /** Empty in a browser that was given none. */
  async getDeviceId(): Promise<string> {
    this.deviceId ||= readDeviceCookie();
    return this.deviceId;
  }

  async getDeviceName(): Promise<string> {
    return navigator.platform || applicationName;
  }

  async getPlatform(): Promise<string> {
    return this.platform;
  }

  async getOS(): Promise<string> {
    return this.os;
  }

  async getOSVersion(): Promise<string> {
    return this.osVersion;
  }

  getApplicationName(): string {
    return applicationName;
  }

  /** With the flag always the player's own version, even when the authoring tool plays. */
  getApplicationVersion(_full = false): string {
    return this.completeVersion;
  }

  /** The three numbers of the version. */
  getApplicationShortVersion(): string {
    if (!this.shortVersion) {
      const version = this.getApplicationVersion();
      this.shortVersion = /\d+\.\d+\.\d+/.exec(version)?.[0] ?? version;
    }
    return this.shortVersion;
  }

  async getSerialNumber(): Promise<string | undefined> {
    return undefined;
  }

  async getMacAddresses(): Promise<string[] | undefined> {
    return undefined;
  }

  addOnlineListener(listener: () => void): void {
    window.addEventListener('online', listener);
  }

  removeOnlineListener(listener: () => void): void {
    window.removeEventListener('online', listener);
  }

  addOfflineListener(listener: () => void): void {
    window.addEventListener('offline', listener);
  }

  removeOfflineListener(listener: () => void): void {
    window.removeEventListener('offline', listener);
  }
}

export class SystemInfoService {
  /** Installed by the start-up before anything reads it: there is no default. */
  static instance: CommonSystemInfoService;

  static getInstance(): CommonSystemInfoService {
    return SystemInfoService.instance;
  }
}

function readDeviceCookie(): string {
  try {
    const cookies = document.cookie.split(';').map((cookie) => cookie.trim().split('='));
    return cookies.find(([name, value]) => name === 'korvel-id' && value)?.[1] ?? '';
  } catch (failure) {
    console.debug('Error while checking cookie', failure);
    return '';
  }
}
