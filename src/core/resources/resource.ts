import { EnvironmentService } from '../environment/environment-service';
import { isPresent } from '../utils/is-present';
import type { ValueType } from '../values/value-type';
import { type RegisteredResource, ResourceService } from './resource-service';

/** What is read of the element that shows a resource, to choose the size that fits. */
export interface PropertyOwner {
  container?: { width?: unknown; height?: unknown; transform?: unknown } | null;
  configuration?: { container?: { width?: unknown; height?: unknown } | null } | null;
}

const registeredPrefix = 'player://resources/';

const completeAddress =
  /^((file|https?|ftps?):\/\/|media:\/\/\/|data:|blob:|player:\/\/resources\/)/i;

const scaleWithTwoFactors = /scale[XY]?\((\d+\.\d+), \d+\.\d+\)/i;

/** A medium, designated by an address or by its entry in the experience's list of resources. */
export class Resource {
  static readonly className: string = 'Resource';

  /** Unsigned. */
  url: string;
  private readonly record: RegisteredResource | undefined;

  constructor(
    private readonly value: string,
    private readonly propertyOwner?: PropertyOwner | null,
  ) {
    this.record = findRecord(value);
    this.url = locate(value);
    if (this.record) {
      this.url = this.getAlternateFromPropertyOwner();
    }
  }

  static canConvertFrom(value: unknown): boolean {
    return typeof value === 'string';
  }

  static convertFrom(text: string, propertyOwner?: unknown): Resource {
    return new Resource(text, propertyOwner as PropertyOwner | undefined);
  }

  /** The text that the resource was made from. */
  getValue(): string {
    return this.value;
  }

  canConvertTo(type: ValueType): boolean {
    return type === String || type === Resource;
  }

  convertTo(type: ValueType): unknown {
    return type === String ? this.toString() : this;
  }

  /** The signed address of the size that fits the owner as it is now. */
  toString(): string {
    if (this.record && this.propertyOwner) {
      this.url = this.getAlternateFromPropertyOwner();
    }
    return ResourceService.signUrl(this.url);
  }

  /** The full-size file of a registered resource. */
  getOriginalSource(): string | null {
    return this.record?.uri ?? null;
  }

  getAlternateFromPropertyOwner(): string {
    const owner = this.propertyOwner;
    if (owner && this.record?.alternates) {
      const configured = owner.configuration?.container;
      const scale = findScale(owner.container?.transform);
      const width = scale * (Number(owner.container?.width) || Number(configured?.width));
      const height = scale * (Number(owner.container?.height) || Number(configured?.height));
      if (width && height) {
        return this.getAlternateFromSize(width, height);
      }
    }
    return this.getOriginalSource() ?? this.url;
  }

  /** The smallest file that covers the box, or the full-size one. */
  getAlternateFromSize(width: number, height: number): string {
    const getExcess = (size: { width?: number; height?: number } | null | undefined) => {
      // Not-a-number, when the size isn't known: that file never wins.
      const excess = Number(size?.width) - width + (Number(size?.height) - height);
      return excess < 0 ? Infinity : excess;
    };
    let best = this.record;
    let smallestExcess = getExcess(best?.properties);
    for (const alternate of this.record?.alternates ?? []) {
      const excess = getExcess(alternate);
      if (excess < smallestExcess) {
        best = alternate;
        smallestExcess = excess;
      }
    }
    return best?.uri ?? this.url;
  }
}

function findRecord(text: string): RegisteredResource | undefined {
  const identifier = text.startsWith(registeredPrefix)
    ? parseInt(text.slice(registeredPrefix.length), 10)
    : NaN;
  return ResourceService.getResource(identifier);
}

function locate(text: string): string {
  const isBesideExperience =
    text !== '' && !completeAddress.test(text) && !text.startsWith('assets/');
  return isBesideExperience ? EnvironmentService.traits.contentPrefix + text : text;
}

/** Views may store a style that they trust instead of a text; its text form contains the style. */
function findScale(transform: unknown): number {
  const scale = isPresent(transform) ? scaleWithTwoFactors.exec(String(transform)) : null;
  return scale ? Number(scale[1]) : 1;
}
