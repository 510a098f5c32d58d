/*
 * Shows, hides, places and reorders an item, and asks its subscribers to change the siblings.
 * Showing and hiding end in show or hide, which start the animator and then, when wanted, send the
 * opposite request for everything else. Before sending it they start a timer, and while that runs,
 * calls marked as coming from another item return at once. Fades work on opacityFactor, which is
 * multiplied with opacity into appliedOpacity, so opacity itself stays untouched. Order requests
 * take a path of their own, through a listener list.
 */
import { TransformBehavior } from '../../behaviors/appearance/transform-behavior';
import {
  type AnimationConfiguration,
  AnimationParameter,
  AnimationTypeParameter,
} from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { VisibilityAnimationType } from '../../core/animation/enumerations';
import { Action } from '../../core/declaration/action';
import { Inject } from '../../core/declaration/behavior-injection';
import { Computor } from '../../core/declaration/computor';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { ListenerList } from '../../core/observation/listener-list';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { defineInitialValues } from '../element/initial-values';
import { BaseAssetContainer } from './base-asset-container';
import { VisibilityAnimator, type VisibilityTargets } from './visibility-animator';

export type VisibilityRequestListener = (
  show: boolean,
  animationType?: VisibilityAnimationType | null,
  configuration?: AnimationConfiguration | null,
) => void;
export type ItemOrderListener = (toBack: boolean) => void;

/**
 * Declaration merging adds TransformBehavior's members to the class's type only; the behaviour
 * itself comes through the Inject decorator, so the two must name the same behaviours.
 */
export interface VisualAssetContainer extends TransformBehavior {}

/** A container with a position, which is shown and hidden by itself, and can ask that of its siblings. */
@Inject({ behaviors: [TransformBehavior] })
export class VisualAssetContainer extends BaseAssetContainer {
  static override readonly className: string = 'VisualAssetContainer';

  /** Milliseconds for which an item that asked something of its siblings ignores what they ask. */
  static readonly KEEP_CURRENT_VISIBILITY_DURATION = 100;

  /** The part of the opacity that showing and hiding animate. */
  @InternalProperty() opacityFactor!: number;

  @Property({
    displayName: 'Visible',
    type: Boolean,
    defaultValue: true,
    // Both must agree: local true under a hidden parent gives false, and so does local false under
    // a shown one.
    propagatingMethod: (local: boolean, inherited: boolean) => local && inherited,
  })
  declare isShown: PropagatingProperty<boolean>;

  readonly #animator = new VisibilityAnimator(this);
  readonly #visibilityRequestListeners = new Map<unknown, VisibilityRequestListener>();
  readonly #itemOrderListeners = new ListenerList<[boolean]>();
  /** Runs while the siblings' requests are ignored. */
  #keepTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Whether the last run of initializeIsShown saw a hidden item; false at first, so an item that
   * starts out shown does not count as coming back.
   */
  #wasHidden = false;

  /**
   * Halfway through a fade of an item with opacity 0.8, the factor 0.5 gives 0.4; the factor 1 at
   * the end gives 0.8 again.
   */
  @Computor({ inputs: ['opacityFactor', 'opacity'] })
  updateAppliedOpacity(opacityFactor: number, opacity: number): void {
    this.appliedOpacity = opacityFactor * opacity;
  }

  /** However the visibility changed, what an earlier animation left must not contradict it. */
  @Computor({ inputs: ['isShown'] })
  initializeIsShown(isShown: PropagatingProperty<boolean> | undefined): void {
    if (!isShown) {
      return;
    }
    // The local value counts here, not the resulting one, so an item that only its parent hides
    // gets the factor 1.
    this.opacityFactor = isShown.localValue ? 1 : 0;
    // Must be read before the next line overwrites the flag: only a change from hidden to shown is
    // a return.
    const isBack = this.#wasHidden && isShown.localValue;
    this.#wasHidden = !isShown.localValue;
    // A zoom-out ends at scale 0, and an item then shown by its property alone would stay without
    // size. A running scale animation is left alone, since a zoom-in also starts from 0.
    if (isBack && this.scale === 0 && AnimationService.getAnimations(this, 'scale').length === 0) {
      this.scale = 1;
    }
  }

  @Action({
    displayName: 'Show at location',
    description:
      'Show this asset centered at a specified location with or without animation. Use the parameter below to hide everything else in the same layer or same Pinboard collection.',
  })
  showAtLocation(
    @Parameter({ name: 'x', displayName: 'X', description: 'X position', type: Number }) x: number,
    @Parameter({ name: 'y', displayName: 'Y', description: 'Y position', type: Number }) y: number,
    @OthersParameter('hideOtherAssets', 'Hide everything else') hideOthers = false,
    @AnimationTypeParameter animationType?: VisibilityAnimationType | null,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    this.x = x;
    this.y = y;
    this.show(hideOthers, animationType, configuration);
  }

  /** The local visibility decides: an item that only its parent hides is hidden. */
  @Action({
    displayName: 'Toggle Visibility',
    description:
      'Show this item if hidden, hide it if shown. Use the parameter below to perform the opposite action for everything else in the same layer or same Pinboard collection.',
  })
  toggleVisibility(
    @OthersParameter('showOrHideOtherAssets', 'Apply opposite visibility to everything else')
    invertOthers = false,
    @AnimationTypeParameter animationType?: VisibilityAnimationType | null,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    // The same flag arrives in show as hideOthers and in hide as showOthers, so the siblings are
    // asked for the opposite either way.
    this.setVisibility(!this.isShown.localValue, invertOthers, animationType, configuration);
  }

