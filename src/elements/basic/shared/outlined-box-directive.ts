import { Directive, Input } from '@angular/core';
import type { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { ExperienceService } from '../../../core/experience/experience-service';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { scaleLength } from '../../../views/shared/scale-pipe';

const shadow = '1px 1px 12px #555';

/** Fills the view, and draws an element's outline inside that size, its corners and its shadow. */
@Directive({
  selector: '[outlinedBox]',
  host: {
    style: 'box-sizing: border-box; width: 100%; height: 100%; border-style: solid',
    '[style.border-color]': 'colors.transform(outlinedBox.outlineColor, "solid")',
    '[style.border-width]': 'scale(outlinedBox.outlineThickness ?? 0)',
    '[style.border-radius]': 'isEllipse ? "50%" : scale(outlinedBox.radius)',
    '[style.--inner-radius]': 'scale(innerRadius)',
    '[style.box-shadow]': 'outlinedBox.displayShadow ? scale(shadow) : "none"',
  },
})
export class OutlinedBoxDirective {
  @Input({ required: true }) outlinedBox!: Partial<BackgroundOutlineBehavior>;
  @Input() isEllipse = false;

  protected readonly colors = new CssColorPipe();
  protected readonly shadow = shadow;

  /** For what lines the outline from inside: with the outer radius it would leave gaps in the corners. */
  protected get innerRadius(): number {
    const { radius = 0, outlineThickness = 0 } = this.outlinedBox;
    return Math.max(radius - outlineThickness, 0);
  }

  protected scale(length: number | string | undefined): string | undefined {
    return scaleLength(length, 'px', ExperienceService.getInstance().scale);
  }
}
