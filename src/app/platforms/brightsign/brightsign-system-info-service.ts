/*
 * Tells which device the player runs on, and reports when it goes online or offline. The
 * constructor reads the device's host objects and begins to follow the network. The methods that
 * answer with a promise go through `tell`, which holds them until `deviceReady` completes. Two
 * flags, one for the browser and one for the network plug, are kept by event listeners and must
 * both be set before online is reported.
 */
import { LoggerService } from '../../../core/logging/logger-service';
import { ListenerList } from '../../../core/observation/listener-list';
import { OS } from '../../../core/platform/os';
import { Platform } from '../../../core/platform/platform';
import { CommonSystemInfoService } from '../../../core/platform/system-info-service';
import { getHostProcess } from '../host-modules';
import { device, type DeviceInformation } from './device-objects';

const networkTimeout = 10_000;

/** The page starts before the device's network does, so the answers wait for that, though not for ever. */
export class BrightSignSystemInfoService extends CommonSystemInfoService {
  /**
   * Stays undefined when the host class is missing or its constructor throws; `tell` then answers
   * with an empty string.
   */
  private information: DeviceInformation | undefined;
  /**
   * Filled in once the host configuration answers; empty until then, and for good if the reading
   * fails.
   */
  private hostName = '';
  private isOnline = false;
  private isNetworkAttached = false;
  private readonly onlineListeners = new ListenerList<[]>();
  private readonly offlineListeners = new ListenerList<[]>();
  /**
   * Completes at the first attached network or after `networkTimeout`, whichever comes first.
   */
  private readonly deviceReady: Promise<void>;

  constructor() {
    super();
    // The function runs at once, inside the constructor, so the device has been read before anyone
    // can ask. Only the first call of `resolve` counts, and the timer needn't be cleared when the
    // network is quicker.
    this.deviceReady = new Promise((resolve) => {
      setTimeout(resolve, networkTimeout);
      this.readDevice();
      this.followNetwork(resolve);
    });
    const versions = getHostProcess()?.versions;
    if (versions) {
      // By this entry, libraries tell a page with host modules from a server.
      versions['nw'] = '1.2.3';
    }
  }

  override getDeviceId(): Promise<string> {
    return this.tell(({ deviceUniqueId }) => deviceUniqueId);
  }

  override getDeviceName(): Promise<string> {
    return this.tell(() => this.hostName);
  }

  override getPlatform(): Promise<string> {
    return this.tell(() => Platform.BrightSign);
  }

  override getOS(): Promise<string> {
    return this.tell(() => OS.BrightSign);
  }

  override getOSVersion(): Promise<string> {
    return this.tell(({ version }) => String(version));
  }

  getModel(): Promise<string> {
    return this.tell(({ model }) => String(model));
  }

  override getSerialNumber(): Promise<string> {
    // The device's unique ID serves as the serial number too.
    return this.getDeviceId();
  }

  override getApplicationName(): string {
    return 'PlayerBrightSign';
  }

  /** Called once the browser is online and a network is attached, whichever comes last. */
  override addOnlineListener(listener: () => void): void {
    this.onlineListeners.add(listener);
  }

  override removeOnlineListener(listener: () => void): void {
    this.onlineListeners.removeFirst(listener);
  }

  override addOfflineListener(listener: () => void): void {
    this.offlineListeners.add(listener);
  }

  override removeOfflineListener(listener: () => void): void {
    this.offlineListeners.removeFirst(listener);
  }

  /**
   * `read` runs after the wait, not at the call, so it sees the host name as it is by then.
   */
  private async tell(read: (information: DeviceInformation) => string): Promise<string> {
    await this.deviceReady;
    return this.information ? read(this.information) : '';
  }

  private readDevice(): void {
    try {
      this.information = device.BSDeviceInfo && new device.BSDeviceInfo();
    } catch (failure) {
      // A device that can't be read is only logged, so the service still comes into being and can
      // follow the network.
      LoggerService.warn('platform', "BrightSign: Fail to create 'BSDeviceInfo'.", failure);
    }
    if (device.HostConfigurationClass) {
      new device.HostConfigurationClass().getConfig().then(
        ({ hostName = '' }) => (this.hostName = hostName),
        (failure: unknown) => {
          LoggerService.warn('platform', 'BrightSign: Fail to read the host name.', failure);
        },
      );
    }
  }

  private followNetwork(onAttached: () => void): void {
    // The starting state, since the browser sends events only for later changes.
    this.isOnline = navigator.onLine;
    if (device.NetworkhotplugClass) {
      new device.NetworkhotplugClass().addEventListener('networkhotplugevent', ({ attached }) => {
        this.isNetworkAttached = attached;
        // A detached network doesn't end the wait. Later attachments call this again, without
        // effect.
        if (attached) onAttached();
        this.reportOnline();
      });
    } else {
      // Without the hotplug class no event would ever set this flag, so the browser's state alone
      // decides.
      this.isNetworkAttached = true;
    }
    window.addEventListener('online', () => {
      this.isOnline = true;
      this.reportOnline();
    });
    window.addEventListener('offline', () => {
      this.isOnline = false;
      // Offline follows the browser's event alone. A detached plug is only noted in
      // `isNetworkAttached`, where it holds back the next online report.
      this.offlineListeners.deliver();
    });
  }

  /**
   * Runs after either flag may have changed. An event that repeats while both are set delivers
   * again, so listeners must bear several calls in a row.
   */
  private reportOnline(): void {
    if (this.isOnline && this.isNetworkAttached) {
      this.onlineListeners.deliver();
    }
  }
}
