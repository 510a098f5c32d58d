/*
 * Makes collections whose items differ only by their texts, gives them new data, and reads which
 * text lies at a point, so that a test can tell from it which item is there.
 */
import { ObjectsDataSource } from '../core/binding/objects-data-source';
import type { ElementConfiguration } from '../core/element-json/records';
import type { DataFeed } from '../runtime/collections/data-feed';
import type { KorvelCollection } from '../runtime/collections/korvel-collection';

export const names = (count: number) => Array.from({ length: count }, (_, index) => String(index));

const data = (count: number) => new ObjectsDataSource(names(count).map((name) => ({ name })));

/** A collection of 400 by 300, named like its type, whose data feed gives the texts "0", "1" and so on. */
export function collectionOf(type: string, count: number, properties = {}): ElementConfiguration {
  // The 70 is the `korvelId` of the template below and `name` a field of the data objects; change
  // them together.
  const text = { text: 'player://data/70/name' };
  const dataTemplate = { type: 'Text', korvelId: 70, container: {}, properties: text };
  const container = { type: 'Static', x: 200, y: 150, width: 400, height: 300 };
  return {
    type,
    name: type,
    container,
    properties,
    items: [{ dataSource: data(count), dataTemplate }],
  };
}

export function refill(collection: KorvelCollection, count: number): void {
  // The cast checks nothing: the collection's first source must be a data feed, as `collectionOf`
  // configures it.
  (collection.sources[0] as DataFeed).dataSource = data(count);
}

/** The text that a finger would hit there. */
export function readTextAt({ x, y }: { x: number; y: number }): string | undefined {
  // The point counts from the viewport's corner. Outside the viewport, or where no wrapper
  // surrounds the hit element, the result is undefined.
  const box = document.elementFromPoint(x, y)?.closest('.draggable-wrapper');
  return box?.querySelector('korvel-text')?.textContent.trim();
}

export const quickAutoscroll = {
  autoscroll: true,
  autoscrollItemDuration: 1,
  autoscrollFirstTimeDelay: 1,
  autoscrollAfterInteractionDelay: 2,
};
