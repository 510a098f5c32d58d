import type { Page } from 'playwright-core';
import { buildPlugin } from '../../dev/plug-in/build';
import type { TouchScreen } from './touch-screen';

const folder = 'InterfaceAssets/TicketMachine/TicketMachine';

/**
 * A plug-in that makes a desktop player with the keyboard setting on of the page: give `parts` to
 * `experience` and `files` to `play`. It leaves "@korvel/core" in the page as `core`.
 */
export async function withKeyboard() {
  const files = await buildPlugin();
  files[`${folder}.js`] += `
    TicketMachine.get = ((get) => async function (path) {
      window.core = (await this.sharedCore.get())();
      core.EnvironmentService.platform = 'electron';
      core.SettingsService.getKeyboardSettingValue = async () => true;
      return get.call(this, path);
    })(TicketMachine.get);`;
  const descriptorPath = { defaultValue: `player://data/${folder}.kvd` };
  return {
    files,
    parts: {
      externalAssets: [{ name: 'Tickets', externalAssetName: 'TicketMachine', descriptorPath }],
    },
  };
}

/** A character, or a token such as "{shift}". */
export function findKey(page: Page, token: string) {
  return page.locator(`[data-skbtn=${JSON.stringify(token === ' ' ? '{space}' : token)}]`).first();
}

export async function tapKeys(
  page: Page,
  touch: TouchScreen,
  tokens: Iterable<string>,
): Promise<void> {
  for (const token of tokens) {
    // Waits until the key has come to rest.
    await findKey(page, token).click({ trial: true });
    await touch.tap(findKey(page, token));
  }
}

interface RunningExperience {
  requestToParents(request: number, args?: unknown): void;
  changeKeyboardLayout(layout: string): void;
  translateKeyboardBy(x: number, y: number): void;
  rotateKeyboardTo(angle: number): void;
}

export function findExperience(page: Page) {
  return page.evaluateHandle<RunningExperience>(
    `core.ServiceRegistry.getService('VirtualKeyboardService').experience`,
  );
}
