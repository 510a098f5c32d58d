/**
 * Gives what stands before the first question mark, or the whole address when it has none.
 */
export function withoutQuery(address: string): string {
  return address.split('?', 1)[0];
}
