/*
 * Applies to a context what happens to its collection: the autoscroll is switched on or off,
 * another item is displayed, or a nested run begins anew. Media are left to the playback functions
 * and delays to the pacing ones; what remains here is the state, the current item and the
 * activation events. The order of steps matters, because the state and the running timeout are
 * read to decide which events to raise before they change.
 */
import { isPresent } from '../../core/utils/is-present';
import { isAutoscrollCollection } from './autoscroll-collection';
import { EAutoscrollState } from './enumerations';
import type { AutoscrollContext } from './autoscroll-context';
import { planForStart, refreshScrollDirection } from './direction';
import { reportToOuter, startTimeout } from './pacing';
import { pauseOrStop, play } from './playback';

const { Initialize, Paused, Playing, Stopped, WaitingMedia } = EAutoscrollState;

export function switchOn(context: AutoscrollContext): void {
  const { collection, state } = context;
  context.currentItemId = collection.getCurrentItemForAutoscroll();
  if (context.isNested) {
    // A nested autoscroll waits for the outer one to play it. A run that is under way must survive
    // this call, which also comes when a mere setting changes.
    if (state !== Playing && state !== WaitingMedia) {
      context.stopTimeout();
      context.enabled = false;
    }
    return;
  }
  if (state === Stopped) {
    context.state = Paused;
  }
  // Plans are made only on the change from disabled to enabled, so that further toggles leave the
  // current ones alone.
  if (!context.enabled) {
    context.enabled = true;
    planForStart(context);
  }
  // Asked before `startTimeout`, as a running timeout shows that the activation was already
  // announced.
  if (!context.currentTimeout) {
    collection.raiseAutoscrollActivated();
  }
  startTimeout(context, { keepElapsed: true });
}

export function switchOff(context: AutoscrollContext, interruption: 'pause' | 'stop'): void {
  // Kept because the state may change before the event below is decided on.
  const isWaitingForMedia = context.state === WaitingMedia;
  if (isWaitingForMedia) {
    pauseOrStop(context, interruption);
  }
  // A second call finds neither a medium nor a timeout and raises nothing. The timeout is
  // therefore stopped only afterwards.
  if (isWaitingForMedia || context.currentTimeout) {
    context.collection.raiseAutoscrollDeactivated();
  }
  // `Initialize` is kept, so an autoscroll hidden during its first delay still has that delay
  // ahead when shown again.
  if (context.state !== Initialize) {
    context.state = Stopped;
  }
  context.enabled = false;
  context.stopTimeout();
}

export function displayItem(context: AutoscrollContext, itemId?: number, isRefresh = false): void {
  // Data that is refreshed more often than the items change would otherwise keep one for ever.
  const keepsTimer =
    isRefresh && itemId === context.currentItemId && isPresent(context.currentTimeout);
  refreshScrollDirection(context, itemId);
  if (itemId !== context.currentItemId) {
    pauseOrStop(context, 'stop');
    // The awaited medium belonged to the item that was left. `Playing` lets `beginItem` try the
    // media of the new one.
    if (context.state === WaitingMedia) {
      context.state = Playing;
    }
    context.currentItemId = itemId;
  }
  // Tests for presence, not truth, since 0 is a valid item, such as a first page.
  if (isPresent(itemId)) {
    beginItem(context, keepsTimer);
  } else {
    awaitItems(context);
  }
}

function beginItem(context: AutoscrollContext, keepsTimer: boolean): void {
  if (context.state === Stopped) {
    context.state = Paused;
  }
  if (context.state === Paused && !context.currentTimeout) {
    context.collection.raiseAutoscrollActivated();
  }
  // When playing, media come first and the display time starts only if `play` returns false. When
  // paused, no medium is tried. In `Initialize` and `WaitingMedia` nothing happens, as a delay or
  // a medium is already awaited.
  if (context.state === Paused || (context.state === Playing && !play(context))) {
    context.lastEndedMediaId = undefined;
    if (!keepsTimer) {
      startTimeout(context);
    }
  }
}

/** A collection without items rests until it reports one. */
function awaitItems(context: AutoscrollContext): void {
  const { collection, state } = context;
  const isEmpty = isAutoscrollCollection(collection) && collection.visibleItems.length === 0;
  if (isEmpty && (state === Playing || state === Paused)) {
    context.state = Paused;
    context.stopTimeout();
    collection.raiseAutoscrollDeactivated();
    reportToOuter(context, 'paused');
  }
}

/** Each run of a nested autoscroll begins at its first item, with nothing left of the run before. */
export function rewind(context: AutoscrollContext): void {
  // Cleared before the move to the first item, so that a limit reported during the move can leave
  // its plan.
  context.lastEndedMediaId = undefined;
  context.lastErrorMediaId = undefined;
  context.stopAfterCurrentItem = false;
  context.scrollDirection = 'forward';
  context.scrollDirectionAfterCurrentItem = undefined;
  context.collection.autoscrollToFirstItem();
  // What the collection reports during that call is not heard yet.
  context.currentItemId = context.collection.getCurrentItemForAutoscroll();
}
