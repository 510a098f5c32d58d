/*
 * Sorts scenes in place by their position in the flattened navigation sequence, whose entries may
 * themselves hold sequences.
 */
import type { Conversion } from './conversion';
import { convertBinding } from './bindings';
import type { StoredSequence } from './stored-experience';

/** Brings the scenes into the order of navigation, behind those that it doesn't name. */
export function convertSequences(
  scenes: { korvelId?: number }[],
  sequence: StoredSequence,
  conversion: Conversion,
): void {
  const order = listScenes(sequence, conversion);
  // Unnamed scenes get -1 and so come first, in their former order: with order [3, 1], scenes 1,
  // 2, 3 become 2, 3, 1.
  scenes.sort((one, other) => order.indexOf(one.korvelId) - order.indexOf(other.korvelId));
}

function listScenes(
  { spaceSequence }: StoredSequence,
  conversion: Conversion,
): (number | undefined)[] {
  return (spaceSequence ?? []).flatMap((entry) =>
    entry.spaceRef
      ? (convertBinding(entry.spaceRef, conversion.experience, conversion)?.source?.korvelId ?? [])
      : listScenes(entry, conversion),
  );
}
