import { isPresent } from './is-present';

export class StringUtils {
  /** The bytes that each 16-bit unit needs, the low one first. */
  static getBytes(text: string | null | undefined): number[] {
    const bytes: number[] = [];
    for (let index = 0; index < (text?.length ?? 0); index++) {
      const unit = text!.charCodeAt(index);
      bytes.push(unit & 0xff);
      if (unit > 0xff) {
        bytes.push(unit >> 8);
      }
    }
    return bytes;
  }

  static toLowerCaseFirstChar(text: string): string;
  static toLowerCaseFirstChar(text: string | null | undefined): string | null;
  static toLowerCaseFirstChar(text: string | null | undefined): string | null {
    return isPresent(text) ? text.charAt(0).toLowerCase() + text.slice(1) : null;
  }

  static toUpperCaseFirstChar(text: string): string;
  static toUpperCaseFirstChar(text: string | null | undefined): string | null;
  static toUpperCaseFirstChar(text: string | null | undefined): string | null {
    return isPresent(text) ? text.charAt(0).toUpperCase() + text.slice(1) : null;
  }

  /** For names that may hold a blank, such as those of font families. */
  static encloseWithQuotes<T extends string | null | undefined>(text: T): T | string {
    return text?.includes(' ') ? `"${text}"` : text;
  }
}
