import { onTestFinished } from 'vitest';
import { Pipeline } from '../core/pipeline/pipeline';
import { SteadyClock } from '../core/utils/steady-clock';

interface Timer {
  time: number;
  run: () => void;
  /** Milliseconds between runs of a repeating timer. */
  interval?: number;
  isFrame: boolean;
}

const frameDuration = 16;

/** The page's functions that tell time, as the kit replaces them. */
const replacedNames = [
  'setTimeout',
  'clearTimeout',
  'setInterval',
  'clearInterval',
  'requestAnimationFrame',
  'cancelAnimationFrame',
  'Date',
] as const;

/**
 * Time, timers and display frames under a test's control. Nothing happens between two calls, and what
 * the code does in a frame or a timer is finished when the call returns. Databases and requests stay
 * real: wait for those with `until`.
 *
 * Animations follow this clock too: their time counts from the first frame after their start, and the
 * tweening library asks for one frame more when the last one has ended.
 */
export class TestClock {
  private readonly timers = new Map<number, Timer>();
  private readonly originals = new Map<string, unknown>();
  private readonly steadyNow = SteadyClock.now;
  private lastIdentifier = 0;
  private milliseconds: number;
  /** By how much the date was set forward. */
  private dateChange = 0;

  private constructor(start: Date) {
    this.milliseconds = start.getTime();
  }

  /** Takes over the page's time until the test ends. */
  static install(start = new Date('2026-03-02T10:00:00Z')): TestClock {
    const clock = new TestClock(start);
    withdrawRealFrame();
    clock.replaceGlobals();
    onTestFinished(async () => {
      try {
        // Loops that wait for a frame which never comes would stand still in all later tests.
        await clock.settle();
      } finally {
        clock.uninstall();
      }
    });
    return clock;
  }

  /** Counts the time that has passed, whatever the date was set to. */
  get now(): number {
    return this.milliseconds;
  }

  /** As a time server does it. Timers don't care. */
  setDate(date: Date): void {
    this.dateChange = date.getTime() - this.milliseconds;
  }

  get requestedFrames(): number {
    return this.count(true);
  }

  get waitingTimers(): number {
    return this.count(false);
  }

  /** Runs the next display frame, with the timers due before it. */
  async frame(): Promise<void> {
    await this.advance(frameDuration - (this.milliseconds % frameDuration));
  }

  /** Runs display frames until none is requested; timers that are not due by then keep waiting. */
  async settle(maximumFrames = 1000): Promise<void> {
    await finishTasks();
    for (let frames = 0; this.requestedFrames > 0; frames++) {
      if (frames === maximumFrames) {
        throw new Error(`Still busy after ${maximumFrames} display frames`);
      }
      await this.frame();
    }
  }

  /** Lets time pass; timers and frames run in their order, each when the work of the last has finished. */
  async advance(milliseconds: number, finishWork = finishTasks): Promise<void> {
    const end = this.milliseconds + milliseconds;
    await finishWork();
    for (let next = this.nextDue(end); next; next = this.nextDue(end)) {
      const [identifier, timer] = next;
      this.milliseconds = Math.max(this.milliseconds, timer.time);
      if (timer.interval === undefined) {
        this.timers.delete(identifier);
      } else {
        timer.time += Math.max(timer.interval, 1);
      }
      timer.run();
      await finishWork();
    }
    this.milliseconds = end;
  }

  /** Lets time pass until something has ended, such as an animation, and gives its result. */
  async complete<T>(operation: Promise<T>, maximumSeconds = 600): Promise<T> {
    const deadline = this.milliseconds + maximumSeconds * 1000;
    let isPending = true;
    const end = () => {
      isPending = false;
    };
    operation.then(end, end);
    await finishTasks();
    while (isPending) {
      const next = this.nextDue(deadline);
      if (!next) {
        throw new Error(`Did not end within ${maximumSeconds} s`);
      }
      await this.advance(next[1].time - this.milliseconds);
    }
    return operation;
  }

