/*
 * Holds the settings and the navigation of a slide show that runs on the autoscroll behavior.
 * Steps and jumps meet in goToIndex(), which moves selectedIndex; the view's SlideProjector then
 * runs the fade and brings currentItemIndex after it. Until that hand-over the two differ on
 * purpose, and getCurrentItemForAutoscrollOverride() still gives the outgoing item. The length of
 * the next wait depends on whether the show was running or paused.
 */
import { AutoscrollBehavior } from '../../../behaviors/autoscroll/autoscroll-behavior';
import { AutoscrollManager } from '../../../behaviors/autoscroll/autoscroll-manager';
import { CollectionBehavior } from '../../../behaviors/collections/collection-behavior';
import { CollectionFocusBehavior } from '../../../behaviors/collections/collection-focus-behavior';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { goToIndexAction, indexParameter } from '../../../behaviors/collections/go-to-declarations';
import { IndexableBehavior } from '../../../behaviors/collections/indexable-behavior';
import { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import { Action } from '../../../core/declaration/action';
import { Collection } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { InternalProperty, Property } from '../../../core/declaration/property';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { isPresent } from '../../../core/utils/is-present';
import { clamp } from '../../../core/utils/numbers';
import { Time } from '../../../core/values/time';
import { TypeConversionService } from '../../../core/values/type-conversion-service';
import { defineInitialValues } from '../../../runtime/element/initial-values';
import { FilledCollection } from '../shared/filled-collection';
import { EKenBurnsTransitionMode } from './effect';
import { KenBurnsItemContainer } from './ken-burns-item-container';

/**
 * Pairs of a trigger and the name of the method that it calls. The methods are found by these
 * strings, so renaming one means changing it here too.
 */
const autoscrollReactions = [
  ['autoscrollActivated', 'onAutoscrollResumed'],
  ['autoscrollDeactivated', 'onAutoscrollPaused'],
  ['isAutoscrolled', 'onAutoscrollResumed'],
] as const;
/** Seconds for which an item stands alone when its fade would take all its time. */
const shortestDisplay = 0.5;

/**
 * Merges with the class of the same name, so that the members of the behaviors are known to the
 * type checker. It yields no code at run time; keep it in step with the list in the decorator.
 */
export interface KenBurnsCollection
  extends
    CollectionBehavior,
    IndexableBehavior,
    AutoscrollBehavior,
    CollectionInteractivityBehavior,
    CollectionFocusBehavior,
    OpeningCollectionBehavior {}

/** A slide show whose items slowly zoom and drift, and fade into each other. */
@Collection({
  name: 'Ken Burns Effect',
  container: KenBurnsItemContainer,
  behaviors: [
    CollectionBehavior,
    IndexableBehavior,
    AutoscrollBehavior,
    CollectionInteractivityBehavior,
    CollectionFocusBehavior,
    OpeningCollectionBehavior,
  ],
})
export class KenBurnsCollection extends FilledCollection {
  static override readonly className: string = 'KenBurnsCollection';

  @Property({
    displayName: 'Display duration',
    description: 'Display duration.',
    type: Time,
    defaultValue: Time.fromSeconds(8),
  })
  _displayDuration!: Time;

  @Property({
    displayName: 'Transition duration',
    description: 'Transition duration.',
    type: Time,
    defaultValue: Time.fromSeconds(2),
  })
  _transitionDuration!: Time;

  @Property({
    displayName: 'Type of zoom',
    description: 'Type of zoom.',
    type: EKenBurnsTransitionMode,
    defaultValue: EKenBurnsTransitionMode.ZoomIn,
  })
  transitionMode!: EKenBurnsTransitionMode;

  /**
   * A zoom below 1 would let the item shrink inside its box and bare the edges, hence the lower
   * bound.
   */
  @Property({
    displayName: 'Min possible zoom',
    description: 'Min possible zoom.',
    type: Number,
    defaultValue: 1.3,
    minValue: 1,
    maxValue: 5,
  })
  minZoom!: number;

  @Property({
    displayName: 'Max possible zoom',
    description: 'Max possible zoom.',
    type: Number,
    defaultValue: 1.3,
    minValue: 1,
    maxValue: 5,
  })
  maxZoom!: number;

  /**
   * A share of the room that the zoom leaves at the edges: 0 keeps the item centred, 1 may move it
   * right up to its edge.
   */
  @Property({
    displayName: 'Min possible translation',
    description: 'Min possible translation.',
    type: Number,
    defaultValue: 0.2,
    minValue: 0,
    maxValue: 1,
  })
  minTranslation!: number;

  @Property({
    displayName: 'Max possible translation',
    description: 'Max possible translation.',
    type: Number,
    defaultValue: 1,
    minValue: 0,
    maxValue: 1,
  })
  maxTranslation!: number;

  /**
   * Degrees that give the direction of the shift: 0 moves the zoomed item to the left, 90 moves it
   * down.
   */
  @Property({
    displayName: 'Min possible angle',
    description: 'Min possible angle.',
    type: Number,
    defaultValue: -180,
    minValue: -180,
    maxValue: 180,
  })
  minAngle!: number;

  @Property({
    displayName: 'Max possible angle',
    description: 'Max possible angle.',
    type: Number,
    defaultValue: 180,
    minValue: -180,
    maxValue: 180,
  })
  maxAngle!: number;

  /** The item that is shown: it follows the selected one when the fade is nearly over. */
  @InternalProperty({ affectRendering: true }) currentItemIndex!: number;
  /** The item that was last faded in; -1 for none. */
  @InternalProperty({ affectRendering: true }) nextItemIndex!: number;

  /**
   * Chooses the formula in getAutoscrollItemDurationOverride(): a full wait while true, the rest
   * of a paused one while false.
   */
  isAutoscrolling = true;
  /** Seconds that the item had been moving when it was last paused. */
  elapsedAnimationDuration = 0;

  get displayDuration(): Time {
    return this._displayDuration;
  }

  set displayDuration(given: Time) {
    const duration = TypeConversionService.convert(given, Time) as Time | null | undefined;
    // A value that converts to null or undefined leaves the former duration in force, as when a
    // bound source has no data yet.
    if (isPresent(duration) && duration !== this._displayDuration) {
      this._displayDuration = duration;
      this.autoscrollItemDuration = this._displayDuration.totalIntegerSeconds;
    }
  }

  get transitionDuration(): Time {
    return this._transitionDuration;
  }

  set transitionDuration(given: Time) {
    const duration = TypeConversionService.convert(given, Time) as Time | null | undefined;
    if (isPresent(duration)) {
      this._transitionDuration = duration;
    }
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    // The triggers that are already there are kept, and the show's own ones, which target this
    // same element, come after them.
    this.internalTriggers = [
      ...(this.internalTriggers ?? []),
      ...autoscrollReactions.map(([trigger, name]) => ({
        trigger,
        actions: [{ name, target: this.korvelId, delay: 0 }],
      })),
    ];
  }

  /**
   * The index counts from 1 and is clamped: among four items, 9 leads to 4 and 0 to 1. Going to
   * the item that is already selected does nothing, so no wait is restarted.
   */
  @Action(goToIndexAction)
  goToIndex(@Parameter(indexParameter) index: number): void {
    if (this.totalItemsCount <= 0) {
      // It waits there for the items.
      this.selectedIndex = index;
      return;
    }
    // The inner maximum keeps the upper bound at 1 or more when there are items but none of them
    // is visible yet.
    const target = clamp(index, 1, Math.max(this.visibleItems.length, 1));
    if (target !== this.selectedIndex) {
      // Must come before selectedIndex moves, since it keeps the position that is being left as
      // the current one during the fade.
      this.currentItemIndex = this.currentPointedIndex;
      this.selectedIndex = target;
      this.updateAutoscrollCurrentItemWithNoTimeout();
    }
  }

  @Action({ displayName: 'Next', description: 'Go to the next item.' })
  goToNext(): void {
    this.#step(this.scrollBy);
  }

  @Action({ displayName: 'Previous', description: 'Go to the previous item.' })
  goToPrevious(): void {
    this.#step(-this.scrollBy);
  }

  onAutoscrollPaused(): void {
    this.isAutoscrolling = false;
  }

  onAutoscrollResumed(): void {
    this.isAutoscrolling = true;
  }

  /** In seconds. */
  getTransitionDuration(): number {
    const display = this.displayDuration.totalSeconds;
    const transition = this.transitionDuration.totalSeconds;
    // A fade as long as the display time or longer is cut to leave half a second: a display of 1
    // and a transition of 3 give 0.5. A display under half a second gives 0, not a negative fade.
    return Math.max(transition < display ? transition : display - shortestDisplay, 0);
  }

  /** The next wait starts when the fade is nearly over. */
  updateAutoscrollCurrentItemWithNoTimeout(): void {
    this.updateAutoscrollCurrentItem();
    // No wait runs from here until SlideProjector calls updateAutoscrollCurrentItem() again at its
    // hand-over.
    AutoscrollManager.stopTimeout(AutoscrollManager.getContextFromId(this));
  }

  /**
   * Gives null when the index points at no visible item, as in an empty show.
   */
  getCurrentItemForAutoscrollOverride(): number | null {
    return this.visibleItems[this.currentItemIndex]?.korvelId ?? null;
  }

  getAutoscrollItemDurationOverride(): number {
    const display = this.displayDuration.totalSeconds;
    // With a display of 8 and a fade of 2 the wait is 6. It starts 1.8 seconds into the fade, so
    // the items change every 7.8 seconds. Paused after 3 seconds, with a delay of 2, the wait
    // becomes 2 + 8 - 3 = 7.
    return this.isAutoscrolling
      ? display - this.getTransitionDuration()
      : this.autoscrollAfterInteractionDelay + display - this.elapsedAnimationDuration;
  }

  #step(distance: number): void {
    const total = this.totalItemsCount;
    if (total > 0) {
      // The second remainder makes negative steps wrap: from position 0 of 4, a step of -1 gives
      // -1, then 3, and so index 4. The final 1 turns a position into an index.
      this.goToIndex(((((this.currentPointedIndex + distance) % total) + total) % total) + 1);
    }
  }
}

defineInitialValues(KenBurnsCollection, { currentItemIndex: 0, nextItemIndex: -1 });
