/*
 * Builds the shop's main scene: a search field, three sortings, a grid of goods and the basket.
 * Search and sorting don't touch the grid; they filter and sort the 'Goods' source, whose rows the
 * grid shows. Tapping a card copies its row's values into the 'Basket' source, which the basket's
 * panel displays. A veil over it all waits, hidden, for an order to be sent.
 */
import { goTo, on, reference } from '../../../stored';
import { dataFeed, external, externalAction, itemData } from '../../../stored-interface-assets';
import { centered, control, decor, field, group, picture, scene, wholeScreen } from '../../blocks';
import { button, colors, label, pill, plainList, sheet, small, title, whileNone } from '../kit';
import { basket } from './basket';

/**
 * The parameters are capitalised because the shorthand makes them the action's argument names.
 */
const sortBy = (Property: string, OrderAscending: boolean) =>
  externalAction('Sort', 'Goods', { Property, OrderAscending });

/**
 * The keys are the buttons' captions and names, and 'A to Z' is looked up again when the scene is
 * entered.
 */
const sortings = {
  'A to Z': sortBy('Name', true),
  Cheapest: sortBy('Price', true),
  Dearest: sortBy('Price', false),
};

/**
 * Points at the field's text, so the filter gets what is typed at that moment.
 */
const searched = reference('Shop/Layer/Search', 'View/Text');

/**
 * Runs on each change of the text. Reset drops the filter of the previous text, which would
 * otherwise still narrow the result. Case is ignored, so "ap" finds Apples and Grapes.
 */
const search = control('TextInput', 'Search', [378, 256, 596, 76], {
  properties: field('Search fruit and vegetables', {
    fontSize: 32,
    radius: 38,
    colors: {
      text: colors.ink,
      instruction: colors.muted,
      fill: colors.white,
      outline: colors.line,
      editedOutline: colors.green,
    },
  }),
  attachments: [
    on(
      'TextChanged',
      externalAction('AddFilter', 'Goods', {
        Reset: true,
        Property: 'Name',
        Filter: 'ContainsIgnoreCase',
        Value: searched,
      }),
    ),
  ],
});

/**
 * The transparent rectangle comes last and covers the card, so a tap anywhere on it adds the
 * product. The name serves as the product's id, so two goods must not share one.
 */
const good = group(
  'Good',
  [0, 0, 288, 296],
  [
    sheet('Card', [144, 148, 288, 296]),
    decor('Image', 'Picture', [144, 98, 160, 160], { properties: { source: itemData('Picture') } }),
    label('Name', [144, 210, 240, 46], itemData('Name'), title(34)),
    label('Unit', [104, 256, 160, 36], itemData('Unit'), { ...small, fontSize: 24 }),
    label('Price', [214, 256, 100, 40], itemData('Price'), {
      ...title(30),
      horizontalAlignment: 'Right',
      fontColor: colors.green,
    }),
    control('Rectangle', 'Add', [144, 148, 288, 296], {
      properties: { backgroundColor: '#00000000', borderThickness: 0 },
      attachments: [
        on(
          'Tapped',
          externalAction('AddProductInfo', 'Basket', {
            productId: itemData('Name'),
            productName: itemData('Name'),
            productDescription: itemData('Unit'),
            productPrice: itemData('Price'),
          }),
        ),
      ],
    }),
  ],
);

/**
 * The buttons stand 202 apart, at 790, 992 and 1194. They form an exclusive group that can't be
 * unchecked, so one sorting stays chosen; the first starts checked, in line with the sorting
 * applied on 'Entering'. The veil must remain the last element, after the basket, or the controls
 * above it would still take touches while an order is under way.
 */
export const shop = scene(
  'Shop',
  [
    search,
    picture('Lens', [630, 256, 40, 40], 'search'),
    ...Object.entries(sortings).map(([name, sort], index) =>
      control('ToggleButton', name, [790 + index * 202, 256, 188, 76], {
        properties: {
          ...pill(76),
          text: name,
          backgroundColor: colors.line,
          checkedVeilColor: '#a9cf9a',
          isChecked: index === 0,
          isExclusive: true,
          logicGroupName: 'Sorting',
          allowToUncheck: false,
        },
        attachments: [on('Checked', sort)],
      }),
    ),
    control('AssetGrid', 'Goods', [684, 695, 1232, 770], {
      properties: { ...plainList, columns: 4, itemWidth: 288, itemHeight: 296, itemSpacing: 20 },
      ...dataFeed(external('Goods', 'Rows'), good),
    }),
    label(
      'Nothing found',
      [684, 600, 1200, 60],
      'We have nothing of that name today.',
      { ...centered, fontColor: colors.muted },
      whileNone(external('Goods', 'RowCount')),
    ),
    button('All orders', [1422, 148, 188, 76], { backgroundColor: colors.line }, goTo('Orders')),
    ...basket,
    control('Rectangle', 'Veil', wholeScreen, {
      box: { isVisible: false },
      properties: { backgroundColor: '#99faf4e6', borderThickness: 0 },
    }),
  ],
  {
    // The scene starts afresh for the next visitor; the sheet would keep her search and her sorting.
    attachments: [on('Entering', externalAction('ClearFilters', 'Goods'), sortings['A to Z'])],
  },
);
