/** Also every browser on iPhones and iPads. */
const isWebKit = navigator.vendor.startsWith('Apple');

/**
 * For the way back, WebKit keeps a page that somebody leaves with its worker as it is, also in the middle of a
 * write: the databases stay locked, and no later start gets past them. Such a page gives its worker up, and
 * begins anew when it is shown again.
 */
export function endWithKeptPage(worker: Worker): Worker {
  if (isWebKit) {
    window.addEventListener('pagehide', ({ persisted }) => {
      if (persisted) {
        worker.terminate();
        window.addEventListener('pageshow', () => location.reload());
      }
    });
  }
  return worker;
}

/**
 * iPhones enlarge the page for a text field with small letters, and leave it so. There the limit stops only
 * that; other phones would lose the pinch.
 */
export function keepPageSize(): void {
  if (navigator.userAgent.includes('iPhone')) {
    const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
    viewport!.content += ', maximum-scale=1';
  }
}
