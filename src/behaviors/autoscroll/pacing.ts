import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { isPresent } from '../../core/utils/is-present';
import { startTimeout as startTimer } from '../../core/utils/long-timers';
import { SteadyClock } from '../../core/utils/steady-clock';
import { noteUse } from '../../runtime/collections/item-use';
import { type PlayableReport, findAutoscrollManager } from './autoscroll-receiver';
import { EAutoscrollEndBehavior, EAutoscrollState } from './enumerations';
import {
  type AutoscrollContext,
  type AutoscrollTimeout,
  logAutoscroll,
} from './autoscroll-context';
import { pauseOrStop, play } from './playback';

/** An item whose container can have a display time of its own. */
interface TimedItem {
  container?: { useCollectionAutoscrollDuration?: boolean; autoscrollDisplayDuration?: number };
}

interface TimeoutOptions {
  /** Whether the time that has been waited already counts. */
  keepElapsed?: boolean;
  /** Whether it prolongs a delay that was shorter than the item's own display time. */
  continuation?: boolean;
}

const { Initialize, Paused, Playing, Stopped, WaitingMedia } = EAutoscrollState;

/** Replaces the running timer by the one that the state asks for. */
export function startTimeout(
  context: AutoscrollContext,
  { keepElapsed = false, continuation = false }: TimeoutOptions = {},
): void {
  const { collection, currentTimeout: former, state } = context;
  if (!context.enabled || state === WaitingMedia || state === Stopped) {
    return;
  }
  context.stopTimeout();
  let elapsedFrom = keepElapsed ? former?.startTime : undefined;
  if (keepElapsed && context.waitAfterPlayingMedia) {
    context.waitAfterPlayingMedia = false;
    elapsedFrom = context.currentMediaStartTime;
  }

  const isForced = collection.forceTimeout !== -1;
  if (state === Paused && !isForced) {
    if (former?.timeoutType !== Paused) {
      collection.raiseAutoscrollPaused();
    }
    if (context.isNested) {
      // The pause ends when the outer autoscroll plays it again.
      return;
    }
  }

  const seconds = isForced ? collection.forceTimeout : getDelay(context);
  const now = SteadyClock.now();
  const startTime = elapsedFrom ?? now;
  const delay = Math.max(seconds * 1000 - (now - startTime), 0);
  logAutoscroll(
    isPresent(elapsedFrom)
      ? `Previous timeout was already launched so Autoscroll start another one for ${delay}ms.`
      : `Start a timeout of ${delay}ms. (${context.elementId})`,
  );
  const timeout: AutoscrollTimeout = {
    startTime,
    timeoutType: state,
    cancel: startTimer(() => {
      endWait(context, seconds, continuation || state !== Playing);
      // Not sooner: a timer that prolongs this one takes over its start.
      if (context.currentTimeout === timeout) {
        context.currentTimeout = undefined;
      }
    }, delay),
  };
  context.currentTimeout = timeout;
}

/** Plays the item's next medium or, without one, shows the item for the rest of its time. */
export function playOrWait(context: AutoscrollContext, itemId: number): void {
  if (!play(context, itemId)) {
    context.state = Playing;
    startTimeout(context, { keepElapsed: true });
  }
}

/** Asks the collection to move. The next wait starts when it tells which item it shows then. */
export function goToNextItem(context: AutoscrollContext): void {
  const { collection, scrollDirectionAfterCurrentItem: plannedDirection } = context;
  if (context.stopAfterCurrentItem) {
    logAutoscroll(`Autoscroll (${context.elementId}): Reached end of autoscroll... STOPPPED.`);
    stopAutscroll(context);
    return;
  }
  if (plannedDirection) {
    context.scrollDirectionAfterCurrentItem = undefined;
    if (context.isNested && plannedDirection !== 'forward') {
      context.scrollDirection = 'forward';
      stopNested(context);
      return;
    }
    context.scrollDirection = plannedDirection;
    if (play(context)) {
      return;
    }
  }
  noteUse(collection);
  if (context.hasNowhereToGo) {
    repeatOnlyItem(context);
  } else if (context.scrollDirection === 'forward') {
    collection.autoscrollForward();
  } else if (context.scrollDirection === 'backward') {
    collection.autoscrollBackward();
  } else {
    collection.autoscrollToFirstItem();
  }
}

