// What `goToIndex` and `goToItem` declare, for the collections that carry them out in ways of their own.

export const goToIndexAction = {
  displayName: 'Scroll to an index',
  description: 'Scroll to an item using its index.',
};

export const indexParameter = {
  name: 'index',
  displayName: 'Index',
  description: 'Desired index',
  type: Number,
  minValue: 0,
};

export const goToItemAction = {
  displayName: 'Scroll to an item',
  description: 'Scroll to an item using its Name property.',
};

export const itemNameParameter = {
  name: 'itemName',
  displayName: 'Name of the item',
  description: 'Name of the desired item',
  type: String,
};
