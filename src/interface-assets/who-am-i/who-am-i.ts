import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration } from '../../core/element-json/records';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { LocationInfo } from '../../runtime/interface-assets/location-info';
import { NetworkInfo } from '../../runtime/interface-assets/network-info';
import { askSocialProxy, toSocialProxyAddress } from '../shared/social-proxy';
import { WhoAmIDeviceInfo } from './who-am-i-device-info';

/** Tells an experience on which device it runs, where that stands, and whether it is online. */
@Asset({ name: 'WhoAmI', displayName: 'System Info', behaviors: [] })
export class WhoAmI extends KorvelElement {
  static override readonly className: string = 'WhoAmI';

  /** Only stored: the platform tells when the connection comes and goes. */
  @Property({
    displayName: 'Online Status Ping',
    description: 'Test the Internet connection every 60 seconds.',
    type: Boolean,
    defaultValue: true,
  })
  autoPing!: boolean;

  @Property({ displayName: 'Network', type: NetworkInfo }) network!: NetworkInfo;
  @Property({ displayName: 'Location', type: LocationInfo }) location!: LocationInfo;
  @Property({ displayName: 'Device info', type: WhoAmIDeviceInfo }) deviceInfo!: WhoAmIDeviceInfo;

  readonly #system = SystemInfoService.getInstance();
  readonly #life = new AbortController();

  override initialize(configuration?: ElementConfiguration | null): void {
    this.network = new NetworkInfo();
    this.location = new LocationInfo();
    this.deviceInfo = new WhoAmIDeviceInfo();
    this.network.isOnline = navigator.onLine;
    super.initialize(configuration);
    this.#system.addOnlineListener(this.#onOnline);
    this.#system.addOfflineListener(this.#onOffline);
    // The refresh comes to its own look-up only after the account has answered.
    if (navigator.onLine) this.#onOnline();
    void this.refreshInfo();
  }

  @Trigger({
    name: 'online',
    displayName: 'Is back online',
    description: 'Raised when an Internet connection is detected.',
  })
  raiseOnline(): void {}

  @Trigger({
    name: 'offline',
    displayName: 'Has gone offline',
    description: 'Raised when an Internet connection is not detected.',
  })
  raiseOffline(): void {}

  @Action({ displayName: 'Refresh', description: 'Refresh all system properties.' })
  async refreshInfo(): Promise<void> {
    await this.#attempt('the device', () => this.deviceInfo.refresh());
    await this.#lookUpAddress();
  }

  override dispose(): void {
    this.#life.abort();
    this.#system.removeOnlineListener(this.#onOnline);
    this.#system.removeOfflineListener(this.#onOffline);
    super.dispose();
  }

  readonly #onOnline = (): void => {
    if (!this.network.isOnline) {
      this.network.isOnline = true;
      this.raiseOnline();
    }
    if (!this.network.ipAddress) {
      void this.#lookUpAddress();
    }
  };

  readonly #onOffline = (): void => {
    if (this.network.isOnline) {
      this.network.isOnline = false;
      this.raiseOffline();
    }
  };

  #lookUpAddress(): Promise<void> {
    const { network, location } = this;
    const ask = (path: string) =>
      askSocialProxy(toSocialProxyAddress(path), { signal: this.#life.signal });
    return this.#attempt('the IP address and its location', async () => {
      network.ipAddress = await (await ask('whoami/ip')).text();
      if (network.isOnline && network.ipAddress) {
        const { country, city, lat, lon } = await (await ask('whoami/location.json')).json();
        Object.assign(location, { country, city, latitude: lat, longitude: lon });
      }
    });
  }

  /** What can't be found out stays as it was. */
  async #attempt(subject: string, lookUp: () => Promise<void>): Promise<void> {
    try {
      await lookUp();
    } catch (failure) {
      if (!this.#life.signal.aborted) console.warn(`Fail to look up ${subject}.`, failure);
    }
  }
}
