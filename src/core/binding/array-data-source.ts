import { Inject } from '../declaration/behavior-injection';
import { type DataReply, DefaultDataSource, replyWith } from './data-source';
import { replaceData } from './replace-data';
import { SchemaWrapper } from './schema-wrapper';

export interface ArrayDataSource extends DefaultDataSource {}

/** Holds a list as one wrapper for each item, through which collections can page. */
@Inject({ behaviors: [DefaultDataSource] })
export class ArrayDataSource extends SchemaWrapper {
  static readonly className: string = 'ArrayDataSource';

  reading = 0;
  #items: SchemaWrapper[] = [];

  getWrapper(position: number): SchemaWrapper | undefined {
    return this.#items[position];
  }

  /** Items keep their wrappers by position, so that what is bound to them follows. */
  update(data: unknown): void {
    if (!Array.isArray(data)) {
      return;
    }
    this.reading++;
    this.#items.splice(data.length).forEach((dropped) => {
      dropped.release();
    });
    data.forEach((value, position) => {
      this.#items[position] ??= this.protocol.generateWrapper(this.schema.items);
      replaceData(this.#items[position], value);
    });
    this.notifySubscribers();
  }

  override replaceData(data: unknown): void {
    this.update(Array.isArray(data) ? data : []);
  }

  override release(): void {
    super.release();
    this.#items.forEach((item) => {
      item.release();
    });
  }

  _requestItems(start: number, count: number): DataReply {
    return replyWith(this.#items, start, count);
  }
}
