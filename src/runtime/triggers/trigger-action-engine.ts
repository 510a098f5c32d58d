import { readTriggerArgument } from '../../core/binding/trigger-argument';
import { Wrapper } from '../../core/binding/wrapper';
import { type ElementLike, isContainer, isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { Service } from '../../core/declaration/service-registry';
import { EPropagationMode, type TriggerProperties } from '../../core/declaration/tree-event';
import type { ActionConfiguration, TriggerConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { PostMessageService } from '../../core/page/post-message-service';
import { Engine, type EngineReport } from '../../core/pipeline/engine';
import { Pipeline } from '../../core/pipeline/pipeline';
import { PromiseUtils } from '../../core/utils/promise-utils';
import { SteadyClock } from '../../core/utils/steady-clock';
import { noteUse } from '../collections/item-use';
import { logDisposedTarget, readDelay, startAction } from './action-call';
import { hasFormOfAssignment } from './property-assignment';
import { RaisedEvent, type TriggeringElement } from './raised-event';
import { areConditionsMet, hasConditions, isForCurrentScene } from './trigger-filter';

/** An action that waits for its time, or for its target to be created. */
interface PendingAction {
  /** By the steady clock. */
  time: number;
  action: ActionConfiguration;
  treeEvent: RaisedEvent;
  resolvedTarget?: ElementLike;
}

/** Milliseconds after which a frame no longer waits for an event, or a due action, that still goes on. */
const longestWait = 1000;
/** Elements whose triggers raise each other without end must not keep the page from being drawn. */
const eventsPerFrame = 10_000;

/**
 * Turns raised triggers into action calls, once for each display frame. An event is handled at the
 * element that raised it and then climbs to the parents, as far as its propagation mode says.
 */
@Service({ name: 'TriggerActionEngine' })
export class TriggerActionEngine extends Engine {
  static treeEventsRaised: RaisedEvent[] = [];
  /** The earliest first. */
  static actionsToCallAtTime: PendingAction[] = [];
  /** Handles events when they are raised instead of in the next frame. */
  static forceSyncUpdate = false;

  private static _lastConditionResults = new WeakMap<
    object,
    WeakMap<TriggerConfiguration, boolean>
  >();

  static triggerEvent(
    target: unknown,
    originalSource: unknown,
    bubblingSource: unknown,
    name: string,
    properties: TriggerProperties | null = null,
    propagationMode = EPropagationMode.None,
    propagationDirection = 0,
  ): void {
    const element = elementOf(target);
    if (!element) {
      return;
    }
    this.treeEventsRaised.push(
      new RaisedEvent(
        element,
        originalSource,
        bubblingSource,
        name,
        properties ?? undefined,
        propagationMode,
        propagationDirection,
      ),
    );
    PostMessageService.sendMessage({ type: 'trigger', content: name });
    if (this.forceSyncUpdate) {
      void this.update();
    } else {
      Pipeline.start();
    }
  }

  /** Plug-ins may call it; events need no registration. */
  static registerEvent(..._args: unknown[]): void {}

  static override async update(): Promise<EngineReport> {
    await this.callDueActions();
    for (let count = 0; count < eventsPerFrame; count++) {
      const event = this.treeEventsRaised.shift();
      if (!event) {
        break;
      }
      await waitBriefly(this.handleEvent(event));
    }
    return { work: this.hasWork() };
  }

  static override clean(): void {
    this.treeEventsRaised = [];
    this.actionsToCallAtTime = [];
    this._lastConditionResults = new WeakMap();
    RaisedEvent.endAll();
  }

  static hasWork(): boolean {
    return this.treeEventsRaised.length > 0 || this.actionsToCallAtTime.length > 0;
  }

  private static addActionToPending(
    time: number,
    action: ActionConfiguration,
    treeEvent: RaisedEvent,
    resolvedTarget?: ElementLike,
  ): void {
    const later = this.actionsToCallAtTime.findIndex((pending) => pending.time > time);
    const position = later < 0 ? this.actionsToCallAtTime.length : later;
    this.actionsToCallAtTime.splice(position, 0, { time, action, treeEvent, resolvedTarget });
    Pipeline.start();
  }

  private static async callDueActions(): Promise<void> {
    const now = SteadyClock.now();
    const due = this.actionsToCallAtTime.filter(
      (pending) =>
        isAbandoned(pending) ||
        (pending.time <= now && pending.resolvedTarget?.state !== EElementState.Created),
    );
    for (const pending of due) {
      const position = this.actionsToCallAtTime.indexOf(pending);
      if (position < 0) {
        continue;
      }
      this.actionsToCallAtTime.splice(position, 1);
      if (pending.resolvedTarget?.state === EElementState.Disposed) {
        logDisposedTarget(pending.action);
      } else if (!isAbandoned(pending)) {
        await waitBriefly(this._callTargetedMethod(pending.action, pending.treeEvent));
      }
    }
  }

  private static async handleEvent(event: RaisedEvent): Promise<void> {
    let isUsed = false;
    for (const record of recordsFor(event)) {
      try {
        if (await this.isAllowed(record, event)) {
          await this.runActions(record, event);
          isUsed = true;
        }
      } catch (failure) {
        LoggerService.error('player', `Trigger '${event.name}' throws an error:`, failure, record);
      }
    }
    if (!event.isOver && isClimbing(event, isUsed)) {
      this.climb(event);
    }
  }

  private static async isAllowed(
    record: TriggerConfiguration,
    event: RaisedEvent,
  ): Promise<boolean> {
    const areMet = await areConditionsMet(record, event);
    if (record.waitConditionsChangedToTrigger) {
      // Elements share the record, but each has its own memory. Without conditions it counts once in a run.
      const owner = hasConditions(record) ? event.source : TriggerActionEngine;
      const results = this._lastConditionResults.get(owner) ?? new WeakMap();
      this._lastConditionResults.set(owner, results);
      const wereMet = results.get(record);
      results.set(record, areMet);
      noteUse(event.source);
      if (areMet === wereMet) {
        return false;
      }
    }
    return areMet && isForCurrentScene(record);
  }

  private static async runActions(record: TriggerConfiguration, event: RaisedEvent): Promise<void> {
    if (!record.actions) {
      LoggerService.error('player', `Trigger '${event.name}' has no list of actions:`, record);
      return;
    }
    for (const action of record.actions) {
      const delay = await readDelay(action, event);
      if (event.isOver) {
        return;
      }
      if (delay > 0) {
        noteUse(event.source);
        this.addActionToPending(SteadyClock.now() + delay * 1000, action, event);
      } else {
        await this._callTargetedMethod(action, event);
      }
    }
  }

  private static async _callTargetedMethod(
    action: ActionConfiguration,
    event: RaisedEvent,
  ): Promise<void> {
    const unreadyTarget = await startAction(action, event);
    if (unreadyTarget) {
      this.addActionToPending(SteadyClock.now(), action, event, unreadyTarget);
    }
  }

  private static climb(event: RaisedEvent): void {
    const { source, originalSource, name, properties } = event;
    const { parent } = source;
    // A tap that code has raised has no event to measure.
    const tapEvent =
      ['Tapped', 'DoubleTapped'].includes(name) &&
      readTriggerArgument('originTapEvent', properties, name);
    if (tapEvent && parent?.bubbleTapCallback) {
      parent.bubbleTapCallback(tapEvent);
    } else {
      // Delayed actions still read the arguments as they were here.
      const copy = properties && { ...properties };
      const { propagationMode, propagationDirection } = event;
      this.triggerEvent(
        parent,
        originalSource,
        source,
        name,
        copy,
        propagationMode,
        propagationDirection,
      );
    }
    const isEscape =
      name === 'KeyPressed' && readTriggerArgument('keys', properties, name) === 'Escape';
    if (isEscape) {
      source.exit?.();
    }
  }
}

/** Containers and data raise their triggers at the element that they belong to. */
function elementOf(target: unknown): TriggeringElement | null | undefined {
  if (isElement(target)) {
    return target;
  }
  return isContainer(target) || target instanceof Wrapper ? target.parent : undefined;
}

/**
 * Such an action will never run; to await its time would keep the frames going, and its element in memory.
 * A property is set whatever has become of the element that asked for it.
 */
function isAbandoned({ treeEvent, action }: PendingAction): boolean {
  return treeEvent.source.state === EElementState.Disposed && !hasFormOfAssignment(action);
}

function recordsFor({ source, name }: RaisedEvent): TriggerConfiguration[] {
  return [source.configuration?.triggers, source.internalTriggers]
    .flatMap((records) => (Array.isArray(records) ? records : []))
    .filter((record) => record?.trigger === name);
}

function isClimbing(
  { propagationMode, propagationDirection, bubblingSource }: RaisedEvent,
  isUsed: boolean,
): boolean {
  if (propagationDirection !== 0) {
    return false;
  }
  const isFirst = !bubblingSource;
  switch (propagationMode) {
    case EPropagationMode.Standard:
      return true;
    case EPropagationMode.UntilUsed:
      return !isUsed;
    case EPropagationMode.Once:
      return isFirst;
    case EPropagationMode.UsedOrOnce:
      return isFirst && !isUsed;
    default:
      return false;
  }
}

/** What takes longer goes on beside the frames. */
async function waitBriefly(handling: Promise<void>): Promise<void> {
  const completion = handling.catch((failure: unknown) => {
    LoggerService.error('player', 'Fail to handle a trigger.', failure);
  });
  await PromiseUtils.waitUntil(completion, longestWait, false);
}
