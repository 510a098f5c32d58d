import { EnvironmentService } from '../../core/environment/environment-service';

/** Milliseconds. */
const longestSilence = 60_000;

const openTransfers = new Set<AbortController>();
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Runs a transfer, whose signal makes it fail as on a lost connection when no transfer of any download has
 * received a byte for a minute. One alone may well wait longer: a browser holds requests back until
 * others to the same host have ended.
 */
export async function limitSilence<Result>(
  cancellation: AbortSignal | null | undefined,
  transfer: (signal: AbortSignal, onBytes: () => void) => Promise<Result>,
): Promise<Result> {
  const controller = new AbortController();
  const cancel = () => controller.abort();
  cancellation?.addEventListener('abort', cancel);
  if (cancellation?.aborted) {
    cancel();
  }
  if (!EnvironmentService.isScrivelPlayMode && openTransfers.add(controller).size === 1) {
    restartTimer();
  }
  try {
    return await transfer(controller.signal, restartTimer);
  } finally {
    cancellation?.removeEventListener('abort', cancel);
    openTransfers.delete(controller);
    if (openTransfers.size === 0) {
      clearTimeout(timer);
    }
  }
}

function restartTimer(): void {
  clearTimeout(timer);
  if (openTransfers.size > 0) {
    timer = setTimeout(failOpenTransfers, longestSilence);
  }
}

function failOpenTransfers(): void {
  const silent = [...openTransfers];
  openTransfers.clear();
  for (const controller of silent) {
    controller.abort(new TypeError('The server has stopped answering.'));
  }
}
