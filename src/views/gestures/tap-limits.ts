/** Page pixels; a finger that has travelled as far moves something. */
export const tapTolerance = 10;
/** Milliseconds; visitors at a kiosk press for longer than those who know their phone. */
export const longestTap = 500;

/** When something happened, not when a busy page hears of it. */
export function momentOf({ timeStamp }: Event): number {
  return Date.now() - (performance.now() - timeStamp);
}
