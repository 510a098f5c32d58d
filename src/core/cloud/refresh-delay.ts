import { longestTimerDelay } from '../utils/long-timers';

const shortestRefreshDelay = 10_000;

/**
 * A delay that was computed from a server's date, made fit for a timer. The device's clock can be years
 * behind or ahead, and neither may turn a refresh into a flood of requests.
 */
export function limitRefreshDelay(milliseconds: number): number {
  return Math.min(Math.max(milliseconds || 0, shortestRefreshDelay), longestTimerDelay);
}
