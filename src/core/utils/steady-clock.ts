/**
 * For measuring how long something lasts. It goes on evenly while the date of the device is set right, which
 * happens by years on one without a battery, minutes after its start.
 */
export const SteadyClock = {
  /** Milliseconds since the epoch, by the date that the device had when the page began. */
  now(): number {
    return Math.round(performance.timeOrigin + performance.now());
  },
};
