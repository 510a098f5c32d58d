/*
 * Binds the size, border and background of a host element to a collection and its container.
 * Lengths of the collection are multiplied by the scale of the experience, while the border is
 * not: at scale 0.5 a width of 400 becomes 200 px and a radius of 10 becomes 5 px, but the border
 * stays 1 px. Because of `border-box`, that border lies within the given size.
 */
import { Directive, Input } from '@angular/core';
import type { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { ExperienceService } from '../../../core/experience/experience-service';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';

/** Gives a collection's viewport its size, border and background. */
@Directive({
  selector: '[outlinedBox]',
  host: {
    style: 'box-sizing: border-box; border-style: solid',
    '[style.width.px]': '(outlinedBox.container?.appliedWidth ?? 0) * experience.scale',
    '[style.height.px]': '(outlinedBox.container?.appliedHeight ?? 0) * experience.scale',
    '[style.border-radius.px]': 'outlinedBox.radius * experience.scale',
    '[style.border-width.px]': 'borderWidthOf(outlinedBox)',
    '[style.border-color]': 'colors.transform(outlinedBox.outlineColor, "solid")',
    '[style.background]': 'colors.transform(outlinedBox.backgroundColor)',
  },
})
export class OutlinedBoxDirective {
  @Input({ required: true }) outlinedBox!: KorvelElement & BackgroundOutlineBehavior;

  /**
   * Host expressions reach only members of the instance, hence these fields, even for the plain
   * function `borderWidthOf`.
   */
  protected readonly experience = ExperienceService.getInstance();
  protected readonly colors = new CssColorPipe();
  protected readonly borderWidthOf = borderWidthOf;
}

/** In page pixels, at any scale. */
export function borderWidthOf({ outlineColor }: BackgroundOutlineBehavior): number {
  // Only an alpha of exactly '00' removes the border; with no outline colour at all the width is
  // still 1.
  return outlineColor?.alpha === '00' ? 0 : 1;
}
