import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright-core';

type Counts = Record<string, number>;

/** Counts what is alive in a page, from outside the player and after a collection of the garbage. */
export class Census {
  private constructor(private readonly page: Page) {}

  /** Before the page is opened, so that no timer is missed. */
  static async of(page: Page): Promise<Census> {
    await page.addInitScript(watchTimers);
    return new Census(page);
  }

  /** When the page has come to rest: touches and animations leave short timers behind. */
  async count(): Promise<Counts> {
    await this.selectScene();
    await this.outwaitShortTimers();
    let counts = await this.countNow();
    for (;;) {
      await this.selectScene();
      await this.page.waitForTimeout(1000);
      const earlier = counts;
      counts = await this.countNow();
      if (isDeepStrictEqual(counts, earlier)) return counts;
    }
  }

  /**
   * The player listens to the element that was clicked last. After a tap that changes the scene, chance
   * decides whether the click hits the old scene or the new one. This click is no touch and raises nothing.
   */
  private async selectScene(): Promise<void> {
    await this.page.evaluate(() => document.querySelector<HTMLElement>('korvel-scene')?.click());
  }

  /** The longest is that of the start, after which the player fetches its dialogs. */
  private async outwaitShortTimers(): Promise<void> {
    const short = await this.page.evaluate<number[]>(
      '[...pendingTimers].filter(([, life]) => life <= 10_000).map(([timer]) => timer)',
    );
    const isPending = `[${short.join()}].some((timer) => pendingTimers.has(timer))`;
    while (await this.page.evaluate(isPending)) await this.page.waitForTimeout(200);
  }

  private async countNow(): Promise<Counts> {
    const session = await this.page.context().newCDPSession(this.page);
    await session.send('HeapProfiler.collectGarbage');
    const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
    const root = await session.send('Runtime.evaluate', { expression: 'Object.prototype' });
    const { objects } = await session.send('Runtime.queryObjects', {
      prototypeObjectId: root.result.objectId ?? '',
    });
    const { result, exceptionDetails } = await session.send('Runtime.callFunctionOn', {
      objectId: objects.objectId,
      functionDeclaration: countObjects.toString(),
      returnByValue: true,
    });
    // Until then the session holds every object that it has found.
    await session.detach();
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return { nodes, pageListeners: jsEventListeners, ...result.value };
  }
}

/** Runs in the page, on the list of all its objects. The build renames classes, but no members. */
function countObjects(this: object[]): Counts {
  const sum = (measure: (object: object) => number | boolean) =>
    this.reduce((total, object) => total + Number(measure(object)), 0);
  const own = (object: object, member: string): unknown =>
    Object.getOwnPropertyDescriptor(object, member)?.value;
  const lengthOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);
  const isTable = (object: object) => object instanceof Map || object instanceof Set;
  return {
    views: sum((object) => own(object, 'isAssetView') !== undefined),
    identifiedObjects: sum((object) => own(object, 'korvelId') !== undefined),
    modelListeners: sum((object) => lengthOf(own(object, 'listeners'))),
    // Whatever is registered anywhere.
    tableEntries: sum((object) => isTable(object) && object.size),
    timers: (own(window, 'pendingTimers') as Map<number, number>).size,
  };
}

/** Runs in the page. */
function watchTimers(): void {
  /** With the milliseconds that each lasts. */
  const pendingTimers = new Map<number, number>();
  const { setTimeout, setInterval, clearTimeout } = window;
  const watch =
    (start: Window['setTimeout'], repeats: boolean) =>
    (callback: (...args: unknown[]) => void, delay?: number, ...args: unknown[]) => {
      const timer = start(() => {
        if (!repeats) pendingTimers.delete(timer);
        callback(...args);
      }, delay);
      pendingTimers.set(timer, repeats ? Infinity : (delay ?? 0));
      return timer;
    };
  const clear = (timer: number) => {
    pendingTimers.delete(timer);
    clearTimeout(timer);
  };
  Object.assign(window, {
    pendingTimers,
    setTimeout: watch(setTimeout, false),
    setInterval: watch(setInterval, true),
    clearTimeout: clear,
    clearInterval: clear,
  });
}
