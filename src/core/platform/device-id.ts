import { LoggerService } from '../logging/logger-service';
import { PromiseUtils } from '../utils/promise-utils';
import { SteadyClock } from '../utils/steady-clock';
import { SystemInfoService } from './system-info-service';

const firstPause = 2000;
const longestPause = 60_000;
/** A start waits for it only so long, and its downloads even less. */
const startDuration = 60_000;
const longestPauseAtStart = 8000;
let search: Promise<string> | undefined;

/**
 * Completes once the device can tell its identifier: just after it was switched on, its queries may fail. An
 * empty identifier, or another one, would make it a new device to the cloud.
 */
export function waitForDeviceId(): Promise<string> {
  search ??= askUntilKnown().finally(() => (search = undefined));
  return search;
}

async function askUntilKnown(): Promise<string> {
  const start = SteadyClock.now();
  const limit = () =>
    SteadyClock.now() - start < startDuration ? longestPauseAtStart : longestPause;
  for (let pause = firstPause; ; pause = Math.min(2 * pause, limit())) {
    try {
      const deviceId = await SystemInfoService.getInstance().getDeviceId();
      if (deviceId) {
        return deviceId;
      }
    } catch (failure) {
      LoggerService.warn('platform', 'The device does not tell its identifier yet.', failure);
    }
    await PromiseUtils.timeout(pause);
  }
}
