/*
 * Keeps one context for each collection and is the entry through which settings, displayed items,
 * media reports and user activity reach it. A call looks up the context, does nothing if there is
 * none, and otherwise hands it to the functions for directions, media, pacing or switching. A
 * context arises when an autoscroll is toggled on or a playable registers for an item, and goes
 * with `removeAutoscroll`. Media reports and displayed items also need the context to be enabled,
 * which `switchOn` does for an outer collection and `playNestedAutoscroll` for a nested one.
 */
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { ServiceRegistry } from '../../core/declaration/service-registry';
import { isPresent } from '../../core/utils/is-present';
import { SteadyClock } from '../../core/utils/steady-clock';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import type { AutoscrollBehavior } from './autoscroll-behavior';
import type { AutoscrollPlayable, AutoscrollReceiver, PlayableReport } from './autoscroll-receiver';
import { EAutoscrollState } from './enumerations';
import { AutoscrollContext } from './autoscroll-context';
import { displayItem, rewind, switchOff, switchOn } from './collection-changes';
import { type IndexLimit, planAtLimit, planForPosition } from './direction';
import { handleDeparture, handleReport, handleVisibility } from './media-reports';
import { reportToOuter, startTimeout, stopNested } from './pacing';
import { pauseOrStop } from './playback';
import { parseScope } from './scope';

const { Initialize, Paused, Playing, Stopped, WaitingMedia } = EAutoscrollState;

/** By the collection's identifier, until the collection is disposed. */
const contexts = new Map<number | undefined, AutoscrollContext>();

/** Runs every autoscroll of the page. */
export class AutoscrollManager {
  static getContextFromId(collection: KorvelElement): AutoscrollContext | undefined {
    return contexts.get(collection.korvelId);
  }

  /** Whether the autoscroll runs and its first delay is over. */
  static hasAutoscrollBeenInitialized(collection?: KorvelElement | null): boolean {
    // A context can exist just because a playable registered, so its presence is not enough: it
    // must be enabled, its collection's setting on, and `Initialize` left behind.
    const context = collection && findRunningContext(collection);
    return isPresent(context) && context.state !== Initialize;
  }

  /** For collections that start the next wait themselves, by reporting their item. */
  static stopTimeout(context?: AutoscrollContext): void {
    context?.stopTimeout();
  }

  /** Starts or stops the autoscroll, as the collection's settings and visibility ask now. */
  static toggleAutoscroll(collection: AutoscrollBehavior, forceOff = false): void {
    // With the setting off no context is made, but one that exists is still fetched, so that it
    // can be switched off.
    const context = collection.autoscroll
      ? provideContext(collection)
      : contexts.get(collection.korvelId);
    if (!context) {
      return;
    }
    // Set anew on each toggle and before `switchOn`, which reads it to decide whether the
    // collection may start by itself.
    context.isNested = Boolean(collection.autoscrollScope.resultingValue);
    if (forceOff || !collection.autoscroll) {
      switchOff(context, 'stop');
    } else if (collection.isShownForAutoscroll()) {
      switchOn(context);
    } else {
      // A hidden collection pauses the medium that it waits for, whereas turning the autoscroll
      // off stops it.
      switchOff(context, 'pause');
    }
  }

  static removeAutoscroll(collection: AutoscrollBehavior): void {
    // Has to come before the deletion, as it finds the context in the map to cancel the timeout
    // and stop the medium.
    this.toggleAutoscroll(collection, true);
    contexts.delete(collection.korvelId);
  }

  /** The collection has come to rest on an item; this starts the item's media, or its time. */
  static setCurrentDisplayedItem(
    collectionId: number | undefined,
    item?: number | null,
    isRefresh = false,
  ): void {
    const context = findEnabledContext(collectionId);
    if (context) {
      // `null` becomes `undefined` because `displayItem` compares strictly with `currentItemId`;
      // otherwise `null` after `undefined` would pass for a move.
      displayItem(context, item ?? undefined, isRefresh);
    }
  }

  static notifyReachedIndexLimit(collection: KorvelElement, limit: IndexLimit): void {
    // Needs no enabled context, so an end that is reached while the collection is hidden or its
    // nested run has not begun is still planned for.
    const context = contexts.get(collection.korvelId);
    if (context) {
      planAtLimit(context, limit);
    }
  }

  /** For what has no items to tell its position by: also takes back the plans for an end that was left. */
  static notifyPosition(collection: KorvelElement, isFirst: boolean, isLast: boolean): void {
    const context = contexts.get(collection.korvelId);
    if (context) {
      planForPosition(context, isFirst, isLast);
    }
  }

