const keys = new Map<string, symbol>();

/**
 * The hidden field under which an instance keeps the value of a declared member. The key depends on
 * the name only, so that an accessor copied into another class, or declared again by a derived one,
 * reads the same field.
 */
export function storageKey(member: string): symbol {
  let key = keys.get(member);
  if (!key) {
    key = Symbol(member);
    keys.set(member, key);
  }
  return key;
}

/** Whether the object has a member of its own: a plain field, or a declared member once stored. */
export function hasOwnMember(object: object, member: string): boolean {
  if (Object.hasOwn(object, member)) {
    return true;
  }
  const key = keys.get(member);
  return key !== undefined && Object.hasOwn(object, key);
}

export type Stored = Record<symbol, unknown>;

let quiet = false;

/** Whether stores notify nobody, because a throw-away instance is being built to read its defaults. */
export function isQuiet(): boolean {
  return quiet;
}

export function runQuietly<T>(run: () => T): T {
  const before = quiet;
  quiet = true;
  try {
    return run();
  } finally {
    quiet = before;
  }
}
