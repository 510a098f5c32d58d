import { UAParser } from 'ua-parser-js';
import { clamp } from './numbers';

interface HeapStatistics {
  jsHeapSizeLimit: number;
  totalJSHeapSize: number;
}

const mebibyte = 1024 * 1024;

export class PlatformsUtils {
  // eslint-disable-next-line no-restricted-syntax -- Published plug-ins ask for it by this name.
  static readonly isTizen = navigator.userAgent.includes('Tizen');

  static isSafariBrowser(): boolean {
    return /Safari|WebKit/.test(new UAParser(navigator.userAgent).getBrowser().name ?? '');
  }

  /** How many bytes downloads may hold at once: a part of the free heap, where the page knows it. */
  static getAvailableMemoryLimit(
    fraction: number,
    fallback = 500 * mebibyte,
    minimum = 50 * mebibyte,
    maximum = 1024 * mebibyte,
  ): number {
    const { memory } = performance as { memory?: HeapStatistics };
    const limit = memory ? (memory.jsHeapSizeLimit - memory.totalJSHeapSize) * fraction : fallback;
    return clamp(limit, minimum, maximum);
  }
}
