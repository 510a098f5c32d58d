/*
 * Holds one property value of a base and converts it to what a binding asks for. `update` sorts
 * incoming records: plain values, colours and dates are stored at once, while media go through a
 * lookup that may finish late. The identifier of the current medium links these paths, since an
 * answer counts only while its medium is still the current one.
 */
import { Wrapper } from '../../core/binding/wrapper';
import { Resource } from '../../core/resources/resource';
import { isPresent } from '../../core/utils/is-present';
import { isSameRecord } from '../../core/utils/same-record';
import { ColorTextFormat, SolidColor } from '../../core/values/color';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { ValueType } from '../../core/values/value-type';
import { isLongText, type MediaElement } from '../../loading/download/hcms-media';
import { HCMSMediasService } from '../../loading/download/hcms-medias-service';
import { EHCMSValueType, type ElementRecord, isMedia } from './hcms-records';
import { HCMSResource } from './hcms-resource';

export interface BaseProtocol {
  getBaseId(): string;
}

/**
 * The length of a date without a time, such as '2024-05-01'.
 */
const dateOnlyLength = 10;

/** The value of one property of a base. */
export class HCMSValueWrapper extends Wrapper {
  static readonly className: string = 'HCMSValueWrapper';

  readonly #protocol: BaseProtocol;
  readonly #valueType: string | undefined;
  /** By media identifier. Most values never are media. */
  #mediaValues: Map<string, string> | undefined;
  #currentMediaId: string | undefined;
  #fileName: string | undefined;
  /**
   * Turns false with the first date that comes without a time, and stays so.
   */
  #includeTimeField = true;

  constructor(protocol: BaseProtocol, valueType?: string) {
    super();
    this.#protocol = protocol;
    this.#valueType = valueType;
    this.wrappedData = valueType === EHCMSValueType.BoolType ? false : '';
  }

  /** Only a medium takes time; the others have their value at once. */
  update(record: ElementRecord): void | Promise<void> {
    if (isMedia(record)) {
      return this.#takeMedium(record);
    }
    // A lookup still under way must not overwrite the plain value that follows it.
    this.#currentMediaId = undefined;
    const { value } = record;
    if (this.#valueType === EHCMSValueType.ColorType) {
      // An empty or unreadable colour leaves the former one in place.
      if (value && SolidColor.canConvertFrom(value)) {
        this.#take(SolidColor.convertFrom(value, ColorTextFormat.HexRGBA));
      }
    } else if (this.#valueType === EHCMSValueType.DateType) {
      this.#takeDate(value);
    } else {
      this.wrappedData = value;
    }
  }

  getType(): ValueType {
    switch (this.#valueType) {
      case EHCMSValueType.NumberType:
        return Number;
      case EHCMSValueType.BoolType:
        return Boolean;
      case EHCMSValueType.ColorType:
        return SolidColor;
      case EHCMSValueType.DateType:
        return Date;
      default:
        return String;
    }
  }

  canConvertTo(): boolean {
    return true;
  }

  convertTo(type: ValueType): unknown {
    const data = this.wrappedData;
    switch (type) {
      case String:
        return this.toString();
      case Boolean:
        return Boolean(data);
      case Number:
        // Text that is no number gives the smallest positive number instead of NaN; '12' gives 12
        // and the empty text 0.
        return Number.isNaN(Number(data)) ? Number.MIN_VALUE : Number(data);
      case Resource:
        return new HCMSResource(String(data ?? ''), this.#protocol.getBaseId());
      default:
        return TypeConversionService.convert(data, type);
    }
  }

  /**
   * A file is shown by its name, since its data is a path.
   */
  override toString(): string {
    const data = this.wrappedData;
    if (this.#fileName) {
      return this.#fileName;
    }
    if (this.#valueType === EHCMSValueType.BoolType) {
      return String(Boolean(data));
    }
    const text = String(TypeConversionService.convert(data, String) ?? '');
    return this.#includeTimeField ? text : text.slice(0, dateOnlyLength);
  }

  override dispose(): void {
    // A lookup that ends after the disposal finds no current medium and changes nothing.
    this.#currentMediaId = undefined;
    super.dispose();
  }

  #takeDate(value: unknown): void {
    // `new Date(null)` would be the start of 1970, so a missing value is made an invalid date,
    // which is then ignored.
    const date = new Date(isPresent(value) ? (value as string | number) : NaN);
    if (!Number.isNaN(date.getTime())) {
      this.#includeTimeField &&= typeof value !== 'string' || value.length !== dateOnlyLength;
      this.#take(date);
    }
  }

  #take(data: Date | SolidColor): void {
    // A newly converted date or colour is another object even when it is equal, so it is compared
    // by content to avoid a needless change.
    if (!isSameRecord(data, this.wrappedData)) {
      this.wrappedData = data;
    }
  }

  async #takeMedium(element: MediaElement): Promise<void> {
    const { mediaId } = element.media;
    const values = (this.#mediaValues ??= new Map<string, string>());
    this.#currentMediaId = mediaId;
    // Shows what an earlier lookup found, if anything, so that a known medium appears without
    // waiting.
    this.#showMedium(element, values.get(mediaId));
    // A file is looked up again: one that failed or was renamed has another path after the next download.
    if (!isLongText(element) || !values.has(mediaId)) {
      const baseId = this.#protocol.getBaseId();
      const value = await (isLongText(element)
        ? HCMSMediasService.getLongTextValue(baseId, element)
        : HCMSMediasService.getMediaPath(baseId, element));
      if (value !== undefined) {
        // Kept even if another medium has become current meanwhile, ready for when this one
        // returns.
        values.set(mediaId, value);
        this.#showMedium(element, value);
      }
    }
  }

  #showMedium(element: MediaElement, value: string | undefined): void {
    const { mediaId, fileName, fileExtension } = element.media;
    if (value !== undefined && mediaId === this.#currentMediaId) {
      // A long text is its own text; a file name left from before would hide it in `toString`.
      this.#fileName = isLongText(element) ? undefined : `${fileName}.${fileExtension}`;
      this.wrappedData = value;
    }
  }
}
