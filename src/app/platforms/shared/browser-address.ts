import { LoggerService } from '../../../core/logging/logger-service';

/** Whether the in-app browser may open it. A binding can bring an address from outside data. */
export function acceptBrowserAddress(address: string): boolean {
  const isScript = readScheme(address) === 'javascript:';
  if (isScript) {
    LoggerService.warn('platform', 'The in-app browser does not open "javascript:" addresses.');
  }
  return !isScript;
}

/** As the web view reads it, which overlooks blanks in front and line breaks within. */
function readScheme(address: string): string | undefined {
  try {
    return new URL(address).protocol;
  } catch {
    return undefined;
  }
}