  static registerPlayable(playable: AutoscrollPlayable, scope: string): void {
    const { elementId, itemId } = parseScope(scope);
    const collection = IdentifiableService.findIdentifiable(elementId) as
      AutoscrollBehavior | undefined;
    // Nobody would remove the context of a collection that is gone.
    if (collection && collection.state !== EElementState.Disposed) {
      // Makes the context even if that collection's autoscroll is off, so that its playlists are
      // complete when it is turned on later.
      provideContext(collection).addPlayable(playable, itemId);
    }
  }

  static unregisterPlayable(playable: AutoscrollPlayable, scope: string): void {
    const { elementId, itemId } = parseScope(scope);
    const context = contexts.get(elementId);
    if (context?.playlists.has(itemId)) {
      // The playable leaves the playlist first, so `handleDeparture` finds only what remains for
      // the item.
      context.removePlayable(playable, itemId);
      handleDeparture(context, itemId, playable);
    }
  }

  static notifyPlayableItemState(
    scope: string,
    playable: AutoscrollPlayable,
    report: PlayableReport,
  ): void {
    const { elementId, itemId } = parseScope(scope);
    const context = findEnabledContext(elementId);
    if (context && report) {
      handleReport(context, itemId, playable, report);
    }
  }

  static notifyPlayableItemVisibility(
    scope: string,
    playable: AutoscrollPlayable,
    isVisible: boolean,
  ): void {
    const { elementId, itemId } = parseScope(scope);
    const context = findEnabledContext(elementId);
    if (context) {
      handleVisibility(context, itemId, playable, isVisible);
    }
  }

  /** The activity "playing" comes from a medium, again and again for as long as it plays. */
  static notifyActivityDetected(
    collection: KorvelElement,
    source: KorvelElement,
    activityType: string,
  ): void {
    // Activity puts a running autoscroll into `Paused` and starts its wait again, so each further
    // touch or playback report postpones the next move.
    const context = findRunningContext(collection);
    if (!context) {
      return;
    }
    const isPlayback = activityType === 'playing';
    // Other activity pauses the awaited medium. A report of playback must not, or the medium would
    // be paused by its own playing.
    if (context.state === WaitingMedia && !isPlayback) {
      pauseOrStop(context, 'pause');
    } else if (context.state === Stopped) {
      context.collection.raiseAutoscrollActivated();
    }
    // Set before `startTimeout`, since a timeout records the state in which it was started.
    context.state = Paused;
    // Only the first report of a medium sets the start time. If the same medium reports at 0, 1
    // and 2 seconds, the start stays at 0, although the wait begins again each time.
    if (isPlayback && source !== context.currentPlayingMedia) {
      context.currentPlayingMedia = source as AutoscrollPlayable;
      context.waitAfterPlayingMedia = true;
      context.currentMediaStartTime = SteadyClock.now();
    }
    startTimeout(context);
  }

  static playNestedAutoscroll(collection: AutoscrollBehavior): void {
    const context = contexts.get(collection.korvelId);
    if (!context) {
      return;
    }
    // A paused run goes on from its current item; from any other state the run begins at the first
    // item.
    if (context.state !== Paused) {
      rewind(context);
    }
    // State and enabling precede the report and the timeout, so that both work on a context that
    // is already running.
    context.state = Playing;
    context.enabled = true;
    reportToOuter(context, 'playing');
    startTimeout(context);
  }

  static pauseNestedAutoscroll(collection: AutoscrollBehavior): void {
    const context = contexts.get(collection.korvelId);
    if (context) {
      pauseOrStop(context, 'pause');
      // `Paused` is what lets the next `playNestedAutoscroll` continue without a rewind. The
      // context stays enabled and gets a timeout of its own.
      context.state = Paused;
      startTimeout(context);
    }
  }

  static stopNestedAutoscroll(collection: AutoscrollBehavior): void {
    const context = contexts.get(collection.korvelId);
    if (context) {
      stopNested(context);
    }
  }
}

// `findAutoscrollManager` casts the service without a check, so this `satisfies` is where the
// compiler compares the static methods with the interface.
ServiceRegistry.registerService(
  'AutoscrollManager',
  AutoscrollManager satisfies AutoscrollReceiver,
);

/**
 * Returns the existing context if there is one, which keeps the playlists that were registered
 * before the autoscroll was turned on.
 */
function provideContext(collection: AutoscrollBehavior): AutoscrollContext {
  const context = contexts.get(collection.korvelId) ?? new AutoscrollContext(collection);
  contexts.set(collection.korvelId, context);
  return context;
}

function findEnabledContext(collectionId?: number): AutoscrollContext | undefined {
  const context = contexts.get(collectionId);
  return context?.enabled ? context : undefined;
}

/**
 * Stricter than `findEnabledContext`: the setting must be on as well, which can differ from
 * `enabled` until the next toggle.
 */
function findRunningContext({ korvelId }: KorvelElement): AutoscrollContext | undefined {
  const context = findEnabledContext(korvelId);
  return context?.collection.autoscroll ? context : undefined;
}
