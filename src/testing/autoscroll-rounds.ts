import type { TestScreen } from './test-screen';

interface Rounds {
  /** What tells the items apart; each must be shown in every round. */
  items: readonly string[];
  /** Those that the visitor sees now. */
  readShown(): string[];
  /** One happens in the middle of each round: new data, a touch, a scene left and entered. */
  disturbances: (() => unknown)[];
  /** The longest that a round may take. */
  seconds?: number;
}

/** Fails unless a collection that scrolls by itself shows all its items, round after round. */
export async function expectAutoscrollRounds(
  { clock }: TestScreen,
  { items, readShown, disturbances, seconds = 60 }: Rounds,
): Promise<void> {
  for (const [round, disturb] of disturbances.entries()) {
    const missing = new Set(items);
    let isDisturbed = false;
    for (let waited = 0; waited < seconds && missing.size > 0; waited += 0.25) {
      await clock.advance(250);
      await clock.frame();
      readShown().forEach((item) => missing.delete(item));
      if (!isDisturbed && missing.size <= items.length / 2) {
        isDisturbed = true;
        await disturb();
      }
    }
    expect([...missing], `not shown in round ${round + 1}`).toEqual([]);
  }
}
