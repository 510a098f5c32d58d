/*
 * Tests the shopping list as an element on a test stage, by calling its actions and reading its
 * properties. One test follows the totals through a series of changes, the other checks the
 * e-mail, its trigger and the JSON.
 */
import { TestStage } from '../../testing/test-stage';
import { ShoppingList } from './shopping-list';

async function create(properties = {}) {
  const stage = TestStage.open();
  const type = ShoppingList.className;
  return { stage, list: await stage.add<ShoppingList>({ type, name: 'Basket', properties }) };
}

it('keeps quantities and totals right through all changes', async () => {
  const { list } = await create();
  const totals = () => [list.totalCount, list.totalPrice];
  list.addItem('a', 'Map', '', '', 9.99);
  // The ID is known already, so only the quantity counts: 3 maps at 9.99 make 29.97, and the pin
  // brings the total to 30.07.
  list.addItem('a', 'Other', '', '', 1, 2);
  list.addItem(0, 'Pin', null, undefined, 0.1, 1);
  expect(totals()).toEqual([4, 30.07]);
  expect(list.listItems[0]).toMatchObject({ productName: 'Map', totalPrice: '29.97' });

  // The second call finds the quantity at 0 and leaves it. The pin stays in the list, which
  // therefore still has two lines.
  list.decrementItemQuantity('0');
  list.decrementItemQuantity('0');
  list.setItemQuantity('a', '4');
  list.setItemQuantity('a', 'many');
  list.incrementItemQuantity('unknown');
  expect([list.listItems.length, ...totals()]).toEqual([2, 4, 39.96]);
  list.removeItem('a');
  expect(totals()).toEqual([0, 0]);
  expect(list.designModeItems.at(-1)).toMatchObject({
    productPrice: '49.95',
    totalPrice: '249.75',
  });
});

it('fills the first of each placeholder, with names as text', async () => {
  const { stage, list } = await create({
    emailTemplate: '{TOTAL_PRICE}{TABLE_LINES}{TOTAL_PRICE}',
  });
  // As a plain replacement text, "$'" would insert the rest of the template.
  list.addItem("$'", 'A<b>&C', '', '', 10, 2);
  list.buildEmailBody();
  list.buildJSONForExport();
  expect(list.emailBodyToSend).toBe(
    "$ 20.00<tr><td>$'</td><td>A&lt;b&gt;&amp;C</td><td>2</td><td>$ 20.00</td></tr>{TOTAL_PRICE}",
  );
  expect(stage.triggers).toEqual(['Basket: MailBuilt']);
  expect(list.exportedJSON).toBe(
    `{"List":[{"ID":"$'","ItemName":"A<b>&C","Quantity":2,"TotalPrice":"20.00"}],"TotalPrice":"20.00"}`,
  );
});
