/*
 * Turns changes of a slide show's position and autoscroll state into animations of its item
 * containers. cut() replaces everything with the selected item at once; fadeToSelected() lays the
 * incoming and the outgoing item over each other, starts a new movement and sets a timer for the
 * hand-over. That hand-over moves currentItemIndex on and lets the autoscroll begin its next wait.
 * Pausing, resuming and stopping act on the items held here, the first of which is the selected
 * one.
 */
import { AutoscrollManager } from '../../../behaviors/autoscroll/autoscroll-manager';
import { EAutoscrollState } from '../../../behaviors/autoscroll/enumerations';
import { AnimationService } from '../../../core/animation/animation-service';
import { ERepeatBehavior, ETweeningTypes } from '../../../core/animation/enumerations';
import { EElementState } from '../../../core/declaration/element-state';
import { LoggerService } from '../../../core/logging/logger-service';
import { RenderEngine } from '../../../core/pipeline/render-engine';
import { SteadyClock } from '../../../core/utils/steady-clock';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { drawEffect } from './effect';
import type { KenBurnsCollection } from './ken-burns-collection';
import { KenBurnsItemContainer } from './ken-burns-item-container';

const { Paused, Playing, Stopped, WaitingMedia } = EAutoscrollState;
/** The share of a fade after which the incoming item counts as shown. */
const handOverPoint = 0.9;

/** Moves and fades the items of a slide show, in step with its autoscroll. */
export class SlideProjector {
  /** The item that is shown or fading in, and the one that it replaces. */
  items: readonly KorvelElement[] = [];

  /**
   * Set by the first movement and not cleared again, so a later cut() starts the new item moving
   * right away.
   */
  #isStarted = false;
  #startTime = SteadyClock.now();
  #handOverTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly show: KenBurnsCollection) {}

  /** Shows the selected item without a fade, and with a new movement once the show runs. */
  cut(): void {
    const { show } = this;
    const item = show.visibleItems[show.currentPointedIndex] as KorvelElement | undefined;
    // Has to run while the former items are still held, since it is their animations and their
    // timer that it ends.
    this.end();
    this.#draw(item ? [item] : []);
    show.nextItemIndex = -1;
    if (item) {
      pose(item, { opacityFactor: 1, scale: 1, left: 0, top: 0 });
    }
    if (this.#isStarted || AutoscrollManager.hasAutoscrollBeenInitialized(show)) {
      this.#start();
    }
    show.updateAutoscrollCurrentItem({ isRefresh: true });
  }

