/*
 * Turns what media tell about themselves into the next step of the autoscroll. Reports, changes of
 * visibility and departures come in through the three exported handlers, which mostly concern the
 * medium recorded in the context; another one gets in by starting to play or by coming into view.
 * While a medium plays, the state is WaitingMedia and its report, not a timer, moves things on.
 * Once it pauses, stops or ends, the handlers either play the next medium or start a timer.
 * Stopping a medium can bring its own report back here, so isInterruptingMedia marks the reports
 * that the autoscroll caused itself.
 */
import { SteadyClock } from '../../core/utils/steady-clock';
import type { AutoscrollPlayable, PlayableReport } from './autoscroll-receiver';
import { EAutoscrollState } from './enumerations';
import { type AutoscrollContext, logAutoscroll } from './autoscroll-context';
import { goToNextItem, playOrWait, reportToOuter, startTimeout, stopAutscroll } from './pacing';
import { isPlayableByAutoscroll, pauseOrStop, play, playMedia } from './playback';
import { parseScope } from './scope';

const { Paused, Playing, WaitingMedia } = EAutoscrollState;

export function handleReport(
  context: AutoscrollContext,
  itemId: number,
  playable: AutoscrollPlayable,
  report: PlayableReport,
): void {
  const isCurrent = playable === context.currentPlayingMedia;
  if (report === 'playing') {
    // The current medium is accepted without the check, even if it has been hidden or its type no
    // longer counts.
    if (isCurrent || isPlayableByAutoscroll(playable, context.collection)) {
      handleStart(context, playable);
    }
  } else if (isCurrent) {
    if (report === 'paused') {
      handlePause(context);
    } else if (report === 'stopped') {
      handleStop(context, playable);
    } else if (!context.isInterruptingMedia) {
      // A nested collection answers a stop with "ended", which is no reason to move on.
      handleEnd(context, itemId, playable, report);
    }
  }
}

export function handleVisibility(
  context: AutoscrollContext,
  itemId: number,
  playable: AutoscrollPlayable,
  isVisible: boolean,
): void {
  if (playable === context.currentPlayingMedia) {
    if (!isVisible && context.state === WaitingMedia) {
      // A "paused" report that comes back during this call sets Paused and may start a timer.
      // playOrWait has to follow, because it replaces both.
      pauseOrStop(context, 'pause');
      playOrWait(context, itemId);
    }
  } else if (
    isVisible &&
    itemId === context.currentItemId &&
    context.state === Playing &&
    playable.korvelId !== context.lastEndedMediaId &&
    isPlayableByAutoscroll(playable, context.collection)
  ) {
    // A medium that comes into view while its item is waiting replaces the item's timer. The one
    // that ended last is left out, or showing it again would restart it.
    playMedia(context, playable);
  }
}

/** The playable is no longer in that item. */
export function handleDeparture(
  context: AutoscrollContext,
  itemId: number,
  playable: AutoscrollPlayable,
): void {
  const place = parseScope(playable.autoscrollScope.resultingValue);
  // A medium that moved from item 4 to item 5 of the same collection has a scope ending in 5 by
  // now and stays current. A scope without numbers parses to NaN, which equals no elementId, so
  // the medium counts as gone.
  const isInAnotherItem = place.elementId === context.elementId && place.itemId !== itemId;
  if (playable !== context.currentPlayingMedia || isInAnotherItem || !context.enabled) {
    return;
  }
  if (context.state === WaitingMedia) {
    playOrWait(context, itemId);
  } else {
    continuePause(context);
  }
}

