/**
 * An ordered list of listeners. A delivery calls those that were subscribed when it began and have not
 * been removed since. It needs no copy: adding only appends, and removing replaces the list.
 */
export class ListenerList<Arguments extends unknown[]> {
  private listeners: ((...args: Arguments) => void)[] = [];

  get size(): number {
    return this.listeners.length;
  }

  add(listener: (...args: Arguments) => void): void {
    if (this.listeners.length === 0) {
      // Most lists never get a second one, and the first push would reserve room for many.
      this.listeners = [listener];
    } else {
      this.listeners.push(listener);
    }
  }

  removeFirst(listener: (...args: Arguments) => void): void {
    const index = this.listeners.indexOf(listener);
    if (index >= 0) {
      this.listeners = this.listeners.slice();
      this.listeners.splice(index, 1);
    }
  }

  removeAll(listener: (...args: Arguments) => void): void {
    while (this.listeners.includes(listener)) {
      this.removeFirst(listener);
    }
  }

  clear(): void {
    this.listeners = [];
  }

  deliver(...args: Arguments): void {
    const subscribed = this.listeners;
    for (let index = 0, count = subscribed.length; index < count; index++) {
      const listener = subscribed[index];
      if (this.listeners === subscribed || this.listeners.includes(listener)) {
        listener(...args);
      }
    }
  }
}

/** Listener lists by key; a key is kept only while it has a listener. */
export class ListenerMap<Key, Arguments extends unknown[]> {
  private readonly lists = new Map<Key, ListenerList<Arguments>>();

  get size(): number {
    return this.lists.size;
  }

  add(key: Key, listener: (...args: Arguments) => void): void {
    let list = this.lists.get(key);
    if (!list) {
      list = new ListenerList();
      this.lists.set(key, list);
    }
    list.add(listener);
  }

  removeAll(key: Key, listener: (...args: Arguments) => void): void {
    const list = this.lists.get(key);
    list?.removeAll(listener);
    if (list?.size === 0) {
      this.lists.delete(key);
    }
  }

  deliver(key: Key, ...args: Arguments): void {
    this.lists.get(key)?.deliver(...args);
  }

  clear(): void {
    this.lists.forEach((list) => {
      list.clear();
    });
    this.lists.clear();
  }
}