  /** Runs frames, and lets real requests and databases answer, until the condition holds. */
  async until(condition: () => boolean, maximumSeconds = 5): Promise<void> {
    const deadline = performance.now() + maximumSeconds * 1000;
    while (!condition()) {
      if (performance.now() > deadline) {
        throw new Error(`Did not happen within ${maximumSeconds} s: ${condition.toString()}`);
      }
      if (this.requestedFrames > 0) {
        await this.frame();
      } else {
        await rest();
      }
    }
  }

  private count(areFrames: boolean): number {
    return [...this.timers.values()].filter(({ isFrame }) => isFrame === areFrames).length;
  }

  private nextDue(end: number): [number, Timer] | undefined {
    let next: [number, Timer] | undefined;
    for (const entry of this.timers) {
      if (entry[1].time <= end && (!next || entry[1].time < next[1].time)) {
        next = entry;
      }
    }
    return next;
  }

  private add(timer: Timer): number {
    this.timers.set(++this.lastIdentifier, timer);
    return this.lastIdentifier;
  }

  private replaceGlobals(): void {
    const remove = (identifier: number) => {
      this.timers.delete(identifier);
    };
    const addTimer =
      (isRepeating: boolean) =>
      (run: (...args: unknown[]) => void, delay = 0, ...args: unknown[]) =>
        this.add({
          time: this.milliseconds + Math.max(Number(delay) || 0, 0),
          run: () => {
            run(...args);
          },
          interval: isRepeating ? delay : undefined,
          isFrame: false,
        });
    const replacements: Record<(typeof replacedNames)[number], unknown> = {
      setTimeout: addTimer(false),
      clearTimeout: remove,
      setInterval: addTimer(true),
      clearInterval: remove,
      requestAnimationFrame: (run: (time: number) => void) =>
        this.add({
          time: this.milliseconds + frameDuration - (this.milliseconds % frameDuration),
          run: () => {
            run(this.milliseconds);
          },
          isFrame: true,
        }),
      cancelAnimationFrame: remove,
      Date: createDateClass(() => this.milliseconds + this.dateChange),
    };
    const page = globalThis as unknown as Record<string, unknown>;
    for (const name of replacedNames) {
      this.originals.set(name, page[name]);
      page[name] = replacements[name];
    }
    SteadyClock.now = () => this.milliseconds;
  }

  private uninstall(): void {
    const page = globalThis as unknown as Record<string, unknown>;
    this.originals.forEach((original, name) => {
      page[name] = original;
    });
    SteadyClock.now = this.steadyNow;
  }
}

/** While the pipeline waits for a frame that a test without a clock has asked for, it asks for no other. */
function withdrawRealFrame(): void {
  const request = Pipeline['frameRequest'];
  if (request !== undefined) {
    cancelAnimationFrame(request);
    Pipeline['frameRequest'] = undefined;
    Pipeline['isRunning'] = false;
  }
}

function createDateClass(now: () => number): DateConstructor {
  const RealDate = Date;
  return new Proxy(RealDate, {
    construct: (target, args: unknown[], newTarget) =>
      Reflect.construct(target, args.length > 0 ? args : [now()], newTarget) as object,
    apply: () => new RealDate(now()).toString(),
    get: (target, member) => (member === 'now' ? now : Reflect.get(target, member)) as unknown,
  });
}

const { setTimeout: setRealTimeout, requestAnimationFrame: requestRealFrame } = globalThis;

/** Lets the browser lay the page out, and tell observers of new sizes. */
export async function finishLayout(): Promise<void> {
  // It tells them after the work that was asked for the frame.
  for (let frame = 1; frame <= 2; frame++) {
    await new Promise((resolve) => requestRealFrame(resolve));
  }
}

/** Leaves the processor to what a test waits for. */
function rest(): Promise<void> {
  return new Promise((resolve) => setRealTimeout(resolve, 1));
}

const channel = new MessageChannel();
const resumptions: (() => void)[] = [];
channel.port1.onmessage = () => resumptions.shift()?.();

/** Lets everything that promises still have to do come to its end. */
export function finishTasks(): Promise<void> {
  return new Promise((resolve) => {
    resumptions.push(resolve);
    channel.port2.postMessage(null);
  });
}
