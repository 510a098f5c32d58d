import type { MediaElement } from '../../loading/download/hcms-media';
import type { Variation } from './hcms-variant-wrapper';

// What the player relies on in the manifests of a base of headless content.

/** Any other type is a text. */
export enum EHCMSValueType {
  NumberType = 'number',
  BoolType = 'boolean',
  ColorType = 'color',
  LongTextType = 'longText',
  DateType = 'dateTime',
}

export const mediaType = 'media';
export const groupComponentType = 'group_component';
export const collectionComponentType = 'collection_component';

export interface PropertyRecord {
  id: string;
  name?: string;
  valueType?: string;
}

export interface ComponentRecord {
  id: string;
  name?: string;
  componentType: string;
  subProperties?: PropertyRecord[] | null;
  subComponents?: ComponentRecord[] | null;
}

export interface VariantRecord {
  id: string;
  name: string;
  variations?: Variation[] | null;
}

/** Names the variations, and the items, to which a record belongs. */
export interface PlacedRecord {
  pathRequest?: { type: string; item: { id: string } }[] | null;
}

export interface ItemRecord extends PlacedRecord {
  id: string;
  index: number;
  collectionUid?: string;
  /** Its collection. */
  component?: { id: string } | null;
}

/** One value of one property. */
export interface ElementRecord extends PlacedRecord, Partial<MediaElement> {
  type?: string;
  value?: unknown;
  property?: { id: string } | null;
  /** From the base down to the property. */
  idPath?: string[] | null;
}

export function isMedia(record: ElementRecord): record is ElementRecord & MediaElement {
  return record.type === mediaType && Boolean(record.media);
}
