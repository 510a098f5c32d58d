import type { ErrorCode } from './error-code';

/** A failure with a code, by which page and worker find its texts. */
export class PlayerError extends Error {
  constructor(
    readonly code: ErrorCode,
    /** What caused it. */
    readonly innerError?: unknown,
    message?: string,
  ) {
    super(message);
    this.name = `PlayerError_${code}`;
  }
}
