/*
 * Goes through a purchase in the example shop from the first tap to the list of past orders, with
 * the order service replaced by one that the test starts and can make fail. Each step relies on
 * the basket that the one before it left, which is why a tap on an item is followed by a wait for
 * the new total. The page is then loaded anew to see that the order was saved.
 */
import { expect, onTestFinished } from 'vitest';
import { publishExample } from '../dev/cloud/node/examples';
import { orderServiceAddress } from '../dev/examples/shop/order-service';
import { startRestService } from '../dev/rest-service/rest-service';
import { it } from './support/player';
import { findSavedSize } from './support/saved-workbook';

it('takes the order that a visitor makes, and still has it after a restart', async ({
  signedInPage: page,
  address,
  cloud,
  touch,
  expectedErrors,
}) => {
  const service = await startRestService();
  onTestFinished(service.close);
  // Sends what the shop requests at its fixed address on to the service started above.
  await page
    .context()
    .route(`${orderServiceAddress}orders`, (route) =>
      route.continue({ url: `${service.address}orders` }),
    );
  const { id } = await publishExample(cloud, 'shop');
  const shop = `${address}player?id=${id}&splashscreen=false`;
  await page.goto(`${shop}&local=true`);

  const text = (shown: string) => page.getByText(shown, { exact: true });
  // The first grid on the page holds the goods, the second the basket.
  const [goods, basket] = [0, 1].map((index) => page.locator('korvel-asset-grid').nth(index));
  /** In the order in which they are read. */
  const listGoods = () =>
    goods.locator('korvel-image img').evaluateAll((pictures: HTMLImageElement[]) =>
      pictures
        .filter((picture) => picture.naturalWidth > 0)
        .map((picture) => ({ src: picture.src, box: picture.getBoundingClientRect() }))
        .sort((a, b) => a.box.y - b.box.y || a.box.x - b.box.x)
        .map(({ src }) => /(\w+)\.svg/.exec(src)?.[1]),
    );
  const tapForTotal = async (item: typeof goods, total: string) => {
    await touch.tap(item);
    await expect.poll(() => page.locator('korvel-scene').innerText()).toContain(`Total\n${total}`);
  };

  await text('Lemons').waitFor();
  await page.getByText('Loading Korvel Player').waitFor({ state: 'detached' });
  await page.getByText(/^\d\d?:\d\d/).waitFor();
  await tapForTotal(goods.getByText('Lemons'), '$1.80');
  await tapForTotal(goods.getByText('Cherries'), '$6.40');

  await touch.tap(page.locator('textarea'));
  await expect.poll(() => page.locator('textarea:focus').count()).toBe(1);
  await page.keyboard.type('AP');
  await expect.poll(listGoods).toEqual(['apples', 'grapes']);
  await touch.tap(text('Dearest'));
  await expect.poll(listGoods).toEqual(['grapes', 'apples']);
  // The cherries have cost 4.60 and the grapes add 3.20. One more of the last item makes 12.80,
  // and taking away the first, the lemons at 1.80, leaves 11.00, which is the 4.60 + 2 × 3.20
  // ordered below.
  await tapForTotal(goods.getByText('Grapes'), '$9.60');
  await tapForTotal(basket.getByText('+').last(), '$12.80');
  await tapForTotal(basket.getByText('−').first(), '$11.00');

  // Announced before the failure, as the page logs the refused request as an error.
  expectedErrors.push(/Failed to load resource.*503/);
  service.failNext(503);
  await touch.tap(text('Place order'));
  await page.getByText('Please try again').waitFor();
  service.list('orders').length = 0;
  await touch.tap(text('Place order'));
  await text('No. 1').waitFor();
  const List = [
    { ID: 'Cherries', ItemName: 'Cherries', Quantity: 1, TotalPrice: '4.60' },
    { ID: 'Grapes', ItemName: 'Grapes', Quantity: 2, TotalPrice: '6.40' },
  ];
  expect(service.list('orders')).toEqual([
    { Number: '1', Items: '3', Total: '11', Basket: { List, TotalPrice: '11.00' } },
  ]);
  await touch.tap(text('Back to the shop'));
  await text('$0.00').waitFor();
  // The search and the sorting by price are gone after the finished order: aubergines do not
  // contain AP.
  await expect.poll(async () => (await listGoods()).slice(0, 2)).toEqual(['apples', 'aubergines']);

  // Leaving the page before anything is saved could lose the order.
  await expect.poll(() => findSavedSize(page, id)).toBeGreaterThan(0);
  await page.goto(shop);
  await text('Lemons').waitFor();
  await page.getByText('Loading Korvel Player').waitFor({ state: 'detached' });
  await touch.tap(text('All orders'));
  await expect
    .poll(() => page.locator('korvel-asset-grid').allInnerTexts())
    .toEqual([expect.stringMatching(/^No\. 1\s+\d+:\d\d.*\s+Items: 3\s+\$11\.00$/)]);
});
