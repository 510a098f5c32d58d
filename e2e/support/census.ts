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
    await this.page.evaluate('runShortTimers()');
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

  private async countNow(): Promise<Counts> {
    const session = await this.page.context().newCDPSession(this.page);
    // The first collection leaves page nodes whose wrappers it has just freed.
    for (let time = 0; time < 2; time++) await session.send('HeapProfiler.collectGarbage');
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
    timers: (own(window, 'pendingTimers') as Map<number, object>).size,
  };
}

/** Runs in the page. */
function watchTimers(): void {
  const pendingTimers = new Map<number, { milliseconds: number; run: () => void }>();
  const { setTimeout, setInterval, clearTimeout } = window;
  const watch =
    (start: Window['setTimeout'], repeats: boolean) =>
    (callback: (...args: unknown[]) => void, delay?: number, ...args: unknown[]) => {
      const run = () => {
        if (!repeats) pendingTimers.delete(timer);
        callback(...args);
      };
      const timer = start(run, delay);
      pendingTimers.set(timer, { milliseconds: repeats ? Infinity : (delay ?? 0), run });
      return timer;
    };
  const clear = (timer: number) => {
    pendingTimers.delete(timer);
    clearTimeout(timer);
  };
  /** The longest is that of the start, after which the player fetches its dialogs. */
  const runShortTimers = () => {
    for (const [timer, { milliseconds, run }] of [...pendingTimers]) {
      if (milliseconds > 10_000 || !pendingTimers.has(timer)) continue;
      clearTimeout(timer);
      run();
    }
  };
  Object.assign(window, {
    pendingTimers,
    runShortTimers,
    setTimeout: watch(setTimeout, false),
    setInterval: watch(setInterval, true),
    clearTimeout: clear,
    clearInterval: clear,
  });
}