  fadeToSelected(): void {
    const { show } = this;
    const incoming = show.visibleItems[show.currentPointedIndex] as KorvelElement | undefined;
    const outgoing = this.items.at(0);
    if (incoming === outgoing) {
      // Moves that undid each other have stopped the autoscroll's timer all the same.
      this.#handOver();
      return;
    }
    if (!incoming || !outgoing) {
      this.cut();
      return;
    }
    const seconds = show.getTransitionDuration();
    // The item that was still fading out from an earlier move is dropped, or becomes the incoming
    // one again. Its old animations would otherwise work against the new ones.
    this.#forEachContainer(this.items.slice(1), 'stopAnimationsForElement');
    this.#draw([incoming, outgoing]);
    show.nextItemIndex = show.currentPointedIndex;
    pose(incoming, { opacityFactor: 0 });
    tween(outgoing, { opacityFactor: 0 }, seconds);
    tween(incoming, { opacityFactor: 1 }, seconds);
    // The movement also covers the fade. With 8 and 2 seconds it lasts 10, while the item is gone
    // after 7.8 + 2 = 9.8, so it does not stand still before it has faded out.
    this.#move(incoming, show.displayDuration.totalSeconds + seconds);
    // A move during a fade replaces the earlier hand-over; a fade of 2 seconds hands over after
    // 1800 milliseconds.
    clearTimeout(this.#handOverTimer);
    this.#handOverTimer = setTimeout(() => this.#handOver(), seconds * handOverPoint * 1000);
  }

  /**
   * An arrow function held in a field, so it keeps its `this` when passed as a callback and can be
   * unsubscribed by the same reference.
   */
  readonly followAutoscroll = (former: EAutoscrollState, state: EAutoscrollState): void => {
    if (state === Stopped) {
      this.#stop();
    } else if (!this.#isStarted && (state !== Paused || former === Stopped)) {
      // An autoscroll that is switched on again begins with a pause, which the visitor need not see.
      this.#start();
    } else if (state === Paused) {
      this.show.onAutoscrollPaused();
      // Read by getAutoscrollItemDurationOverride() to work out how long the item may stay after
      // the pause.
      this.show.elapsedAnimationDuration = (SteadyClock.now() - this.#startTime) / 1000;
      this.#forEachContainer(this.items, 'pauseAnimationsForElement');
    } else if (former === Paused && (state === Playing || state === WaitingMedia)) {
      this.#forEachContainer(this.items, 'resumeAnimationsForElement');
    }
  };

  end(): void {
    clearTimeout(this.#handOverTimer);
    this.#stop();
    // A pointed index below 0 becomes 0, so currentItemIndex does not turn negative.
    this.show.currentItemIndex = Math.max(this.show.currentPointedIndex, 0);
  }

  #start(): void {
    const item = this.items.at(0);
    // Without an item, or before the show is loaded, nothing moves and #isStarted stays as it was.
    if (item && this.show.state === EElementState.Loaded) {
      this.#move(item, this.show.displayDuration.totalSeconds);
    }
  }

  /** The items stay where they are, but not half faded. */
  #stop(): void {
    this.#forEachContainer(this.items, 'stopAnimationsForElement');
    // Position 0 is the selected item, so a fade that is broken off ends with that one in full
    // view.
    this.items.forEach((item, position) => pose(item, { opacityFactor: position === 0 ? 1 : 0 }));
  }

  #move(item: KorvelElement, seconds: number): void {
    const { appliedWidth = 0, appliedHeight = 0 } = this.show.container ?? {};
    const { start, end } = drawEffect(this.show, appliedWidth, appliedHeight);
    this.#isStarted = true;
    this.#startTime = SteadyClock.now();
    // The tween is given the end values alone, so the item has to be put at its start first.
    pose(item, start);
    tween(item, end, seconds);
  }

  #handOver(): void {
    // Must come before the update, which should find the new item as the current one.
    this.show.currentItemIndex = Math.max(this.show.currentPointedIndex, 0);
    this.show.updateAutoscrollCurrentItem();
  }

  #draw(items: KorvelElement[]): void {
    this.items = items;
    // The outgoing item comes second and so lies on top, fading away to uncover the incoming one.
    items.forEach((item, zIndex) => pose(item, { zIndex }));
    RenderEngine.askComponentUpdate(this.show);
  }

  #forEachContainer(
    items: readonly KorvelElement[],
    operation: `${'pause' | 'resume' | 'stop'}AnimationsForElement`,
  ): void {
    for (const { container } of items) {
      if (container) {
        AnimationService[operation](container);
      }
    }
  }
}

function pose({ container }: KorvelElement, members: Record<string, number>): void {
  // Containers of another class are left alone, as they lack the two methods called below.
  if (container instanceof KenBurnsItemContainer) {
    Object.assign(container, members);
    // The item may be drawn before its container hears of the change.
    container.computeTransform();
    container.computeAppliedOpacity();
  }
}

/**
 * Runs once and keeps the end values. If the animation fails, the item is put at its end pose and
 * the failure is logged, so the show goes on with it in place.
 */
function tween(item: KorvelElement, members: Record<string, number>, duration: number): void {
  const configuration = {
    duration,
    tweeningTypes: ETweeningTypes.Linear,
    runningCount: 1,
    repeatBehavior: ERepeatBehavior.AutoReverse,
    delayBeforeRepeat: 0,
    resetAtEnd: false,
  };
  if (item.container) {
    AnimationService.animate(item.container, configuration, members).catch((failure: unknown) => {
      pose(item, members);
      LoggerService.error('player', 'Fail to animate an item of a slide show.', failure);
    });
  }
}
