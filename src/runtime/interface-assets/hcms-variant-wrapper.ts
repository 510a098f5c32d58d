import { Wrapper } from '../../core/binding/wrapper';

export interface Variation {
  id: string | number;
  name: string;
}

/** The choice among the variations of a base, such as its languages. Its data is the chosen name. */
export class HCMSVariantWrapper extends Wrapper {
  static readonly className: string = 'HCMSVariantWrapper';

  readonly #namesById: Map<unknown, string>;
  #selectedId: unknown;

  constructor(variations: readonly Variation[], selectedName?: unknown) {
    super();
    this.#namesById = new Map(variations.map(({ id, name }) => [id, name]));
    this.#select(this.#findByName(selectedName) ?? variations.at(0)?.id);
  }

  hasVariationSelected(id: Variation['id']): boolean {
    return id === this.#selectedId;
  }

  /** Answers whether another variation is selected now. */
  update(idOrName: unknown): boolean {
    const formerId = this.#selectedId;
    this.#select(this.#namesById.has(idOrName) ? idOrName : this.#findByName(idOrName));
    return this.#selectedId !== formerId;
  }

  canConvertTo(): boolean {
    return true;
  }

  convertTo(): unknown {
    return this.wrappedData;
  }

  override toString(): string {
    return this.wrappedData as string;
  }

  override dispose(): void {
    this.#namesById.clear();
    super.dispose();
  }

  /** Of several with that name, the last. */
  #findByName(wanted: unknown): unknown {
    return [...this.#namesById].filter(([, name]) => name === wanted).at(-1)?.[0];
  }

  #select(id: unknown): void {
    if (id !== undefined) {
      this.#selectedId = id;
      this.wrappedData = this.#namesById.get(id);
    }
  }
}
