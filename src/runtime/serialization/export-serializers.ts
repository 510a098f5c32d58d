/*
 * Prints element JSON to the console as a whole tree, as a flat list of records, or scene by
 * scene. `export` cleans a copy and prints each part that the subclass's `split` returns. The
 * layouts that take children out of their parent leave names in their place.
 */
import type {
  ElementConfiguration,
  ElementJson,
  ExperienceConfiguration,
} from '../../core/element-json/records';

/** Prints element JSON in one of its layouts, for whoever looks for a fault. */
export abstract class ExportSerializer {
  export(json: ElementJson): void {
    // Cleaning deletes fields in place, so it needs a deep copy to spare the caller's records.
    const copy = JSON.parse(JSON.stringify(json)) as ElementConfiguration;
    this._cleanIdentifiers(copy);
    for (const part of this.split(copy)) {
      console.log(JSON.stringify(part));
    }
  }

  _cleanIdentifiers(json: unknown): void {
    if (Array.isArray(json)) {
      json.forEach((entry) => this._cleanIdentifiers(entry));
    } else if (isRecord(json)) {
      delete json.korvelId;
      // Without children this passes undefined, which fits neither branch and ends the recursion.
      this._cleanIdentifiers(childrenOf(json));
    }
  }

  /** What is printed, a line for each. */
  protected abstract split(json: ElementConfiguration): unknown[];
}

export class OneFileExportSerializer extends ExportSerializer {
  protected split(json: ElementConfiguration): unknown[] {
    return [json];
  }
}

export class FlatExportSerializer extends ExportSerializer {
  /** Data feeds have no name, and stay where they are. */
  _flatChildren(json: ElementConfiguration): ElementConfiguration[] {
    const children = childrenOf(json);
    if (!children) {
      return [json];
    }
    const items = children.map((child) => (isElementRecord(child) ? child.name : child));
    // Parents precede their descendants: an experience with scene A, which holds b, gives the
    // experience with items ['A'], A with ['b'], then b.
    const descendants = children
      .filter(isElementRecord)
      .flatMap((child) => this._flatChildren(child));
    return [withItems(json, items), ...descendants];
  }

  protected split(json: ElementConfiguration): unknown[] {
    // The extra array makes the whole list one part, printed on one line.
    return [this._flatChildren(json)];
  }
}

export class FileBySceneExportSerializer extends ExportSerializer {
  protected split(json: ElementConfiguration): unknown[] {
    const scenes = (childrenOf(json) ?? []).filter(isRecord);
    const fileNames = scenes.map(({ name }) => `${name}.json`);
    return [...scenes, withItems(json, fileNames)];
  }
}

/**
 * Arrays pass too, so _cleanIdentifiers has to test for them first.
 */
function isRecord(value: unknown): value is ElementConfiguration {
  return typeof value === 'object' && value !== null;
}

function isElementRecord(value: unknown): value is ElementConfiguration {
  return isRecord(value) && !('dataSource' in value);
}

/** The scenes are an experience's items in the layouts that name them. */
function childrenOf({ items, scenes }: ExperienceConfiguration): unknown[] | undefined {
  return Array.isArray(items) ? items : scenes;
}

function withItems(json: ExperienceConfiguration, items: unknown[]): ElementConfiguration {
  // JSON.stringify leaves out undefined fields, so the children are printed under `items` alone.
  return { ...json, scenes: undefined, items } as ElementConfiguration;
}