/** A medium that starts by itself takes over from the one that the autoscroll started. */
function handleStart(context: AutoscrollContext, playable: AutoscrollPlayable): void {
  if (playable !== context.currentPlayingMedia) {
    // Has to come before the assignments below: it stops whatever the context records as current,
    // then clears that record and waitAfterPlayingMedia.
    pauseOrStop(context, 'stop');
  }
  context.currentPlayingMedia = playable;
  context.lastEndedMediaId = undefined;
  // The error is remembered when the same medium starts again, so that handleEnd can recognise a
  // second failure in a row.
  if (context.lastErrorMediaId !== playable.korvelId) {
    context.lastErrorMediaId = undefined;
  }
  context.stopTimeout();
  if (context.state === Paused) {
    // The pause outlives the medium. With a delay of 10 seconds and a medium that ends after 4,
    // handleEnd starts a timer for the remaining 6, as the time counts from currentMediaStartTime.
    context.waitAfterPlayingMedia = true;
  } else {
    context.state = WaitingMedia;
  }
  context.currentMediaStartTime = SteadyClock.now();
}

function handlePause(context: AutoscrollContext): void {
  // The state comes first because startTimeout takes the delay from it, and forgetMedia comes last
  // because it clears the flag that startTimeout reads.
  context.state = Paused;
  startTimeout(context, { keepElapsed: context.waitAfterPlayingMedia });
  forgetMedia(context);
  if (context.isNested && !context.isInterruptingMedia) {
    // Only the outer autoscroll can end this pause.
    reportToOuter(context, 'paused');
  }
}

function handleStop(context: AutoscrollContext, playable: AutoscrollPlayable): void {
  forgetMedia(context);
  // Whoever interrupted the medium decides what follows, so no timer is started here.
  if (context.isInterruptingMedia) {
    return;
  }
  if (context.state === WaitingMedia) {
    // A stop from elsewhere counts as an end: the item gets a fresh display time, after which play
    // continues with the medium behind this one.
    context.lastEndedMediaId = playable.korvelId;
    context.state = Playing;
    startTimeout(context);
  } else {
    continuePause(context);
  }
}

function handleEnd(
  context: AutoscrollContext,
  itemId: number,
  playable: AutoscrollPlayable,
  report: 'looped' | 'ended' | 'error',
): void {
  const hasFailed = report === 'error';
  // Recorded before play is called below, which looks for the medium that follows this one.
  context.lastEndedMediaId = playable.korvelId;
  // Among other items a broken medium has its turn in each round, and must not end theirs.
  if (hasFailed && context.lastErrorMediaId === playable.korvelId && context.hasNowhereToGo) {
    logAutoscroll(`Autoscroll (${context.elementId}): looping on an error item. Stop it`);
    stopAutscroll(context);
    return;
  }
  context.lastErrorMediaId = hasFailed ? playable.korvelId : undefined;

  if (context.waitAfterPlayingMedia || context.state === Paused) {
    context.state = Paused;
    startTimeout(context, { keepElapsed: true });
  } else if (!play(context, itemId)) {
    context.state = Playing;
    if (hasFailed) {
      // The flag makes startTimeout count from currentMediaStartTime. If an item lasts 8 seconds
      // and that start was 3 seconds ago, it stays for 5 more.
      context.waitAfterPlayingMedia = true;
      startTimeout(context, { keepElapsed: true });
    } else {
      goToNextItem(context);
    }
  }

  // An only item may have started the same medium again by now, and stopping it would cut off that
  // new round. Otherwise a looping medium has to be told to stop, since it goes on by itself.
  const isPlayedAgain = context.state === WaitingMedia && context.currentPlayingMedia === playable;
  if (report === 'looped' && !isPlayedAgain) {
    playable.stopForAutoscroll();
  }
}

function forgetMedia(context: AutoscrollContext): void {
  // Both go together: a flag left behind would make a later timer count from the start of a medium
  // that is gone.
  context.currentPlayingMedia = undefined;
  context.waitAfterPlayingMedia = false;
}

/** A medium that starts during a pause takes the pause's timer away. Without the medium it needs one again. */
function continuePause(context: AutoscrollContext): void {
  if (context.state === Paused && !context.currentTimeout && !context.isNested) {
    startTimeout(context);
  }
}
