/** A cancelled read, download or batch. It is never shown as a failure. */
export class AbortError extends Error {}
