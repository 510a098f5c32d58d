import type { KorvelElement } from '../../runtime/element/korvel-element';

type Items = readonly KorvelElement[];

/**
 * Stacks the items of a layer without moving their page nodes. A node that is moved loses its scroll
 * position, its focus and the click that is under way, and a frame inside it loads anew.
 */
export class ItemStack {
  #backToFront: Items = [];
  #inPage: Items = [];
  /** None while the order in the page is the right one. */
  #levels: Map<KorvelElement, number> | undefined;

  /** Gives the order in the page: those that are drawn keep their places, and new ones follow. */
  arrange(backToFront: Items): Items {
    if (!areInSameOrder(backToFront, this.#backToFront)) {
      const levels = new Map(backToFront.map((item, level) => [item, level]));
      const staying = this.#inPage.filter((item) => levels.has(item));
      this.#backToFront = [...backToFront];
      this.#inPage = [...new Set([...staying, ...backToFront])];
      this.#levels = areInSameOrder(this.#inPage, backToFront) ? undefined : levels;
    }
    return this.#inPage;
  }

  levelOf(item: KorvelElement): number | undefined {
    return this.#levels?.get(item);
  }
}

function areInSameOrder(first: Items, second: Items): boolean {
  return first.length === second.length && first.every((item, index) => item === second[index]);
}
