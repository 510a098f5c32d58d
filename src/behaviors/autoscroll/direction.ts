import { isAutoscrollCollection } from './autoscroll-collection';
import { isIndexableCollection } from '../shared/collection-kinds';
import { EAutoscrollEndBehavior } from './enumerations';
import type { AutoscrollContext } from './autoscroll-context';

export type IndexLimit = 'first' | 'last';

/** Plans what follows the item at that end. */
export function planAtLimit(context: AutoscrollContext, limit: IndexLimit): void {
  const { autoscroll, autoscrollEndBehavior } = context.collection;
  if (!autoscroll) {
    return;
  }
  if (limit !== 'last') {
    context.scrollDirectionAfterCurrentItem = 'forward';
  } else if (autoscrollEndBehavior === EAutoscrollEndBehavior.Stop) {
    context.stopAfterCurrentItem = true;
  } else {
    context.scrollDirectionAfterCurrentItem =
      autoscrollEndBehavior === EAutoscrollEndBehavior.Reverse ? 'backward' : 'jumpToStart';
  }
}

/** Plans for the ends at which the displayed item stands, and drops what was planned for the others. */
export function planForPosition(
  context: AutoscrollContext,
  isFirst: boolean,
  isLast: boolean,
): void {
  if (isFirst) {
    planAtLimit(context, 'first');
  }
  if (isLast) {
    planAtLimit(context, 'last');
  } else if (context.collection.autoscrollEndBehavior === EAutoscrollEndBehavior.Stop) {
    context.stopAfterCurrentItem = false;
  }
  if (!isFirst && !isLast && context.scrollDirectionAfterCurrentItem) {
    if (context.scrollDirection === 'jumpToStart') {
      context.scrollDirection = 'forward';
    }
    context.scrollDirectionAfterCurrentItem = undefined;
  }
}

export function refreshScrollDirection(context: AutoscrollContext, itemId?: number): void {
  const { collection } = context;
  // What has scopes of its own reports positions, which may equal the identifier of any item.
  if (collection.getAutoscrollScopeForItemOverride) {
    return;
  }
  if (isAutoscrollCollection(collection) && collection.canAutoscrollBackwardOrForward()) {
    const { visibleItems } = collection;
    const position = visibleItems.findIndex(({ korvelId }) => korvelId === itemId);
    planForPosition(context, position === 0, position >= 0 && position === visibleItems.length - 1);
  }
}

/**
 * A collection can have come to an end while its autoscroll was off. A move beyond that end would show
 * no other item, and nothing would follow it.
 */
export function planForStart(context: AutoscrollContext): void {
  const { collection } = context;
  if (
    isIndexableCollection(collection) &&
    !collection.autoscrollForwardOverride &&
    !collection.isLoopingCollection &&
    collection.totalItemsCount > 1
  ) {
    const index = collection.currentPointedIndex;
    planForPosition(context, index === 0, index === collection.totalItemsCount - 1);
  }
}
