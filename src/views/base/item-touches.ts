import { noteUse } from '../../runtime/collections/item-use';
import { ElementViews } from '../../runtime/element/element-views';
import type { Subscriptions } from './subscriptions';

/** Notes for the elements below the host that a visitor has done something to them, in whatever way. */
export function followItemTouches(host: HTMLElement, subscriptions: Subscriptions): void {
  for (const type of ['pointerdown', 'wheel', 'keydown', 'click']) {
    subscriptions.listen(
      host,
      type,
      ({ target }) => {
        const [view] = ElementViews.around(target as Node | null);
        noteUse(view?.element);
      },
      { capture: true, passive: true },
    );
  }
}
