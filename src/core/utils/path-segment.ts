/** An identifier from outside as one segment of a path. Nothing for those that no encoding keeps in place. */
export function toPathSegment(identifier: string): string | undefined {
  const segment = encodeURIComponent(identifier);
  return segment === '.' || segment === '..' ? undefined : segment;
}
