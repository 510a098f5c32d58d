import { PTADictionaryService } from './pta-dictionary-service';

/** Names by the names that the stored format gives them. */
export type NameTable = Readonly<Record<string, string>>;

export interface ActionNames {
  /** The action keeps its name when absent. */
  name?: string;
  /** A dotted name is a place inside nested records. */
  parameters?: NameTable;
}

export type ActionTable = Readonly<Record<string, ActionNames>>;

/** The names of properties, triggers and actions of one type, as stored experiences write them. */
export interface PTADictionaryDeclaration {
  /** The type, "container" for what all types fall back to, or "behavior" for a table that types list. */
  type: string;
  /** The stored format's name of the type, where it differs. */
  oldType?: string;
  properties?: NameTable;
  /** The members of a property's value. */
  subProperties?: NameTable;
  triggers?: NameTable;
  actions?: ActionTable;
  /** Tables of type "behavior" whose names the type takes in: its own win, then those listed earlier. */
  behaviors?: readonly PTADictionaryDeclaration[];
}

/** Registers the stored names of a type. The class it stands on is only a marker. */
export function PTADictionary(declaration: PTADictionaryDeclaration): ClassDecorator {
  return () => {
    PTADictionaryService.register(declaration);
  };
}
