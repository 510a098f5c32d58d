/** JSON text in which an object met again stands as a marker, so that circular values have one too. */
export function toJsonText(value: unknown, indentation?: number): string | undefined {
  const met = new Set<object>();
  const replace = (_name: string, member: unknown) => {
    if (typeof member !== 'object' || member === null) {
      return member;
    }
    if (met.has(member)) {
      return '[Circular]';
    }
    met.add(member);
    return member;
  };
  return JSON.stringify(value, replace, indentation) as string | undefined;
}
