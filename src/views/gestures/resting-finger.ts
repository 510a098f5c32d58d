import type { Subscriptions } from '../base/subscriptions';

/**
 * Browsers open their menu for a finger that rests, and Firefox then takes away what it holds. What can be
 * edited or selected keeps it: phones offer "Copy" there.
 */
export function closeMenuOfRestingFinger(host: HTMLElement, subscriptions: Subscriptions): void {
  let isFinger = false;
  const onPress = ({ pointerType }: PointerEvent) => {
    isFinger = pointerType === 'touch';
  };
  const onMenu = (event: Event) => {
    const node = event.target as Element;
    if (isFinger && !node.matches(':read-write') && !isSelectable(node)) {
      event.preventDefault();
    }
  };
  subscriptions.listen(host, 'pointerdown', onPress, { capture: true });
  subscriptions.listen(host, 'contextmenu', onMenu);
}

/** Safari knows only the prefixed name, and Firefox answers "auto" for what follows from the parent. */
function isSelectable(node: Element | null): boolean {
  const value = node && getComputedStyle(node).getPropertyValue('-webkit-user-select');
  return value === 'auto' ? isSelectable(node!.parentElement) : value !== 'none';
}
