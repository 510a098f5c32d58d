import { Pipe, type PipeTransform } from '@angular/core';
import { type Color, isGradient } from '../../core/values/color';

/**
 * A colour or gradient as CSS, written anew only when it changes. Lines, carets and fields can't be drawn
 * in a gradient: as "solid" it gives its first colour.
 */
@Pipe({ name: 'cssColor' })
export class CssColorPipe implements PipeTransform {
  transform(color: Color | null | undefined, kind?: 'solid'): string | undefined {
    const drawn = kind === 'solid' && isGradient(color) ? color.gradientPoints.at(0)?.color : color;
    return drawn?.toString();
  }
}
