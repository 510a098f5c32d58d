/*
 * Answers requests with slices of a list held in memory and tells subscribers when another list
 * takes its place.
 */
import { type DataReply, DefaultDataSource, replyWith } from './data-source';

/** Bindings may store null. */
type Objects = readonly unknown[] | null | undefined;

/** Serves a plain list of records. */
export class ObjectsDataSource extends DefaultDataSource {
  static override readonly className: string = 'ObjectsDataSource';

  reading = 0;
  #objects: Objects;

  constructor(objects: Objects = []) {
    super();
    this.#objects = objects;
  }

  get objects(): Objects {
    return this.#objects;
  }

  set objects(objects: Objects) {
    // A list changed in place is still the same object and passes unnoticed here; calling update()
    // tells the subscribers then, without raising reading.
    if (objects !== this.#objects) {
      this.#objects = objects;
      this.reading++;
      this.update();
    }
  }

  update(): void {
    this.notifySubscribers();
  }

  override _requestItems(start: number, count: number): DataReply {
    return replyWith(this.#objects ?? [], start, count);
  }
}
