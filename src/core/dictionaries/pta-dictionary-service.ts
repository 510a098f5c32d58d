import { encodeStep } from '../binding/binding-text';
import { isPresent } from '../utils/is-present';
import type {
  ActionNames,
  ActionTable,
  NameTable,
  PTADictionaryDeclaration,
} from './pta-dictionary';

/** A record without prototype, since the names looked up in it come from stored experiences. */
type TablesByType<Table> = Record<string, Table | undefined>;

interface StoredAction {
  name: string;
  type?: string;
}

interface StoredParameter {
  paramName: string;
  value?: unknown;
  /** The trigger argument that gives the value. */
  argumentName?: string;
}

interface NewAction {
  name: string;
  parameters?: Record<string, unknown>;
}

/** Translates the names of the stored format into those of the player's own classes. */
export class PTADictionaryService {
  static readonly OldTypeDictionary = Object.create(null) as TablesByType<string>;
  /** Members of property values stand under the type followed by ".subProperties". */
  static readonly PropertiesDictionary = Object.create(null) as TablesByType<NameTable>;
  static readonly TriggersDictionary = Object.create(null) as TablesByType<NameTable>;
  static readonly ActionsDictionary = Object.create(null) as TablesByType<ActionTable>;

  static register(declaration: PTADictionaryDeclaration): void {
    const { type, oldType, behaviors = [] } = declaration;
    if (type === 'behavior') {
      return;
    }
    const tables = [declaration, ...behaviors];
    const subProperties = merge(tables.map((table) => table.subProperties));
    this.PropertiesDictionary[type] = merge(tables.map((table) => table.properties));
    this.PropertiesDictionary[`${type}.subProperties`] =
      subProperties && Object.keys(subProperties).length > 0 ? subProperties : undefined;
    this.TriggersDictionary[type] = merge(tables.map((table) => table.triggers));
    this.ActionsDictionary[type] = merge(tables.map((table) => table.actions));
    if (oldType) {
      this.OldTypeDictionary[oldType] = type;
    }
  }

  /**
   * The letter case of the stored name does not matter. What has no container, such as an interface asset,
   * doesn't fall back to the names of containers.
   */
  static convertProperty(name: string, type: string, hasContainer = true): string {
    const ofType = this.PropertiesDictionary[type];
    if (!ofType) {
      return name;
    }
    const ofContainers = hasContainer ? this.PropertiesDictionary['container'] : undefined;
    const key = name.toLowerCase();
    return findByLowerCase(ofType, key) ?? findByLowerCase(ofContainers, key) ?? name;
  }

  /** Completes the new action from the stored one: its name and its parameters. */
  static convertAction<Action extends NewAction>(
    action: Action,
    stored: StoredAction,
    type: string,
    parameters: readonly StoredParameter[],
    hasContainer = true,
  ): Action {
    const names = this.findActionNames(stored, type, hasContainer);
    if (names?.name) {
      action.name = names.name;
    }
    const values = (action.parameters ??= {});
    // These names come from outside, and may hold points: a column "No.", say.
    const hasWholeNames =
      type === 'Rest' || (type === 'Excel' && ['addRow', 'updateRow'].includes(action.name));
    for (const { paramName, value, argumentName } of parameters) {
      const name = translate(names?.parameters, paramName);
      const path = hasWholeNames ? [name] : name.split('.');
      if (isPresent(argumentName)) {
        storeAt(
          values,
          path,
          bindArgument(argumentName, translate(names?.parameters, argumentName)),
        );
      } else {
        const isScene = action.name === 'goToScene' && name === 'sceneName';
        storeAt(values, path, isScene ? completeSceneReference(value) : value);
      }
    }
    return action;
  }

  static convertOldType(name: string): string {
    return this.OldTypeDictionary[name] ?? name;
  }

  /** For external assets and shared contract domains, which are named like types. */
  static convertExternalAssetName(name: string): string {
    return this.convertOldType(name);
  }

  private static findActionNames(
    { name, type: kind }: StoredAction,
    type: string,
    hasContainer: boolean,
  ) {
    // On a container this action opens the container's own element, whatever the element's type.
    const isOfContainer = name === 'openItem' && kind === 'Container';
    const ofType = isOfContainer ? undefined : this.ActionsDictionary[type]?.[name];
    return ofType ?? (hasContainer ? this.ActionsDictionary['container']?.[name] : undefined);
  }
}

/**
 * Merges the table of a type and those of its behaviors; entries of earlier ones win. Nothing when a
 * type without behaviors has no table of the kind: its names then don't fall back to the container's.
 */
function merge<Table extends NameTable | ActionTable>(
  tables: readonly (Table | undefined)[],
): Table | undefined {
  return tables.some(isPresent) || tables.length > 1
    ? (Object.assign(Object.create(null) as object, ...[...tables].reverse()) as Table)
    : undefined;
}

/** The names of each table by their lower-case form: large experiences ask for them very often. */
const lowerCaseTables = new WeakMap<NameTable, Map<string, string>>();

function findByLowerCase(table: NameTable | undefined, key: string): string | undefined {
  if (!table) {
    return undefined;
  }
  let names = lowerCaseTables.get(table);
  if (!names) {
    // The first of several entries that differ only in letter case wins.
    const entries = Object.entries(table).reverse();
    names = new Map(entries.map(([stored, own]) => [stored.toLowerCase(), own]));
    lowerCaseTables.set(table, names);
  }
  return names.get(key);
}

function translate(table: ActionNames['parameters'], name: string): string {
  return table && Object.hasOwn(table, name) ? table[name] : name;
}

/** Only the trigger knows whether its argument is called as it is stored, or as the action calls it. */
function bindArgument(stored: string, renamed: string): string {
  const names = renamed === stored ? [stored] : [stored, renamed];
  return `player://trigger/${names.map(encodeStep).join('/')}`;
}

/** A reference to a scene stands for the scene's name. */
function completeSceneReference(value: unknown): unknown {
  return typeof value === 'string' && value.endsWith('/') ? `${value}name` : value;
}

function storeAt(values: Record<string, unknown>, path: readonly string[], value: unknown): void {
  // The file gives the names, and this one would replace the prototype of a record.
  if (path.includes('__proto__')) {
    return;
  }
  let place = values;
  for (const step of path.slice(0, -1)) {
    const inner = Object.hasOwn(place, step) ? place[step] : undefined;
    place = place[step] = (typeof inner === 'object' && inner !== null ? inner : {}) as Record<
      string,
      unknown
    >;
  }
  place[path[path.length - 1]] = value;
}
