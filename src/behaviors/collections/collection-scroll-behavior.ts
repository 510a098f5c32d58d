/*
 * Scrolls a collection by animating its members, usually scrollOffset, toward target values. An
 * action or another caller reaches _scrollTo, which runs the optional callbacks around the
 * animation and records the members that it moves. stopPreviousAnimation uses that record to find
 * what it has to end. Of the properties declared here, the class itself reads only recenterTime;
 * the others hold settings and state for code that works with the collection.
 */
import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { ERepeatBehavior, ETweeningTypes } from '../../core/animation/enumerations';
import type { AnimatedMembers } from '../../core/animation/running-animation';
import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import { CollectionBehavior } from './collection-behavior';

/** What some collections do around a scroll animation. */
interface ScrollCallbacks {
  beforeScrollCallback?(members: AnimatedMembers): void;
  postScrollCallback?(): void;
}

/** A collection that scrolls by pixels. */
export class CollectionScrollBehavior extends CollectionBehavior {
  static override readonly className: string = 'CollectionScrollBehavior';

  /**
   * Read-only for authors, yet it is the member that scrollToOffset animates, so it passes through
   * intermediate values during a scroll.
   */
  @Property({
    displayName: 'Scroll offset',
    description: 'Number of pixels from the beginning edge of the collection',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  scrollOffset!: number;

  @Property({
    displayName: 'Show control indicator',
    description: 'Show control indicator',
    type: Boolean,
    defaultValue: true,
  })
  showScrollIndicator!: boolean;

  @Property({
    displayName: 'Initial scroll effect',
    description: 'Initial scroll effect',
    type: Boolean,
    defaultValue: true,
  })
  initialScrollEffect!: boolean;

  @Property({
    displayName: 'Initial recenter time',
    description: 'Initial recenter time.',
    type: Number,
    defaultValue: 3,
  })
  initialRecenterTime!: number;

  /** Seconds that a scroll animation takes. */
  @Property({
    displayName: 'Recenter time',
    description: 'Recenter time.',
    type: Number,
    defaultValue: 1,
  })
  recenterTime!: number;

  @Property({
    displayName: 'Elasticity at boundary',
    description: 'Elasticity at boundary',
    type: Boolean,
    defaultValue: true,
  })
  allowElasticity!: boolean;

  /** Whether a visitor is scrolling. */
  @Property({
    displayName: 'Is being scrolled',
    description: 'Is being scrolled',
    type: Boolean,
    defaultValue: false,
    readOnly: true,
  })
  isScrolling!: boolean;

  /** How long the collection glides on when it is let go; 0 stops it at once. */
  @Property({
    displayName: 'Soft move speed',
    description: 'Soft move speed',
    type: Number,
    defaultValue: 0.95,
    minValue: 0,
    maxValue: 1,
  })
  softMoveSpeed!: number;

  /**
   * The members of the latest scroll with their target values. It is not cleared when the
   * animation ends.
   */
  previousAnimatedProperties: AnimatedMembers = {};

  /**
   * The scroll methods of this class do not raise it. raiseIndexTriggers in the indexable
   * behaviour does so after a change of index, if the collection has this method.
   */
  @Trigger({
    name: 'Scrolled',
    displayName: 'Scrolled',
    description: 'Raised when this collection has been scrolled.',
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsScrolled(): void {}

  @Action({
    displayName: 'Scroll to an offset',
    description: 'Scroll this collection to the specified offset.',
  })
  async scrollToOffset(
    @Parameter({
      name: 'offset',
      displayName: 'Scroll offset',
      description: 'Number of pixels from the beginning edge of the collection',
      type: Number,
    })
    offset: number,
  ): Promise<void> {
    await this._scrollTo({ scrollOffset: offset });
  }

  /** Moves members of the collection to their values. Without a configuration it takes the recenter time. */
  async _scrollTo(
    members: AnimatedMembers,
    configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    // Taken off the instance, the functions lose their receiver, which is why they are invoked
    // through call.
    const { beforeScrollCallback, postScrollCallback } = this as ScrollCallbacks;
    beforeScrollCallback?.call(this, members);
    // Has to be set before the await. stopPreviousAnimation may be called while the animation runs
    // and would otherwise look for the members of an earlier scroll.
    this.previousAnimatedProperties = members;
    await AnimationService.animate(
      this,
      configuration ?? {
        duration: this.recenterTime,
        tweeningTypes: ETweeningTypes.EaseInOut,
        runningCount: 1,
        repeatBehavior: ERepeatBehavior.AutoReverse,
        delayBeforeRepeat: 0,
        resetAtEnd: false,
      },
      members,
    );
    postScrollCallback?.call(this);
  }

  /** Views call it when the visitor takes over. */
  stopPreviousAnimation(): void {
    // The record names the members to free, so animations of other members of this collection are
    // not asked for. Before the first scroll it is empty.
    AnimationService.deleteConflictingAnimations(this, this.previousAnimatedProperties);
  }
}
