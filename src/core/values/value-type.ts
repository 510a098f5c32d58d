/** A value class that takes part in conversion; each operation is optional. */
export interface ValueClass {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- value classes are built in their own ways
  new (...args: any[]): unknown;
  canConvertFrom?(value: unknown): boolean;
  /** The second argument is the property owner or, for `SolidColor`, a text format. */
  convertFrom?(value: unknown, ownerOrFormat?: unknown): unknown;
}

/** An enumeration of texts. Values of such a type are not converted. */
export type TextEnumeration = Readonly<Record<string, string>>;

/** What "kv:type" names: `Number`, `String`, `Boolean`, `Date`, a value class or an enumeration. */
export type ValueType =
  | NumberConstructor
  | StringConstructor
  | BooleanConstructor
  | DateConstructor
  | ValueClass
  | TextEnumeration
  // Abstract value classes, such as the base of all colours.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- see above
  | (abstract new (...args: any[]) => unknown);

/** The operations by which a value offers itself in other types. */
export interface ConvertibleValue {
  /** Whether `convertTo` gives data from outside as it came, whatever the type. */
  readonly givesRawData?: boolean;
  canConvertTo(type: ValueType): boolean;
  convertTo(type: ValueType): unknown;
}
