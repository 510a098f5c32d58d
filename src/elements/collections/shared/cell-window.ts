import { LoggerService } from '../../../core/logging/logger-service';
import type { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import type { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * The items of a collection that exist, each with its index among all. One window is asked for at a time:
 * a flick passes more of them than slow data could answer.
 */
export class CellWindow {
  indices = new Map<KorvelElement, number>();

  #wanted = { start: 0, count: 0 };
  #isWaiting = false;
  #isEnded = false;

  constructor(
    private readonly collection: KorvelCollection,
    private readonly onChanged: () => void,
  ) {}

  moveTo(wanted: { start: number; count: number }): void {
    if (wanted.start !== this.#wanted.start || wanted.count !== this.#wanted.count) {
      this.#wanted = wanted;
      if (!this.#isWaiting) {
        void this.#request();
      }
    }
  }

  /** After a change of the visible items. */
  recount(): void {
    if (!this.#isEnded) {
      this.indices = this.collection.indexVisibleItems();
      this.onChanged();
    }
  }

  end(): void {
    this.#isEnded = true;
  }

  async #request(): Promise<void> {
    const asked = this.#wanted;
    this.#isWaiting = true;
    try {
      await this.collection.requestItems(asked.start, asked.count);
    } catch (failure) {
      LoggerService.error(
        'player',
        `Fail to show the items of '${this.collection.name}'.`,
        failure,
      );
    }
    this.#isWaiting = false;
    this.recount();
    if (asked !== this.#wanted && !this.#isWaiting && !this.#isEnded) {
      void this.#request();
    }
  }
}
