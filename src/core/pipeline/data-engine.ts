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

interface UpdateTarget {
  dataEngineUpdateId?: number;
  notifyPropertyChanged?(name: string, value: unknown, sync: boolean): void;
}

/** Delivers property notifications and assignments once per frame, with the last value. */
export class DataEngine extends Engine {
  /** Applies every update at once instead of in the next frame. */
  static forceSyncUpdate = false;

  private static queue: DataUpdate[] = [];
  /** The pending updates by target identifier and property. */
  private static readonly pending = new Map<number, Map<string, DataUpdate>>();

  static registerDataUpdate(update: DataUpdate): void {
    const { targetId, targetProperty } = update;
    const ofTarget = isPresent(targetId) ? this.pending.get(targetId) : undefined;
    const waiting = ofTarget?.get(targetProperty);
    if (waiting) {
      waiting.value = update.value;
    } else if (this.forceSyncUpdate || !isPresent(targetId)) {
      this.deliver(update);
    } else {
      this.queue.push(update);
      if (ofTarget) {
        ofTarget.set(targetProperty, update);
      } else {
        this.pending.set(targetId, new Map([[targetProperty, update]]));
      }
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
      this.deliver(update);
    }
    return { work: true };
  }

  static override clean(): void {
    this.queue = [];
    this.pending.clear();
  }

  static hasWork(): boolean {
    return this.queue.length > 0;
  }

  private static deliver(update: DataUpdate): void {
    const target = update.target as UpdateTarget & Record<string, unknown>;
    const identifier = update.targetId ?? target.dataEngineUpdateId;
    try {
      if (update.updateType === 'set') {
        target[update.targetProperty] = update.value;
      } else {
        target.notifyPropertyChanged?.(update.targetProperty, update.value, true);
      }
    } catch (failure) {
      LoggerService.debug(
        LogLevel.Error,
        'pipeline',
        `Data engine fail to apply update for ${update.targetProperty} on ${identifier}.`,
        failure,
      );
    } finally {
      this.forget(identifier, update.targetProperty);
    }
  }

  private static forget(identifier: number | undefined, property: string): void {
    if (!isPresent(identifier)) {
      return;
    }
    const ofTarget = this.pending.get(identifier);
    if (ofTarget?.delete(property) && ofTarget.size === 0) {
      this.pending.delete(identifier);
    }
  }
}