  /** Completes when the container is hidden. */
  @Action({
    displayName: 'Hide',
    description:
      'Hide this item with or without animation. Use the parameter below to show everything else in the same layer or same Pinboard collection.',
  })
  async hide(
    @OthersParameter('showOtherAssetsInCollection', 'Show everything else') showOthers = false,
    @AnimationTypeParameter animationType?: VisibilityAnimationType | null,
    @AnimationParameter configuration?: AnimationConfiguration | null,
    fromOtherItem = false,
  ): Promise<void> {
    if (fromOtherItem && this.#keepTimer !== undefined) {
      return;
    }
    // Started here but awaited only at the end, so the siblings are asked at once and not after
    // this item's animation.
    const completion = this.#animator.hide(animationType, configuration);
    if (showOthers) {
      // Must come before the request: listeners run synchronously, and one could lead a sibling to
      // ask something back of this item.
      this.keepCurrentVisibility();
      this.requestVisibilityChange(true, animationType, configuration);
    }
    await completion;
  }

  @Action({
    displayName: 'Show',
    description:
      'Show this item with or without animation. Use the parameter below to hide everything else in the same layer or same Pinboard collection.',
  })
  show(
    @OthersParameter('hideOtherAssetsInCollection', 'Hide everything else') hideOthers = false,
    @AnimationTypeParameter animationType?: VisibilityAnimationType | null,
    @AnimationParameter configuration?: AnimationConfiguration | null,
    fromOtherItem = false,
  ): void {
    if (fromOtherItem && this.#keepTimer !== undefined) {
      return;
    }
    this.#animator.show(animationType, configuration);
    if (hideOthers) {
      this.keepCurrentVisibility();
      this.requestVisibilityChange(false, animationType, configuration);
    }
  }

  /** Shows or hides, for callers that do not wait for the end. */
  setVisibility(isShown: boolean, ...how: Parameters<VisualAssetContainer['show']>): void {
    if (isShown) {
      this.show(...how);
    } else {
      // The caller gets no promise, so without the catch a failure would surface as an unhandled
      // rejection.
      this.hide(...how).catch(() => {
        // It has logged its failure.
      });
    }
  }

  @Action({
    displayName: 'Move to front',
    description: 'Move this item in front of all other items.',
  })
  pushToForeground(): void {
    this.raiseItemOrderRequested(false);
  }

  @Action({ displayName: 'Send to back', description: 'Move this item behind all other items.' })
  pushToBackground(): void {
    this.raiseItemOrderRequested(true);
  }

  /** Also sets the values from which the animation starts. */
  getVisibilityPropertiesToAnimate(
    animationType?: VisibilityAnimationType | null,
    isHiding = false,
  ): VisibilityTargets {
    const start = this.isShown.resultingValue ? 1 : 0;
    const end = isHiding ? 0 : 1;
    const fades = animationType !== VisibilityAnimationType.Zoom;
    const zooms = !fades || animationType === VisibilityAnimationType.FadeAndZoom;
    // A member that is not animated is set to 1, which clears what another kind of animation left.
    // For a hidden item, Zoom sets opacityFactor to 1 and scale to 0 and returns only scale 1;
    // FadeAndZoom sets both to 0 and returns both as 1. An absent type fades.
    this.opacityFactor = fades ? start : 1;
    this.scale = zooms ? start : 1;
    return { ...(fades && { opacityFactor: end }), ...(zooms && { scale: end }) };
  }

  /** Two items that are shown together, each hiding everything else, must not hide each other. */
  keepCurrentVisibility(): void {
    // A new call restarts the period: after calls at 0 and 60 milliseconds, siblings are heard
    // again at 160.
    clearTimeout(this.#keepTimer);
    this.#keepTimer = setTimeout(() => {
      // The handle doubles as the flag that show and hide test, so it must be reset when the time
      // is up.
      this.#keepTimer = undefined;
    }, VisualAssetContainer.KEEP_CURRENT_VISIBILITY_DURATION);
  }

  /** Replaces the listener of the same key. */
  subscribeToChangeVisibilityRequested(key: unknown, listener: VisibilityRequestListener): void {
    this.#visibilityRequestListeners.set(key, listener);
  }

  unsubscribeFromChangeVisibilityRequested(key: unknown): void {
    this.#visibilityRequestListeners.delete(key);
  }

  /** Asks the collection to show, or to hide, everything else. */
  requestVisibilityChange(...request: Parameters<VisibilityRequestListener>): void {
    for (const listener of this.#visibilityRequestListeners.values()) {
      listener(...request);
    }
  }

  subscribeToChangeItemOrderRequested(listener: ItemOrderListener): void {
    this.#itemOrderListeners.add(listener);
  }

  unsubscribeFromChangeItemOrderRequested(listener: ItemOrderListener): void {
    this.#itemOrderListeners.removeAll(listener);
  }

  raiseItemOrderRequested(toBack = true): void {
    this.#itemOrderListeners.deliver(toBack);
  }

  override dispose(): void {
    // A pending timer would hold on to the disposed container until it fires.
    clearTimeout(this.#keepTimer);
    this.#visibilityRequestListeners.clear();
    this.#itemOrderListeners.clear();
    super.dispose();
  }
}

defineInitialValues(VisualAssetContainer, { opacityFactor: 1 });

/**
 * Has to be a hoisted function declaration: the decorators in the class above call it before
 * execution reaches this line, where a const would still be uninitialized.
 */
function OthersParameter(name: string, displayName: string): ParameterDecorator {
  return Parameter({ name, displayName, description: `${displayName}.`, type: Boolean });
}
