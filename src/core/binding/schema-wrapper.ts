import { isPresent } from '../utils/is-present';
import { Wrapper } from './wrapper';

/** Describes data as protocols know it: a value, a record or a list. */
export interface DataSchema {
  type?: string;
  /** The members of an "object". */
  properties?: Record<string, DataSchema>;
  /** The entries of an "array". */
  items?: DataSchema;
}

export interface WrapperProtocol {
  /** Makes the kind of wrapper that fits the schema. */
  generateWrapper(schema: DataSchema | undefined): SchemaWrapper;
}

/** Holds data that a schema describes. Member wrappers are made when they are first read. */
export abstract class SchemaWrapper extends Wrapper {
  constructor(
    readonly protocol: WrapperProtocol,
    readonly schema: DataSchema,
  ) {
    super();
    if (schema.type === 'object') {
      for (const name of Object.keys(schema.properties ?? {})) {
        this.declareMember(name);
      }
    }
  }

  /** Takes new data over into the wrappers that exist. */
  abstract update(data: unknown): void;

  /** Takes the data of another item over: what it lacks is emptied, as in a new wrapper. */
  replaceData?(data: unknown): void;

  override getMember(name: string): unknown {
    const member = super.getMember(name);
    if (isPresent(member) || !this.hasDataMember(name)) {
      return member;
    }
    const schema = this.schema.properties?.[name];
    if (typeof schema !== 'object' || !isPresent(schema)) {
      return member;
    }
    const created = this.protocol.generateWrapper(schema);
    this.storeMember(name, created);
    return created;
  }

  /** Nothing for a member that nobody has read yet. */
  protected findMadeMember(name: string): unknown {
    return super.getMember(name);
  }
}
