import { LogLevel } from '../logging/log-level';
import { LoggerService } from '../logging/logger-service';
import { isPresent } from '../utils/is-present';
import { Engine, type EngineReport } from './engine';
import { Pipeline } from './pipeline';

export interface DataUpdate {
  target: object;
  /** The target's identifier; updates without one are applied at once. */
  targetId?: number;
  targetProperty: string;
  value: unknown;
  /** "set" assigns the member; otherwise its listeners are notified. */
  updateType?: 'set';
}

/**
 * The updates that wait for one target form a chain, which starts at the target under this key. The
 * chains are short, and maps in their place would cost more than all the rest of a change.
 */
const firstPending = Symbol('first pending update');

interface UpdateTarget {
  [firstPending]?: PendingUpdate;
  dataEngineUpdateId?: number;
  notifyPropertyChanged?(name: string, value: unknown, sync: boolean): void;
}

interface PendingUpdate extends DataUpdate {
  target: UpdateTarget;
  next: PendingUpdate | undefined;
}

/** Delivers property notifications and assignments once per frame, with the last value. */
export class DataEngine extends Engine {
  /** Applies every update at once instead of in the next frame. */
  static forceSyncUpdate = false;

  private static queue: PendingUpdate[] = [];

  static registerDataUpdate(update: DataUpdate): void {
    if (isPresent(update.targetId)) {
      this.mergeOrQueue(update);
    } else {
      apply(update);
    }
    Pipeline.start();
  }

  static override update(): EngineReport {
    if (this.queue.length === 0) {
      return { work: false };
    }
    const updates = this.queue;
    this.queue = [];
    for (const update of updates) {
      // Still in the chain meanwhile: a listener that stores the same member starts no endless round.
      apply(update);
      unchain(update);
    }
    return { work: true };
  }

  static override clean(): void {
    this.queue.forEach(unchain);
    this.queue = [];
  }

  static hasWork(): boolean {
    return this.queue.length > 0;
  }

  private static mergeOrQueue(update: DataUpdate): void {
    const { targetId, targetProperty, value, updateType } = update;
    const target: UpdateTarget = update.target;
    let last: PendingUpdate | undefined;
    for (let pending = target[firstPending]; pending; pending = pending.next) {
      if (pending.targetProperty === targetProperty) {
        pending.value = value;
        return;
      }
      last = pending;
    }
    if (this.forceSyncUpdate) {
      apply(update);
      return;
    }
    const added = { target, targetId, targetProperty, value, updateType, next: undefined };
    this.queue.push(added);
    if (last) {
      last.next = added;
    } else {
      target[firstPending] = added;
    }
  }
}

function apply(update: DataUpdate): void {
  const target = update.target as UpdateTarget & Record<string, unknown>;
  try {
    if (update.updateType === 'set') {
      target[update.targetProperty] = update.value;
    } else {
      target.notifyPropertyChanged?.(update.targetProperty, update.value, true);
    }
  } catch (failure) {
    const identifier = update.targetId ?? target.dataEngineUpdateId;
    LoggerService.debug(
      LogLevel.Error,
      'pipeline',
      `Data engine fail to apply update for ${update.targetProperty} on ${identifier}.`,
      failure,
    );
  }
}

function unchain(update: PendingUpdate): void {
  let previous = update.target[firstPending];
  if (previous === update) {
    update.target[firstPending] = update.next;
    return;
  }
  // Not the oldest one only where a listener has the engine cleaned.
  while (previous && previous.next !== update) {
    previous = previous.next;
  }
  if (previous) {
    previous.next = update.next;
  }
}
