// For sanitised paths: with "/", without dot segments, and without a slash at their end.

/** A root counts as inside itself. Nothing is inside an empty root. */
export function isInside(path: string, root: string): boolean {
  return root !== '' && (path === root || path.startsWith(`${root}/`));
}

export function getParent(path: string): string {
  return path.slice(0, Math.max(path.lastIndexOf('/'), 0));
}

/** As part of an address, where "#" and "?" would end it. */
export function encodePath(path: string): string {
  return encodeURI(path).replace(/[#?]/g, encodeURIComponent);
}
