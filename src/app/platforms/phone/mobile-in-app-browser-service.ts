import {
  type BrowsingExperience,
  CommonInAppBrowserService,
} from '../../../core/platform/in-app-browser-service';
import { acceptBrowserAddress } from '../shared/browser-address';

type BrowserListener = (event: { type: string; data?: { type?: string } }) => void;

interface ShellBrowser {
  addEventListener(name: string, listener: BrowserListener): void;
  removeEventListener(name: string, listener: BrowserListener): void;
  executeScript(script: { code: string }): void;
  close(): void;
}

/** The shell puts this plug-in on the page itself. */
interface ShellPage {
  cordova: { InAppBrowser: { open(url: string, target: string, options: string): ShellBrowser } };
}

/** Runs in the foreign page, and reports what the visitor does there. */
const pageBridge = '/inappbrowser-communication.manager.js';

export class MobileInAppBrowserService extends CommonInAppBrowserService {
  private currentBrowser: ShellBrowser | undefined;

  override open(experience: BrowsingExperience, url: string, options = ''): void {
    if (!acceptBrowserAddress(url)) {
      return;
    }
    super.open(experience, url, options);
    const { InAppBrowser } = (globalThis as unknown as ShellPage).cordova;
    const browser = InAppBrowser.open(url, '_blank', options);
    this.currentBrowser = browser;
    const listeners: [string, BrowserListener][] = Object.entries<BrowserListener>({
      loadstop: () => void runPageBridge(browser),
      message: ({ type, data }) => {
        if (type === 'message' && data?.type) this.raiseActivityTriggers();
      },
      exit: () => {
        listeners.forEach(([name, listener]) => browser.removeEventListener(name, listener));
        // Another one may have been opened over it.
        if (this.currentBrowser === browser) this.currentBrowser = undefined;
      },
    });
    listeners.forEach(([name, listener]) => browser.addEventListener(name, listener));
  }

  override close(): void {
    this.currentBrowser?.close();
    this.currentBrowser = undefined;
  }
}

async function runPageBridge(browser: ShellBrowser): Promise<void> {
  try {
    const response = await fetch(pageBridge);
    if (!response.ok) {
      throw new Error(`Fail to read '${pageBridge}': ${response.status}`);
    }
    browser.executeScript({ code: await response.text() });
  } catch (failure) {
    console.error(failure);
  }
}
