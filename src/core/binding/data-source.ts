import { ListenerList } from '../observation/listener-list';

export interface DataReply {
  requestedItems: unknown[];
  /** The number of items in the whole source; -1 for a source without end. */
  totalItems: number;
}

/** Anything that hands out data items in parts and tells when they have changed. */
export interface DataSource {
  /** A count of -1 asks for all items from the start on. */
  requestItems(start: number, count: number, filter?: unknown): Promise<DataReply>;
  filter(filter: unknown): void;
  loadNextPage(): void;
  subscribe(listener: () => void): void;
  unsubscribe(listener: () => void): void;
  /** Changes when the data has been read anew, unlike after a filter or a sort. */
  readonly reading?: number;
}

export function isDataSource(value: unknown): value is DataSource {
  const source = value as DataSource | null | undefined;
  return typeof source?.requestItems === 'function' && typeof source.filter === 'function';
}

/** What data sources have in common. The class that uses it supplies `_requestItems`. */
export class DefaultDataSource implements DataSource {
  static readonly className: string = 'DefaultDataSource';

  /** Made with the first subscriber: behaviours cannot hand a list of listeners to their class. */
  _subscribers?: ListenerList<[]>;

  subscribe(listener: () => void): void {
    this._subscribers ??= new ListenerList();
    this._subscribers.add(listener);
  }

  unsubscribe(listener: () => void): void {
    this._subscribers?.removeFirst(listener);
  }

  notifySubscribers(): void {
    this._subscribers?.deliver();
  }

  async requestItems(start: number, count: number, filter?: unknown): Promise<DataReply> {
    return (
      (await this._requestItems(start, count, filter)) ?? { requestedItems: [], totalItems: 0 }
    );
  }

  filter(_filter: unknown): void {
    throw new Error('Method not implemented.');
  }

  loadNextPage(): void {
    throw new Error('Method not implemented.');
  }

  _requestItems(
    _start: number,
    _count: number,
    _filter?: unknown,
  ): Promise<DataReply | undefined> | DataReply | undefined {
    throw new Error(
      'Method not implemented and should be implemented by class being injected with DataSource behaviors.',
    );
  }
}

/** Part of a list; a negative count means all to the end. */
export function replyWith(items: readonly unknown[], start: number, count: number): DataReply {
  return {
    requestedItems: items.slice(start, count < 0 ? undefined : start + count),
    totalItems: items.length,
  };
}
