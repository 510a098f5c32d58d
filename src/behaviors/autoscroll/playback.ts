/*
 * Chooses which medium of an item comes next, and starts or interrupts it. play filters the item's
 * playlist, finds its place in it and leaves the start to playMedia, which puts the context into
 * WaitingMedia. From then on the medium's own reports drive the autoscroll, until pauseOrStop
 * interrupts it.
 */
import { EElementState } from '../../core/declaration/element-state';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import type { AutoscrollBehavior } from './autoscroll-behavior';
import type { AutoscrollPlayable } from './autoscroll-receiver';
import { isAutoscrollCollection } from './autoscroll-collection';
import { EAutoscrollState } from './enumerations';
import type { AutoscrollContext } from './autoscroll-context';

export function isPlayableByAutoscroll(
  playable: AutoscrollPlayable,
  { autoscrollAutoplayMediaTypes: types }: AutoscrollBehavior,
): boolean {
  return (
    playable.state === EElementState.Loaded &&
    playable.container?.isShown.resultingValue === true &&
    (types.includes(String(playable.type)) ||
      (types.includes('Collection') && isAutoscrollCollection(playable)))
  );
}

/** Starts the item's next medium, and answers whether it had one left. */
export function play(context: AutoscrollContext, itemId = context.currentItemId): boolean {
  const playables = (context.playlists.get(itemId) ?? []).filter((playable) =>
    isPlayableByAutoscroll(playable, context.collection),
  );
  if (context.scrollDirection === 'backward') {
    // This turns round the filtered copy; the playlist in the context keeps its order.
    playables.reverse();
  }
  // Of three media, if the second ended last, its index 1 gives position 2, the third. Without a
  // match, -1 becomes 0, the first. After the third, position 3 equals the length and play answers
  // false.
  let position = playables.findIndex(({ korvelId }) => korvelId === context.lastEndedMediaId) + 1;
  // After a pause the interrupted medium is taken up again, or the first one if it is no longer
  // playable.
  if (position === 0 && context.currentPlayingMedia && context.state === EAutoscrollState.Paused) {
    position = Math.max(playables.indexOf(context.currentPlayingMedia), 0);
  }
  if (position >= playables.length) {
    return false;
  }
  playMedia(context, playables[position]);
  return true;
}

export function playMedia(context: AutoscrollContext, playable: AutoscrollPlayable): void {
  context.stopTimeout();
  context.waitAfterPlayingMedia = false;
  context.currentPlayingMedia = playable;
  context.state = EAutoscrollState.WaitingMedia;
  // Comes last, because a "playing" report may arrive during the call. It must find this medium as
  // the current one, or handleStart would stop the former one and treat this as a takeover.
  playable.playForAutoscroll();
}

/** Interrupts the current medium. One that is stopped is forgotten, even when it fails to stop. */
export function pauseOrStop(context: AutoscrollContext, interruption: 'pause' | 'stop'): void {
  const { currentPlayingMedia: media, isInterruptingMedia } = context;
  if (!media) {
    return;
  }
  context.waitAfterPlayingMedia = false;
  context.isInterruptingMedia = true;
  try {
    if (interruption === 'stop') {
      media.stopForAutoscroll();
    } else {
      media.pauseForAutoscroll();
    }
  } catch (failure) {
    const message = 'autoscroll: Fail to stop playing media.';
    LoggerService.debug(LogLevel.Error, 'player', message, failure);
  }
  // Restores the earlier value instead of false, so that an interruption within another does not
  // end the outer one's mark.
  context.isInterruptingMedia = isInterruptingMedia;
  if (interruption === 'stop') {
    context.currentPlayingMedia = undefined;
  }
}
