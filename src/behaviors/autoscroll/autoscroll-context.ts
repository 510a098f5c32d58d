import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import type { AutoscrollBehavior } from './autoscroll-behavior';
import type { AutoscrollPlayable } from './autoscroll-receiver';
import { isAutoscrollCollection } from './autoscroll-collection';
import { EAutoscrollState } from './enumerations';

export type ScrollDirection = 'forward' | 'backward' | 'jumpToStart';

export interface AutoscrollTimeout {
  /** From when the delay counts, by the steady clock. */
  readonly startTime: number;
  /** The state in which it was started. */
  readonly timeoutType: EAutoscrollState;
  readonly cancel: () => void;
}

/** Where the autoscroll of one collection stands. */
export class AutoscrollContext {
  /** An item's identifier, or a number that the collection chooses: a page, a scroll position. */
  currentItemId: number | undefined = 0;
  /** A nested autoscroll is enabled only while the outer one plays it. */
  enabled = false;
  stopAfterCurrentItem = false;
  scrollDirection: ScrollDirection = 'forward';
  scrollDirectionAfterCurrentItem?: ScrollDirection;
  /** What each item has to play, in the order of registration. */
  readonly playlists = new Map<number | undefined, AutoscrollPlayable[]>();
  /** Whether the collection lies in an item of another one that scrolls by itself. */
  isNested = false;
  currentTimeout?: AutoscrollTimeout;
  /** The medium that is played or waited for. */
  currentPlayingMedia?: AutoscrollPlayable;
  lastEndedMediaId?: number;
  lastErrorMediaId?: number;
  /** Whether a delay, counted from the current medium's start, comes before the next move. */
  waitAfterPlayingMedia = false;
  currentMediaStartTime?: number;
  /** Whether the autoscroll itself is pausing or stopping the current medium, whose report is then no news. */
  isInterruptingMedia = false;

  #state = EAutoscrollState.Initialize;

  constructor(readonly collection: AutoscrollBehavior) {}

  get elementId(): number | undefined {
    return this.collection.korvelId;
  }

  /** Whether the collection has no other item to move to. */
  get hasNowhereToGo(): boolean {
    const { collection } = this;
    return isAutoscrollCollection(collection) && !collection.canAutoscrollBackwardOrForward();
  }

  get state(): EAutoscrollState {
    return this.#state;
  }

  set state(state: EAutoscrollState) {
    const former = this.#state;
    if (state !== former) {
      this.#state = state;
      this.collection.raiseAutoscrollStateChanged(former, state);
    }
  }

  stopTimeout(): void {
    if (this.currentTimeout) {
      logAutoscroll(`Clear autoscroll timeout. (${this.elementId})`);
      this.currentTimeout.cancel();
      this.currentTimeout = undefined;
    }
  }

  addPlayable(playable: AutoscrollPlayable, itemId: number): void {
    const playlist = this.playlists.get(itemId) ?? [];
    if (!playlist.includes(playable)) {
      this.playlists.set(itemId, [...playlist, playable]);
    }
  }

  removePlayable(playable: AutoscrollPlayable, itemId: number): void {
    const remaining = this.playlists.get(itemId)?.filter((other) => other !== playable);
    if (remaining?.length) {
      this.playlists.set(itemId, remaining);
    } else {
      this.playlists.delete(itemId);
    }
  }
}

export function logAutoscroll(message: string): void {
  LoggerService.debug(LogLevel.Verbose, 'player', message);
}
