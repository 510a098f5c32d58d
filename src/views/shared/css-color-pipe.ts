import { Pipe, type PipeTransform } from '@angular/core';
import type { Color } from '../../core/values/color';

/** A colour or gradient as CSS, written anew only when it changes. */
@Pipe({ name: 'cssColor' })
export class CssColorPipe implements PipeTransform {
  transform(color: Color | null | undefined): string | undefined {
    return color?.toString();
  }
}
