/**
 * An ordered list of listeners. A delivery calls those that were subscribed when it began and have not
 * been removed since. The list is copied only when it changes during a delivery.
 */
export class ListenerList<Arguments extends unknown[]> {
  private listeners: ((...args: Arguments) => void)[] = [];
  private isDelivering = false;

  get size(): number {
    return this.listeners.length;
  }

  add(listener: (...args: Arguments) => void): void {
    this.detachFromDelivery();
    this.listeners.push(listener);
  }

  removeFirst(listener: (...args: Arguments) => void): void {
    const index = this.listeners.indexOf(listener);
    if (index >= 0) {
      this.detachFromDelivery();
      this.listeners.splice(index, 1);
    }
  }

  removeAll(listener: (...args: Arguments) => void): void {
    if (this.listeners.includes(listener)) {
      this.listeners = this.listeners.filter((other) => other !== listener);
      this.isDelivering = false;
    }
  }

  clear(): void {
    this.listeners = [];
    this.isDelivering = false;
  }

  deliver(...args: Arguments): void {
    const subscribed = this.listeners;
    const wasDelivering = this.isDelivering;
    this.isDelivering = true;
    try {
      for (const listener of subscribed) {
        if (this.listeners === subscribed || this.listeners.includes(listener)) {
          listener(...args);
        }
      }
    } finally {
      if (this.listeners === subscribed) {
        this.isDelivering = wasDelivering;
      }
    }
  }

  private detachFromDelivery(): void {
    if (this.isDelivering) {
      this.listeners = this.listeners.slice();
      this.isDelivering = false;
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
