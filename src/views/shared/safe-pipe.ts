import { Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeValue } from '@angular/platform-browser';

/** Has a value bound as it is, such as the address of a cached file. An absent one is the empty text. */
@Pipe({ name: 'safe' })
export class SafePipe implements PipeTransform {
  readonly #sanitizer = inject(DomSanitizer);

  transform(value: { toString(): string } | null | undefined, kind: string): SafeValue {
    const text = value?.toString() ?? '';
    switch (kind) {
      case 'html':
        return this.#sanitizer.bypassSecurityTrustHtml(text);
      case 'style':
        return this.#sanitizer.bypassSecurityTrustStyle(text);
      case 'script':
        return this.#sanitizer.bypassSecurityTrustScript(text);
      case 'url':
        return this.#sanitizer.bypassSecurityTrustUrl(text);
      case 'resourceUrl':
        return this.#sanitizer.bypassSecurityTrustResourceUrl(text);
      default:
        throw new Error(`Invalid safe type specified: ${kind}`);
    }
  }
}
