import { Watchable } from '../observation/watchable';
import { isSameValue } from '../utils/same-value';

/** What a data feed gives each generated item: the scope of its elements and its entry of the data. */
export class BindingContext extends Watchable {
  #data: unknown;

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

  set data(data: unknown) {
    if (!isSameValue(this.#data, data)) {
      this.#data = data;
      this.notifyPropertyChanged('data', data);
    }
  }
}
