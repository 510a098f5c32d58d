import { SchemaWrapper } from './schema-wrapper';

type DataRecord = Record<string, unknown>;

/** Holds a record as one wrapper for each of its members. */
export class ObjectWrapper extends SchemaWrapper {
  /** Members that the data lacks keep their values. */
  update(data: unknown): void {
    if (!isRecord(data)) {
      return;
    }
    for (const [name, value] of Object.entries(data)) {
      const member = this.getMember(name);
      if (member instanceof SchemaWrapper) {
        member.update(value);
      } else if (!this.hasDataMember(name)) {
        this.processXMLData(value);
      }
    }
  }

  /** The root element of an XML document adds a level above the members that the schema knows. */
  processXMLData(data: unknown): void {
    if (!isRecord(data)) {
      return;
    }
    for (const [name, value] of Object.entries(data)) {
      const member = this.getMember(name);
      if (member instanceof SchemaWrapper) {
        member.update(value);
      }
    }
  }
}

function isRecord(data: unknown): data is DataRecord {
  return typeof data === 'object' && data !== null && !Array.isArray(data);
}
