import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { ERepeatBehavior, ETweeningTypes } from '../../core/animation/enumerations';
import type { RunningAnimation } from '../../core/animation/running-animation';
import type { ElementContainer } from '../../runtime/element/element-container';

const enlargement = 1.03;

export const pickUpTiming: AnimationConfiguration = {
  duration: 0.5,
  tweeningTypes: ETweeningTypes.Linear,
  runningCount: 1,
  repeatBehavior: ERepeatBehavior.AutoReverse,
  delayBeforeRepeat: 0,
  resetAtEnd: false,
};

/** Makes an item a little larger while it is held. */
export class PickUpAnimation {
  readonly #container: ElementContainer;
  #originalScale = 1;
  /** The enlargement, also when it has played, until the item is put down. */
  #enlarging: RunningAnimation | undefined;

  constructor(container: ElementContainer) {
    this.#container = container;
  }

  start(): void {
    // Half-way through an animation the scale is not the item's own.
    if (!this.#running) {
      this.#originalScale = this.#container.scale;
    }
    this.#animateTo(this.#originalScale * enlargement);
    this.#enlarging = this.#running;
  }

  stop(): void {
    if (this.#enlarging) {
      this.#enlarging = undefined;
      this.#animateTo(this.#originalScale);
    }
  }

  /** Puts the item down at once, unless an action has taken its scale over. */
  cancel(): void {
    if (this.#enlarging && (this.#running ?? this.#enlarging) === this.#enlarging) {
      AnimationService.deleteConflictingAnimations(this.#container, { scale: true });
      this.#container.scale = this.#originalScale;
    }
    this.#enlarging = undefined;
  }

  get #running(): RunningAnimation | undefined {
    return AnimationService.getAnimations(this.#container, 'scale').at(0);
  }

  #animateTo(scale: number): void {
    void AnimationService.animate(this.#container, pickUpTiming, { scale });
  }
}
