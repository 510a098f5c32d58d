/**
 * Whether a store would change nothing. Not-a-number equals itself here: two members bound to each
 * other would otherwise pass it on in every frame.
 */
export function isSameValue(first: unknown, second: unknown): boolean {
  return first === second || (first !== first && second !== second);
}
