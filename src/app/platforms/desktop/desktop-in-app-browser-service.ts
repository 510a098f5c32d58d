import {
  type BrowsingExperience,
  CommonInAppBrowserService,
} from '../../../core/platform/in-app-browser-service';
import { acceptBrowserAddress } from '../shared/browser-address';

/** The features with which a foreign page could be given the host's modules. */
const rightsFeature =
  /(^|\s)(nodeIntegration|contextIsolation|sandbox|preload|webviewTag|webSecurity|webPreferences)/i;
/** The shell knows these values in lower case only, and takes any other text for a yes. */
const switchedOff = /=\s*(no|false|0)\s*$/;
const grantingFeature = /^\s*(nodeIntegration|webviewTag)\s*=\s*\w+\s*$/i;
const restrictingFeature = /^\s*(contextIsolation|sandbox|webSecurity)\s*(=\s*(yes|true|1)\s*)?$/i;

export class DesktopInAppBrowserService extends CommonInAppBrowserService {
  private currentBrowser: Window | null = null;

  override open(experience: BrowsingExperience, url: string, options = ''): void {
    if (!acceptBrowserAddress(url)) {
      return;
    }
    super.open(experience, url, options);
    this.close();
    // The window keeps its opener: without one it could not be closed from here.
    this.currentBrowser = window.open(url, '_blank', options.split(',').filter(isSafe).join(','));
  }

  override close(): void {
    this.currentBrowser?.close();
    this.currentBrowser = null;
  }
}

function isSafe(feature: string): boolean {
  return (
    !rightsFeature.test(feature) ||
    restrictingFeature.test(feature) ||
    (grantingFeature.test(feature) && switchedOff.test(feature))
  );
}
