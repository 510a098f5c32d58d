/*
 * Has the device's host program show web pages, and turns the events that come back into activity
 * triggers. Both `open` and `close` go through `post`, which makes the message port at its first
 * use and keeps it.
 */
import {
  type BrowsingExperience,
  CommonInAppBrowserService,
} from '../../../core/platform/in-app-browser-service';
import { acceptBrowserAddress } from '../shared/browser-address';
import { device, type HostMessagePort } from './device-objects';

/** Every other event is something that the visitor does. */
const loadEvents = ['load-started', 'load-finished', 'load-error'];

/** The device's host program shows the page. */
export class BrightSignInAppBrowserService extends CommonInAppBrowserService {
  private messagePort: HostMessagePort | undefined;

  override open(experience: BrowsingExperience, url: string): void {
    // Neither the common service nor the host program is told of a refused address.
    if (acceptBrowserAddress(url)) {
      super.open(experience, url);
      this.post({ action: 'openUrl', url });
    }
  }

  override close(): void {
    this.post({ action: 'closeUrl' });
  }

  private post(message: object): void {
    if (!this.messagePort) {
      this.messagePort = new device.BSMessagePort();
      // Attached before the first message goes out, so no answer to it is missed. A message
      // without an event is passed over, as is 'load-finished'.
      this.messagePort.onbsmessage = ({ data }) => {
        if (data?.event && !loadEvents.includes(data.event)) {
          this.raiseActivityTriggers();
        }
      };
    }
    this.messagePort.PostBSMessage(message);
  }
}
