import { md5 } from '../../src/core/utils/md5';
import type {
  ComponentRecord,
  ElementRecord,
  ItemRecord,
} from '../../src/runtime/interface-assets/hcms-records';
import type { Files } from './publication';

export interface Medium {
  /** With its ending. That of a long text is "txt". */
  fileName: string;
  content: string | Uint8Array;
}

type Value = string | number | boolean | Medium;

/** By property: one value, or one for each variation that has any. */
type Values = Record<string, Value | { byVariation: Record<string, Value> }>;

/** A collection when it has `items`, else a group. */
interface Component {
  /** The value types. */
  properties: Record<string, string>;
  values?: Values;
  items?: Record<string, Values>;
}

/** A base from a few lines. Its keys are identifiers; the names are the same in capitals. */
export interface BaseContent {
  /** The variations of each. */
  variants?: Record<string, string[]>;
  components: Record<string, Component>;
}

const named = (id: string) => ({ id, name: id.toUpperCase() });
const step = (type: string, id: string) => ({ type, item: { id } });

/** A base as the content service publishes it. */
export class BasePublication {
  /** By their paths on the host of the content files. */
  readonly files: Files = {};
  readonly manifests: { type: string; stage: string; key: string }[];

  private readonly elements: ElementRecord[] = [];
  private readonly items: ItemRecord[] = [];

  constructor(
    private readonly baseId: string,
    { variants = {}, components }: BaseContent,
  ) {
    const documents = {
      Component: { components: Object.entries(components).map((entry) => this.add(...entry)) },
      Variant: Object.entries(variants).map(([id, variations]) => ({
        ...named(id),
        variations: variations.map(named),
      })),
      Item: this.items,
      Element: this.elements,
    };
    this.manifests = Object.entries(documents).map(([type, document]) => {
      const text = JSON.stringify(document);
      // A player takes a path that it knows for a manifest that it has.
      const key = `bases/${baseId}/Manifests/${md5(text)}-${type}.json`;
      this.files[key] = text;
      return { type, stage: 'published', key };
    });
  }

  private add(id: string, { properties, values = {}, items }: Component): ComponentRecord {
    this.addValues(values, properties, id);
    Object.entries(items ?? {}).forEach(([itemId, itemValues], index) => {
      this.items.push({ id: itemId, index, collectionUid: `uid-${itemId}`, component: { id } });
      this.addValues(itemValues, properties, id, itemId);
    });
    return {
      ...named(id),
      componentType: items ? 'collection_component' : 'group_component',
      subProperties: Object.entries(properties).map(([key, valueType]) => ({
        ...named(key),
        valueType,
      })),
      subComponents: [],
    };
  }

  private addValues(
    values: Values,
    types: Record<string, string>,
    componentId: string,
    ...itemIds: string[]
  ): void {
    for (const [id, given] of Object.entries(values)) {
      const isVaried = typeof given === 'object' && 'byVariation' in given;
      for (const [variation, value] of Object.entries(
        isVaried ? given.byVariation : { '': given },
      )) {
        this.elements.push({
          elementType: types[id],
          property: { id },
          idPath: [this.baseId, componentId, ...itemIds, id],
          pathRequest: [
            ...(isVaried ? [step('Variation', variation)] : []),
            ...itemIds.map((itemId) => step('Item', itemId)),
          ],
          ...(typeof value === 'object' ? this.addMedium(value) : { value }),
        });
      }
    }
  }

  private addMedium({ fileName: fullName, content }: Medium): ElementRecord {
    const mediaId = md5(String(content));
    const point = fullName.lastIndexOf('.');
    const names = { fileName: fullName.slice(0, point), fileExtension: fullName.slice(point + 1) };
    const size = new Blob([content as BlobPart]).size;
    this.files[`bases/${this.baseId}/media/files/${mediaId}/${fullName}`] = content;
    return {
      type: 'media',
      media: { mediaId, size, bucketName: 'bases', category: 'files', ...names },
    };
  }
}
