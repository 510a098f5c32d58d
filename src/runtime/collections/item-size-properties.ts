/** Declared alike by a collection and by the containers of its items. */
export const itemSizeProperties = {
  width: { displayName: 'Item width', description: 'Item width.', type: Number, defaultValue: 150 },
  height: {
    displayName: 'Item height',
    description: 'Item height.',
    type: Number,
    defaultValue: 150,
  },
};
