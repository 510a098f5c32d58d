import { Watchable } from '../observation/watchable';
import { isSameValue } from '../utils/same-value';

/** What a data feed gives each generated item: the scope of its elements and its entry of the data. */
export class BindingContext extends Watchable {
  #data: unknown;
  #isMoving = false;

  constructor(
    /** The template's configuration identifier, "-", and the item's own identifier. */
    readonly scope: string,
    data: unknown = null,
  ) {
    super();
    this.#data = data;
  }

  get data(): unknown {
    return this.#data;
  }

  /** Whether the entry that is just coming is the former one in another wrapper. */
  get isMoving(): boolean {
    return this.#isMoving;
  }

  set data(data: unknown) {
    if (!isSameValue(this.#data, data)) {
      this.#data = data;
      this.notifyPropertyChanged('data', data);
    }
  }

  /** Takes the same entry from where it stands now. */
  follow(data: unknown): void {
    this.#isMoving = true;
    try {
      this.data = data;
    } finally {
      this.#isMoving = false;
    }
  }
}
