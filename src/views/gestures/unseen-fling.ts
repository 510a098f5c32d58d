import type { Subscriptions } from '../base/subscriptions';

/** Page pixels. Safari also tells of smaller moves, and sends no click once one has been claimed. */
const tapTolerance = 8;

/**
 * Chromium lets a flick glide on unseen where it may not scroll, and takes the next tap for the one that
 * stops that glide: no click comes of it, for which framed pages wait. It doesn't when the page claims
 * the moves, from the first on.
 */
export function preventUnseenFlings(host: HTMLElement, subscriptions: Subscriptions): void {
  let start: { x: number; y: number } | undefined;
  const onStart = ({ target, touches }: TouchEvent) => {
    const { clientX: x, clientY: y } = touches[0];
    start = forbidsScrolling(target as Element) ? { x, y } : undefined;
  };
  const onMove = (event: TouchEvent) => {
    const { clientX, clientY } = event.touches[0];
    const distance = start ? Math.hypot(clientX - start.x, clientY - start.y) : 0;
    if (distance >= tapTolerance && event.cancelable) {
      event.preventDefault();
    }
  };
  subscriptions.listen(host, 'touchstart', onStart, { capture: true, passive: true });
  subscriptions.listen(host, 'touchmove', onMove, { capture: true, passive: false });
}

/** What scrolls by itself does not inherit the restriction. */
function forbidsScrolling(node: Element | null): boolean {
  if (!node) {
    return false;
  }
  const { touchAction, overflow } = getComputedStyle(node);
  return (
    touchAction === 'none' ||
    (!/auto|scroll/.test(overflow) && forbidsScrolling(node.parentElement))
  );
}
