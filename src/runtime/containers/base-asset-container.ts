/*
 * Adds a flip about the vertical axis to the transform that an element container computes. The
 * base class builds the transform first and the rotation goes behind it, both when a caller
 * computes the transform and when yRotation itself changes. Members of the three injected
 * behaviors get their types from the interface that merges with the class.
 */
import { ActivityBehavior } from '../../behaviors/input/activity-behavior';
import { TimerTriggerBehavior } from '../../behaviors/input/timer-trigger-behavior';
import { VisualEffectsBehavior } from '../../behaviors/appearance/visual-effects-behavior';
import { Inject } from '../../core/declaration/behavior-injection';
import { Computor } from '../../core/declaration/computor';
import { InternalProperty } from '../../core/declaration/property';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { ElementContainer } from '../element/element-container';
import { defineInitialValues } from '../element/initial-values';

export interface BaseAssetContainer
  extends TimerTriggerBehavior, ActivityBehavior, VisualEffectsBehavior {}

/** What the containers of all assets, layers, scenes and the experience share. */
@Inject({ behaviors: [TimerTriggerBehavior, ActivityBehavior, VisualEffectsBehavior] })
export class BaseAssetContainer extends ElementContainer {
  static override readonly className: string = 'BaseAssetContainer';

  /** Degrees about the vertical axis, while a transition flips the box. */
  @InternalProperty({ affectRendering: true, notifyChangesSync: true }) yRotation!: number;

  override computeTransform(
    scale: number,
    orientation: PropagatingProperty<number> | undefined,
  ): void {
    super.computeTransform(scale, orientation);
    if (this.yRotation !== 0) {
      this.transform = `${this.transform} rotateY(${this.yRotation}deg)`;
    }
  }

  /**
   * Goes through the whole computation with the current scale and orientation, since appending
   * here would leave the former rotation in the string.
   */
  @Computor({ inputs: ['yRotation'] })
  computeFlippedTransform(): void {
    this.computeTransform(this.scale, this.orientation);
  }
}

defineInitialValues(BaseAssetContainer, { yRotation: 0 });
