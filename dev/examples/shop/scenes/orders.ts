/*
 * Builds the scene that lists the placed orders as tickets, fed from the rows of 'Orders'.
 * Entering sorts them by falling number, so an order added just before comes first. Half a minute
 * without a touch leads back to the shop, as the button does.
 */
import { converted, goTo, on } from '../../../stored';
import { dataFeed, external, externalAction, itemData } from '../../../stored-interface-assets';
import { centered, control, group, scene } from '../../blocks';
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

/**
 * Joins the text in front of a value known only at run time: 'No. ' and 7 give "No. 7".
 */
const before = (text: string, input: string) =>
  converted('Concatenate', { input, text, position: 'before' });

/**
 * The names given to itemData are the columns of the 'Orders' sheet. The frame matches the grid's
 * item size.
 */
const ticket = group(
  'Ticket',
  [0, 0, 424, 220],
  [
    sheet('Card', [212, 110, 424, 220]),
    label('Number', [162, 70, 260, 90], before('No. ', itemData('Number')), title(64)),
    label('Time', [322, 78, 140, 40], itemData('Time'), { ...small, ...right }),
    label('Items', [132, 164, 200, 44], before('Items: ', itemData('Items')), small),
    label('Total', [292, 160, 200, 56], money(itemData('Total')), {
      ...title(44),
      ...right,
      fontColor: colors.green,
    }),
  ],
);

/**
 * Four tickets of 424 with three gaps of 20 take 1756 of the grid's 1780. Sorting belongs to
 * 'Entering' because rows are added while the shop scene is open.
 */
export const orders = scene(
  'Orders',
  [
    label('Hint', [730, 256, 1300, 76], 'We call your number when your bag is packed.', {
      fontSize: 40,
    }),
    button('Back to the shop', [1680, 256, 320, 76], filled, goTo('Shop')),
    control('AssetGrid', 'Tickets', [960, 695, 1780, 770], {
      properties: { ...plainList, columns: 4, itemWidth: 424, itemHeight: 220, itemSpacing: 20 },
      ...dataFeed(external('Orders', 'Rows'), ticket),
    }),
    label(
      'No orders',
      [960, 600, 1200, 60],
      'No orders yet. Yours could be the first.',
      { ...centered, fontColor: colors.muted },
      whileNone(external('Orders', 'RowCount')),
    ),
  ],
  {
    attachments: [
      on(
        'Entering',
        externalAction('Sort', 'Orders', { Property: 'Number', OrderAscending: false }),
      ),
      { inactivityTrigger: { timeoutInSeconds: 30, actions: [goTo('Shop')] } },
    ],
  },
);
