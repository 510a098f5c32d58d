import { Pipe, type PipeTransform } from '@angular/core';
import type { Color } from '../../core/values/color';
import { firstColorOf } from '../../core/values/first-color';

/**
 * A colour or gradient as CSS, written anew only when it changes. Lines, carets and fields can't be drawn
 * in a gradient: as "solid" it gives its first colour.
 */
@Pipe({ name: 'cssColor' })
export class CssColorPipe implements PipeTransform {
  transform(color: Color | null | undefined, kind?: 'solid'): string | undefined {
    return (kind === 'solid' ? firstColorOf(color) : color)?.toString();
  }
}
