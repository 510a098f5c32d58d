import { checkCount, time } from './compare';

export const frames = 100;

let heard = 0;

/** The listener of every contender. Members start at 0, which some of them report and others don't. */
export function hear(value: number): void {
  if (value > 0) heard++;
}

/** Times frames that each store a new value, which so many listeners have to hear. */
export async function timeFrames(
  listeners: number,
  playFrame: (value: number) => unknown,
): Promise<number> {
  heard = 0;
  const duration = await time(async () => {
    for (let frame = 1; frame <= frames; frame++) await playFrame(frame);
  });
  checkCount('values heard', heard, listeners * frames);
  return duration;
}
