/*
 * Builds the basket's panel as a list of elements for the shop scene to spread into its layer. The
 * lines are fed from the 'Basket' source, and their buttons act on that source rather than on the
 * labels, which follow by themselves. The count decides between an order that can be placed and
 * the empty state.
 */
import { on } from '../../../stored';
import { dataFeed, external, externalAction, itemData } from '../../../stored-interface-assets';
import { centered, control, group, onlyIf, picture } from '../../blocks';
import { sendOrder } from '../data';
import {
  button,
  colors,
  filled,
  label,
  money,
  plainList,
  right,
  sheet,
  small,
  title,
  whileNone,
} from '../kit';

// The right side of the shop.

const count = external('Basket', 'totalCount');
/**
 * Resolved for the line it is used in. The id is the product's name, as the shop's cards set it.
 */
const product = { productId: itemData('productId') };

/**
 * Replaces the attachments that button() made. The check has to come before the decrement: with 2
 * it fails and 1 remains, whereas the other way round the fresh 1 would pass it and the line would
 * vanish.
 */
const fewer = {
  ...button('−', [292, 44, 56, 56], {}),
  attachments: [
    // The list would keep a line of none.
    onlyIf(
      'Released',
      [itemData('quantity'), 1],
      externalAction('RemoveProduct', 'Basket', product),
    ),
    on('Released', externalAction('DecrementProductQuantity', 'Basket', product)),
  ],
};

/**
 * Its 440 by 88 must equal the grid's itemWidth and itemHeight below.
 */
const line = group(
  'Line',
  [0, 0, 440, 88],
  [
    label('Name', [110, 28, 220, 40], itemData('productName'), { fontSize: 30 }),
    label('Sum', [110, 62, 220, 34], money(itemData('totalPrice')), small),
    fewer,
    label('Quantity', [352, 44, 60, 56], itemData('quantity'), { ...title(32), ...centered }),
    button(
      '+',
      [412, 44, 56, 56],
      {},
      externalAction('IncrementProductQuantity', 'Basket', product),
    ),
  ],
);

/**
 * The failure message starts hidden and is shown and hidden by the order's actions through
 * 'Shop/Layer/Failure', so keep its name. The cover over the order button is 448 by 96, 4 more on
 * every side than the button, so no edge of it stays open to touch.
 */
export const basket = [
  sheet('Basket sheet', [1584, 629, 512, 822]),
  label('Basket title', [1514, 276, 300, 60], 'Your basket', title(44)),
  label('Count', [1744, 276, 120, 60], count, { ...title(44), ...right, fontColor: colors.green }),
  control('AssetGrid', 'Lines', [1584, 562, 460, 480], {
    properties: { ...plainList, itemWidth: 440, itemHeight: 88, itemSpacing: 4 },
    ...dataFeed(external('Basket', 'listItems'), line),
  }),
  picture('Empty basket', [1584, 500, 200, 160], 'basket', whileNone(count)),
  label(
    'Invitation',
    [1584, 640, 340, 80],
    'Tap whatever you fancy, and it lands here.',
    { ...small, ...centered },
    whileNone(count),
  ),
  label(
    'Failure',
    [1584, 816, 440, 36],
    'The till didn’t answer. Please try again.',
    { fontSize: 24, fontColor: colors.red },
    { isVisible: false },
  ),
  label('Total title', [1464, 870, 200, 60], 'Total', { fontSize: 36 }),
  label('Total', [1684, 868, 240, 70], money(external('Basket', 'totalPrice')), {
    ...title(52),
    ...right,
  }),
  button('Place order', [1584, 964, 440, 88], { ...filled, fontSize: 36 }, ...sendOrder),
  // Lies over the button, and takes its touches, while there is nothing to order.
  control('Rectangle', 'Nothing to order', [1584, 964, 448, 96], {
    box: whileNone(count),
    properties: { backgroundColor: '#b3ffffff', borderThickness: 0 },
  }),
];
