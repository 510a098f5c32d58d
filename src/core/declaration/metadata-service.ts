import {
  type Class,
  type MemberMetadata,
  getMemberMetadata,
  getMetadataVersion,
  getOwnerMetadata,
} from './metadata-store';

export type MemberKind = 'property' | 'action' | 'trigger' | 'computor' | 'lifeCycleHook';

/** Member records by member name. Records of classes are shared and must not be changed. */
export type MetadataRecords = Record<string, MemberMetadata>;

/** By class, kind of member and required key. */
let classRecords = new WeakMap<
  object,
  Map<string | undefined, Map<string | undefined, MetadataRecords>>
>();
let cachedVersion = -1;

/** Answers what a type declares: properties, triggers, actions, computors and hooks. */
export class MetadataService {
  /** The record of one member of an object or class. */
  static fetchMetadatasFromProperty(owner: object, member: string): MemberMetadata {
    const own = getMemberMetadata(owner, member);
    const ofInstances =
      typeof owner === 'function'
        ? getMemberMetadata((owner as unknown as Class).prototype as object, member)
        : undefined;
    return Object.assign(Object.create(null) as MemberMetadata, own, ofInstances);
  }

  /**
   * The records of all members of a class. Where several levels declare a member, the record nearest
   * the root holds; the member keeps its place in the order.
   */
  static fetchMetadatasFromClass(
    type: Class,
    dataType?: MemberKind,
    requiredKey?: string,
  ): Readonly<MetadataRecords> {
    if (cachedVersion !== getMetadataVersion()) {
      cachedVersion = getMetadataVersion();
      classRecords = new WeakMap();
    }
    let ofClass = classRecords.get(type);
    if (!ofClass) {
      ofClass = new Map();
      classRecords.set(type, ofClass);
    }
    let ofKind = ofClass.get(dataType);
    if (!ofKind) {
      ofKind = new Map();
      ofClass.set(dataType, ofKind);
    }
    let records = ofKind.get(requiredKey);
    if (!records) {
      records = collectClassRecords(type, dataType, requiredKey);
      ofKind.set(requiredKey, records);
    }
    return records;
  }

  static fetchMetadatasFromInstance(
    object: object,
    dataType?: MemberKind,
    withValues = false,
    withClassName = false,
    requiredKey?: string,
  ): Readonly<MetadataRecords> {
    const type = object.constructor as unknown as Class;
    const shared = this.fetchMetadatasFromClass(type, dataType, requiredKey);
    const own = getOwnerMetadata(object);
    if (!own && !withValues && !withClassName) {
      return shared;
    }

    const records = Object.assign(Object.create(null) as MetadataRecords, shared);
    own?.forEach((metadata, member) => {
      if (!(member in records) && matches(metadata, dataType, requiredKey)) {
        records[member] = metadata;
      }
    });
    if (withValues) {
      for (const member of Object.keys(records)) {
        if (records[member]['kv:dataType'] === 'property') {
          const value = currentValue((object as Record<string, unknown>)[member]);
          records[member] = { ...records[member], value };
        }
      }
    }
    if (withClassName) {
      (records as Record<string, unknown>)['className'] = classNameOf(type);
    }
    return records;
  }
}

/** The name that a class gives itself; builds rename the functions behind classes. */
export function classNameOf(type: Class): string {
  return Object.hasOwn(type, 'className')
    ? (type as unknown as { className: string }).className
    : type.name;
}

function currentValue(value: unknown): unknown {
  return typeof value === 'object' && value !== null && 'resultingValue' in value
    ? value.resultingValue
    : value;
}

function matches(metadata: MemberMetadata, dataType?: string, requiredKey?: string): boolean {
  if (!dataType) {
    return Object.keys(metadata).length > 0;
  }
  return metadata['kv:dataType'] === dataType && (!requiredKey || requiredKey in metadata);
}

function collectClassRecords(
  type: Class,
  dataType?: string,
  requiredKey?: string,
): MetadataRecords {
  const records = Object.create(null) as MetadataRecords;
  const add = (owner: object) => {
    getOwnerMetadata(owner)?.forEach((metadata, member) => {
      if (matches(metadata, dataType, requiredKey)) {
        records[member] = metadata;
      }
    });
  };
  add(type);
  let prototype = type.prototype as object | null;
  while (prototype && prototype !== Object.prototype) {
    add(prototype);
    prototype = Object.getPrototypeOf(prototype) as object | null;
  }
  return records;
}
