import type { EElementState } from './element-state';

/**
 * The core has to recognise elements and element containers, whose classes stand above it.
 * Both classes put a brand on their prototype; the brand's value is the class itself.
 */
export const elementBrand = Symbol.for('korvel:element');
export const containerBrand = Symbol.for('korvel:container');

/** What the core reads of an element. */
export interface ElementLike {
  korvelId?: number;
  name?: string;
  type?: string;
  state: EElementState;
  parent?: ElementLike | null;
  container?: ContainerLike | null;
  dispose(): void;
}

/** What the core reads of an element container. */
export interface ContainerLike {
  korvelId?: number;
  parent?: ElementLike | null;
}

export function isElement(value: unknown): value is ElementLike {
  return typeof value === 'object' && value !== null && elementBrand in value;
}

export function isContainer(value: unknown): value is ContainerLike {
  return typeof value === 'object' && value !== null && containerBrand in value;
}

export function isKorvelCollection(value: unknown): boolean {
  return (
    typeof value === 'object' && value !== null && 'visibleItems' in value && 'sources' in value
  );
}

/** The class that declared an element's brand. */
export function elementClassOf(element: ElementLike): unknown {
  return (element as unknown as Record<symbol, unknown>)[elementBrand];
}
