import { Pipe, type PipeTransform } from '@angular/core';
import { StringUtils } from '../../../core/utils/string-utils';

/** A font family as CSS wants it. */
@Pipe({ name: 'encloseQuote' })
export class EncloseQuotePipe implements PipeTransform {
  transform(family: string | null | undefined): string | null | undefined {
    return StringUtils.encloseWithQuotes(family);
  }
}
