import { BindingContext } from '../../core/binding/binding-context';
import { isDataSource } from '../../core/binding/data-source';
import { CloneUtils } from '../../core/utils/clone-utils';
import { DataFeed } from '../../runtime/collections/data-feed';
import { DeserializationStrategy } from '../../runtime/collections/deserialization-strategy';
import type { CollectionSource } from '../../runtime/collections/korvel-collection';
import { ElementManager } from '../../runtime/element/element-manager';
import type { KorvelElement } from '../../runtime/element/korvel-element';

export interface ItemCopy {
  /** Absent for data that is not displayed just now. */
  item?: KorvelElement;
  /** As it is configured. It belongs to nobody yet. */
  copy: KorvelElement;
}

/** Copies the item at a place among all items of the sources, counted from 0. */
export async function copyItemAt(
  sources: readonly CollectionSource[],
  place: number,
): Promise<ItemCopy | undefined> {
  let position = place;
  for (const source of place >= 0 ? sources : []) {
    if (source instanceof DataFeed) {
      if (source.hasInfiniteItems || position < source.itemsCount) {
        return copyGeneratedItem(source, position);
      }
      position -= source.itemsCount;
    } else if (position === 0) {
      return copyElement(source);
    } else {
      position--;
    }
  }
  return undefined;
}

async function copyElement(item: KorvelElement): Promise<ItemCopy> {
  const copy = await ElementManager.cloneElement(item);
  if (item.bindingContext) {
    // The collection is part of a generated item, whose context gets other data when it scrolls away.
    const { scope, data } = item.bindingContext;
    copy.setLocalBindingContext(new BindingContext(scope, data));
  }
  return { item, copy };
}

async function copyGeneratedItem(feed: DataFeed, position: number): Promise<ItemCopy | undefined> {
  const { dataSource, dataTemplate } = feed;
  if (!isDataSource(dataSource) || !dataTemplate) {
    return undefined;
  }
  const [data] = (await dataSource.requestItems(position, 1)).requestedItems;
  const template = CloneUtils.copyPlainData(dataTemplate);
  const copy = DeserializationStrategy.deserializeItem(template, template);
  copy.setLocalBindingContext(new BindingContext(`${template.korvelId}-${copy.korvelId}`, data));
  return { item: feed.elements.find((element) => element.bindingContext?.data === data), copy };
}
