/**
 * JSON text, of circular values too. An object that leads into a circle is written once, and as a
 * marker from then on; any other one is written wherever it stands.
 * @param abridge gives what is written in the place of a value
 */
export function toJsonText(
  value: unknown,
  indentation?: number,
  abridge = (whole: unknown) => whole,
): string | undefined {
  const ancestors: unknown[] = [];
  const circular = new Set<unknown>();
  function replace(this: unknown, _name: string, whole: unknown): unknown {
    const member = abridge(whole);
    if (typeof member !== 'object' || member === null) {
      return member;
    }
    // `this` holds the member; what stands behind it in the list has been written.
    ancestors.length = ancestors.lastIndexOf(this) + 1;
    if (circular.has(member) || ancestors.includes(member)) {
      ancestors.forEach((ancestor) => circular.add(ancestor));
      return '[Circular]';
    }
    ancestors.push(member);
    return member;
  }
  return JSON.stringify(value, replace, indentation) as string | undefined;
}