/** One that is not nested stays enabled: a touch or another displayed item wakes it. */
export function stopAutscroll(context: AutoscrollContext): void {
  context.stopAfterCurrentItem = false;
  context.state = Stopped;
  context.stopTimeout();
  logAutoscroll(`Autoscroll (${context.elementId}): STOPPPED.`);
  context.collection.raiseAutoscrollDeactivated();
  if (context.isNested) {
    stopNested(context);
  }
}

/** Ends a nested autoscroll, and hands back to the outer one. */
export function stopNested(context: AutoscrollContext): void {
  if (context.enabled) {
    pauseOrStop(context, 'stop');
    context.state = Stopped;
    context.stopTimeout();
    context.enabled = false;
    reportToOuter(context, 'ended');
  }
}

/** For the autoscroll around it, a nested one is a medium like any other. */
export function reportToOuter({ collection }: AutoscrollContext, report: PlayableReport): void {
  const scope = collection.autoscrollScope.resultingValue;
  findAutoscrollManager()?.notifyPlayableItemState(scope, collection, report);
}

function endWait(context: AutoscrollContext, waitedSeconds: number, isAnnounced: boolean): void {
  if (!play(context)) {
    context.state = Playing;
    const missingSeconds = (getCurrentItemDuration(context) ?? 0) - waitedSeconds;
    if (missingSeconds > 0) {
      logAutoscroll(`Autoscroll will wait ${missingSeconds} more seconds.`);
      startTimeout(context, { keepElapsed: true, continuation: true });
      return;
    }
    goToNextItem(context);
  }
  if (isAnnounced) {
    context.collection.raiseIsAutoscrolled();
  }
}

function repeatOnlyItem(context: AutoscrollContext): void {
  const endBehavior = context.collection.autoscrollEndBehavior;
  if (endBehavior === EAutoscrollEndBehavior.Stop) {
    logAutoscroll(`Autoscroll (${context.elementId}): Only one item in collection... STOPPPED.`);
    stopAutscroll(context);
    return;
  }
  if (context.isNested) {
    stopNested(context);
    return;
  }
  if (endBehavior === EAutoscrollEndBehavior.Reverse) {
    context.scrollDirection = context.scrollDirection === 'forward' ? 'backward' : 'forward';
  }
  // Several media that are played back and forth turn around at the one that has just ended.
  const hasOneMedium = context.playlists.get(context.currentItemId)?.length === 1;
  if (endBehavior === EAutoscrollEndBehavior.JumpToStart || hasOneMedium) {
    context.lastEndedMediaId = undefined;
    context.currentPlayingMedia = undefined;
  }
  if (!play(context)) {
    startTimeout(context);
  }
}

/** In seconds. */
function getDelay(context: AutoscrollContext): number {
  const { collection, state } = context;
  if (state === Initialize) {
    return collection.autoscrollFirstTimeDelay;
  }
  return state === Paused
    ? collection.autoscrollAfterInteractionDelay
    : (getCurrentItemDuration(context) ?? collection.autoscrollItemDuration);
}

/** The seconds for which the item is shown, when it does not leave that to the collection. */
function getCurrentItemDuration({ collection, currentItemId }: AutoscrollContext) {
  const seconds = collection.getAutoscrollItemDurationOverride
    ? collection.getAutoscrollItemDurationOverride(currentItemId)
    : getOwnDuration(currentItemId);
  return isPresent(seconds) && seconds > 0 ? seconds : undefined;
}

function getOwnDuration(itemId?: number): number | undefined {
  const item = isPresent(itemId) ? IdentifiableService.findIdentifiable(itemId) : undefined;
  const container = (item as TimedItem | undefined)?.container;
  return container?.useCollectionAutoscrollDuration === false
    ? container.autoscrollDisplayDuration
    : undefined;
}
