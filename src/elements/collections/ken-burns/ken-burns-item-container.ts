/*
 * Models the box of one slide, whose zoom, shift and fade are animated as plain properties.
 * Changes of these are turned into two derived values that the view reads: the transform and the
 * applied opacity.
 */
import { AutoscrollItemBehavior } from '../../../behaviors/autoscroll/autoscroll-item-behavior';
import { FocusableItemBehavior } from '../../../behaviors/collections/focusable-item-behavior';
import { OpenItemBehavior } from '../../../behaviors/opening/open-item-behavior';
import { Inject } from '../../../core/declaration/behavior-injection';
import { Computor } from '../../../core/declaration/computor';
import { InternalProperty } from '../../../core/declaration/property';
import { ExperienceService } from '../../../core/experience/experience-service';
import { defineInitialValues } from '../../../runtime/element/initial-values';
import { FillingItemContainer } from '../shared/filling-item-container';

export interface KenBurnsItemContainer
  extends FocusableItemBehavior, AutoscrollItemBehavior, OpenItemBehavior {}

/** Its offsets act through the transform, which moves by fractions of a pixel and needs no layout. */
@Inject({ behaviors: [FocusableItemBehavior, AutoscrollItemBehavior, OpenItemBehavior] })
export class KenBurnsItemContainer extends FillingItemContainer {
  static override readonly className: string = 'KenBurnsItemContainer';

  /** The share of the item's own opacity that the slide show lets through. */
  @InternalProperty({ notifyChangesSync: true }) opacityFactor!: number;

  @Computor({ inputs: ['opacityFactor', 'opacity'] })
  computeAppliedOpacity(): void {
    // Keeping the factor apart preserves the item's own opacity: an item at 0.5 is drawn at 0.25
    // halfway through a fade.
    this.appliedOpacity = this.opacityFactor * this.opacity;
  }

  /**
   * The offsets are part of the transform here, so a change of either has to rebuild it.
   */
  @Computor({ inputs: ['left', 'top'] })
  computeShiftedTransform(): void {
    this.computeTransform();
  }

  override computeTransform(): void {
    // This scale is that of the experience, while this.scale below is the zoom of the slide. The
    // shifts stand before the zoom so that it does not enlarge them: left -60 at an experience
    // scale of 2 gives -120.
    const { scale } = ExperienceService.getInstance();
    this.transform =
      `translateX(${(this.left ?? 0) * scale}${this.leftUnit}) ` +
      `translateY(${(this.top ?? 0) * scale}${this.topUnit}) ` +
      `scale(${this.scale}) rotate(${this.orientation?.localValue ?? 0}deg)`;
  }
}

defineInitialValues(KenBurnsItemContainer, { opacityFactor: 1 });
