import { ListenerList } from './listener-list';

/** A list that reports added and removed items. */
export class ObservableArray<T> {
  private items: T[];
  private readonly added = new ListenerList<[T]>();
  private readonly removed = new ListenerList<[T]>();

  constructor(items: readonly T[] = []) {
    this.items = [...items];
  }

  /**
   * The current list itself: it sees later insertions and removals in place, but not the replacement
   * made by `addItem`, `addRange` and `clearItems`.
   */
  toArray(): T[] {
    return this.items;
  }

  get count(): number {
    return this.items.length;
  }

  getItem(index: number): T | undefined {
    return this.items[index];
  }

  setItem(index: number, item: T): void {
    if (index >= 0 && index < this.items.length) {
      this.items[index] = item;
    }
  }

  addItem(item: T): void {
    this.items = [...this.items, item];
    this.raiseItemAdded(item);
  }

  insertItem(index: number, item: T): void {
    if (index === this.items.length) {
      this.addItem(item);
    } else if (index >= 0 && index < this.items.length) {
      this.items.splice(index, 0, item);
      this.raiseItemAdded(item);
    } else {
      console.warn(`Cannot insert item at position "${index}" because it is out of range`);
    }
  }

  addRange(items: readonly T[]): void {
    this.items = [...this.items, ...items];
    for (const item of items) {
      this.raiseItemAdded(item);
    }
  }

  removeItem(item: T): void {
    this.removeAt(this.items.indexOf(item));
  }

  removeAt(index: number): void {
    if (index >= 0 && index < this.items.length) {
      const [item] = this.items.splice(index, 1);
      this.raiseItemRemoved(item);
    } else {
      console.warn(`Cannot remove item at position "${index}" because it is out of range`);
    }
  }

  splice(start: number, deleteCount: number, ...items: T[]): void {
    for (let count = 0; count < deleteCount; count++) {
      this.removeAt(start);
    }
    items.forEach((item, offset) => {
      this.insertItem(start + offset, item);
    });
  }

  contains(item: T): boolean {
    return this.items.includes(item);
  }

  indexOf(item: T): number {
    return this.items.indexOf(item);
  }

  firstOrDefault(): T | undefined {
    return this.items[0];
  }

  clearItems(): void {
    const cleared = this.items;
    this.items = [];
    for (const item of cleared) {
      this.raiseItemRemoved(item);
    }
  }

  forEach(visit: (item: T) => void): void {
    this.items.forEach((item) => {
      visit(item);
    });
  }

  where(predicate: (item: T) => boolean): ObservableArray<T> {
    return new ObservableArray(this.items.filter((item) => predicate(item)));
  }

  subscribeToItemAdded(listener: (item: T) => void): void {
    this.added.add(listener);
  }

  unsubscribeFromItemAdded(listener: (item: T) => void): void {
    this.added.removeFirst(listener);
  }

  subscribeToItemRemoved(listener: (item: T) => void): void {
    this.removed.add(listener);
  }

  unsubscribeFromItemRemoved(listener: (item: T) => void): void {
    this.removed.removeFirst(listener);
  }

  raiseItemAdded(item: T): void {
    this.added.deliver(item);
  }

  raiseItemRemoved(item: T): void {
    this.removed.deliver(item);
  }
}
