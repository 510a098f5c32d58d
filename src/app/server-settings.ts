import { SettingsService } from '../core/settings/settings-service';
import { PromiseUtils } from '../core/utils/promise-utils';

const patience = 5000;

/**
 * A cloud that doesn't answer must not keep the player from starting with what it has stored. The request
 * goes on, and its settings apply when they come.
 */
export async function waitForServerSettings(): Promise<void> {
  const failsWhenLate = false;
  await PromiseUtils.waitUntil(SettingsService.askServerSettings(), patience, failsWhenLate);
}
