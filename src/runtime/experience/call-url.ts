import { deploymentSettings } from '../../core/environment/deployment-settings';
import { LoggerService } from '../../core/logging/logger-service';
import {
  type BrowsingExperience,
  InAppBrowserService,
} from '../../core/platform/in-app-browser-service';

export const requestProtocols: readonly string[] = ['http://', 'https://', 'ftp://', 'ftps://'];

/** The command, and what follows its opening bracket. */
const browserCommand = /^inappbrowser:\/\/([^(]*)\(?(.*)$/s;
/** The address in quotes may hold commas and brackets. One character separates it from the options. */
const quotedArguments = /^"([^"]*)"?(?:[^)]([^)]*))?/;

/** Sends a request that nobody waits for, or gives the in-app browser a command. It never fails. */
export async function callUrl(url: string, experience: BrowsingExperience): Promise<void> {
  try {
    if (requestProtocols.some((protocol) => url.startsWith(protocol))) {
      // Such calls switch lamps and count visits: each must arrive, also where the answer can't be read.
      await fetch(url, { mode: 'no-cors', cache: 'no-store' });
    } else {
      commandBrowser(url, experience);
    }
  } catch (failure) {
    LoggerService.log('player', `The call of '${url}' has failed.`, failure);
  }
}

function commandBrowser(url: string, experience: BrowsingExperience): void {
  const [, command, argumentText] = browserCommand.exec(url) ?? [];
  if (command === 'open') {
    const [address, options] = readArguments(argumentText);
    const browser = InAppBrowserService.getInstance();
    browser.open(experience, address || deploymentSettings.homePage, options);
  } else if (command === 'close') {
    InAppBrowserService.getInstance().close();
  }
}

function readArguments(text: string): [address: string, options: string] {
  const quoted = quotedArguments.exec(text);
  if (quoted) {
    return [quoted[1], quoted[2] ?? ''];
  }
  const [address, ...options] = text.split(')', 1)[0].split(',');
  return [address, options.map((option) => option.trim()).join(',')];
}
