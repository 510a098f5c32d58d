import { replaceData } from './replace-data';
import { SchemaWrapper } from './schema-wrapper';

type DataRecord = Record<string, unknown>;

/** Holds a record as one wrapper for each of its members. */
export class ObjectWrapper extends SchemaWrapper {
  /** Members that the data lacks keep their values. */
  update(data: unknown): void {
    this.#updateMembers(this.#findValues(data));
  }

  override replaceData(data: unknown): void {
    const values = this.#findValues(data);
    for (const name of Object.keys(this.schema.properties ?? {})) {
      const member = values.has(name) ? this.getMember(name) : this.findMadeMember(name);
      if (member instanceof SchemaWrapper) {
        replaceData(member, values.get(name));
      }
    }
  }

  /** Takes a record whose members are the wrapper's own. */
  processXMLData(data: unknown): void {
    if (isRecord(data)) {
      this.#updateMembers(Object.entries(data));
    }
  }

  #updateMembers(values: Iterable<readonly [string, unknown]>): void {
    for (const [name, value] of values) {
      const member = this.getMember(name);
      if (member instanceof SchemaWrapper) {
        member.update(value);
      }
    }
  }

  /**
   * By member. The root element of an XML document adds a level above the members that the schema
   * knows, so what the data itself lacks may stand one level down.
   */
  #findValues(data: unknown): Map<string, unknown> {
    const values = new Map<string, unknown>();
    if (!isRecord(data)) {
      return values;
    }
    for (const [name, value] of Object.entries(data)) {
      if (this.hasDataMember(name)) {
        values.set(name, value);
      } else if (isRecord(value)) {
        for (const [nameBelow, valueBelow] of Object.entries(value)) {
          if (!Object.hasOwn(data, nameBelow)) {
            values.set(nameBelow, valueBelow);
          }
        }
      }
    }
    return values;
  }
}

function isRecord(data: unknown): data is DataRecord {
  return typeof data === 'object' && data !== null && !Array.isArray(data);
}
