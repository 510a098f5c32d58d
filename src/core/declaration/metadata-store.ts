/** Any class, abstract or not. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- classes of every signature are declared
export type Class<T = any> = abstract new (...args: any[]) => T;

/** What the declarations record of one member, under keys that begin with "kv:". */
export type MemberMetadata = Record<string, unknown>;

/** The members declared on one owner, in the order of their declaration. */
type OwnerMetadata = Map<string, MemberMetadata>;

/** One entry for each parameter position. */
export type PositionMap<T = unknown> = Record<number, T>;

/**
 * Owners are prototypes (instance members), classes (static members) and single objects (members
 * declared at run time).
 */
const owners = new WeakMap<object, OwnerMetadata>();

let classVersion = 0;

/** Grows whenever the metadata of a class changes, so that what was derived from it can be forgotten. */
export function getMetadataVersion(): number {
  return classVersion;
}

export function getOwnerMetadata(owner: object): ReadonlyMap<string, MemberMetadata> | undefined {
  return owners.get(owner);
}

export function getMemberMetadata(owner: object, member: string): MemberMetadata | undefined {
  return owners.get(owner)?.get(member);
}

function memberForWriting(owner: object, member: string): MemberMetadata {
  let members = owners.get(owner);
  if (!members) {
    members = new Map();
    owners.set(owner, members);
  }
  let metadata = members.get(member);
  if (!metadata) {
    metadata = Object.create(null) as MemberMetadata;
    members.set(member, metadata);
  }
  // Members declared at run time belong to one object and are never part of what is cached.
  if (typeof owner === 'function' || Object.hasOwn(owner, 'constructor')) {
    classVersion++;
  }
  return metadata;
}

export function defineMetadata(owner: object, member: string, key: string, value: unknown): void {
  memberForWriting(owner, member)[key] = value;
}

/** Adds one entry to the position map that the key holds for a method. */
export function definePositionMetadata(
  owner: object,
  member: string,
  key: string,
  position: number,
  value: unknown,
): void {
  const metadata = memberForWriting(owner, member);
  const positions = (metadata[key] ??= Object.create(null)) as PositionMap;
  positions[position] = value;
}
