/*
 * Runs a local service and lets experiences read lists from it and send orders to it. The service
 * can fail, cut off or hold back an answer, which lets the tests fix the order in which answers
 * arrive. A text on the screen collects a plus for each completed request and a minus for each
 * failed one, so it tells when an answer has been handled, even if the list stays the same.
 */
import { expect, onTestFinished } from 'vitest';
import { startRestService } from '../dev/rest-service/rest-service';
import {
  dataFeed,
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  itemData,
  restAsset,
} from '../dev/stored-interface-assets';
import { Census } from './support/census';
import { it } from './support/player';
import { asset, experience, on, scene, text } from './support/stored';

const answers = interfaceAsset('TextManipulation', 'Answers');
const note = (word: string) =>
  externalAction('Concatenate', 'Answers', { text: word, overwrite: true });
const attachments = [on('RequestCompleted', note('+')), on('RequestFailed', note('-'))];
const shownAnswers = text('Answers', {
  box: { y: 550 },
  properties: { text: external('Answers', 'text') },
});

async function startService() {
  const service = await startRestService();
  // Registered with the test, the closing also happens when an expectation fails.
  onTestFinished(service.close);
  return service;
}

it.for(['goods', 'goods.xml'])(
  'keeps the last good list of %s through failures, and follows again',
  async (path, { page, play, touch, expectedErrors }) => {
    expectedErrors.push(/Failed to load resource/);
    const service = await startService();
    // The array of the service is changed in place, since the service keeps hold of it.
    const offer = (...names: string[]) =>
      service.list('goods').splice(0, Infinity, ...names.map((name) => ({ name })));
    const request = { baseUrl: service.address, path, response: { items: [{ name: '' }] } };
    const { parts, files } = interfaceAssets(answers, restAsset('Goods', request, { attachments }));
    const row = text('Row', { properties: { text: itemData('name') } });
    const items = [
      asset('AssetGrid', 'List', {
        width: 1200,
        height: 400,
        box: { y: 220 },
        ...dataFeed(external('Goods', 'Result/items'), row),
      }),
      shownAnswers,
      asset('Button', 'Refresh', {
        box: { y: 660 },
        attachments: [on('Released', externalAction('Refresh', 'Goods'))],
      }),
    ];
    const refresh = () => touch.tap(page.locator('korvel-button'));
    const expectShown = (...texts: string[]) =>
      expect
        .poll(async () => (await page.locator('korvel-text').allInnerTexts()).sort(), {
          timeout: 10_000,
        })
        .toEqual(texts.sort());

    offer('Tea', 'Café');
    await play(experience([scene('Home', items)], parts), files);
    await expectShown('Tea', 'Café', '+');

    // The new offer must not appear, because the request that would bring it fails.
    offer('Stale');
    service.failNext(500);
    await refresh();
    await expectShown('Tea', 'Café', '+-');
    service.cutNext();
    await refresh();
    await expectShown('Tea', 'Café', '+--');

    // The hold has to be set before the refresh. Waiting for it then makes sure that the request
    // has arrived while the stale list was still on offer.
    const held = service.holdNext();
    await refresh();
    const answerLate = await held;
    offer('Milk');
    await refresh();
    await expectShown('Milk', '+--+');
    // The older request is answered after the newer one. It adds its plus, but its stale list must
    // not replace the milk.
    answerLate();
    await expectShown('Milk', '+--++');

    offer('Milk', 'Rice', 'Salt');
    await refresh();
    await expectShown('Milk', 'Rice', 'Salt', '+--+++');

    // The second entry loses its name altogether. Its row has to turn empty instead of keeping the
    // rice that it showed before.
    service.list('goods').splice(1, 1, {});
    await refresh();
    await expectShown('Milk', '', 'Salt', '+--++++');
  },
);

it(
  'holds as many objects after 1,000 refreshes with lists of changing length',
  { timeout: 300_000 },
  async ({ page, play }) => {
    const service = await startService();
    const census = await Census.of(page);
    const request = {
      baseUrl: service.address,
      path: 'goods',
      response: { items: [{ name: '' }] },
    };
    const again = on('RequestCompleted', externalAction('Refresh', 'Goods'));
    const { parts, files } = interfaceAssets(restAsset('Goods', request, { attachments: [again] }));
    const row = text('Row', { properties: { text: itemData('name') } });
    const feed = dataFeed(external('Goods', 'Result/items'), row);
    const list = asset('AssetGrid', 'List', { width: 1200, height: 700, ...feed });
    // Set before the experience plays, so that its very first request is caught.
    let held = service.holdNext();
    let round = 0;
    /** Each answer brings the next request, which gets the list that is offered by then. */
    const countAfter = async (refreshes: number) => {
      // The round is kept between calls: the first goes through rounds 0 to 9, the second through
      // 10 to 1009.
      for (const last = round + refreshes; round < last; round++) {
        const answer = await held;
        // The lengths go round in the order 0, 3, 1, 4, 2, so rows are added and removed all the
        // time.
        const goods = Array.from({ length: (round * 3) % 5 }, () => ({ name: `No. ${round}` }));
        service.list('goods').splice(0, Infinity, ...goods);
        // The next hold has to stand before the answer goes out, because the answer sets off the
        // next request.
        held = service.holdNext();
        answer();
      }
      await page
        .getByText(`No. ${round - 2}`)
        .first()
        .waitFor();
      return (await census.count())['identifiedObjects'];
    };
    await play(experience([scene('Home', [list])], parts), files);
    const first = await countAfter(10);
    expect(await countAfter(1000)).toBe(first);
  },
);

it.for(['rest', 'rest_xml'] as const)(
  'posts an order by %s',
  async (protocol, { page, play, touch }) => {
    const service = await startService();
    const parameters = {
      Name: { location: 'body' },
      'item.id': { location: 'body' },
      Size: { location: 'body', default: 'S' },
    };
    const request = {
      baseUrl: service.address,
      path: 'orders',
      httpMethod: 'POST',
      methodName: 'PlaceOrder',
      protocol,
      parameters,
    };
    const { parts, files } = interfaceAssets(
      answers,
      restAsset('Orders', request, { attachments }),
    );
    const order = on(
      'Released',
      externalAction('setSize', 'Orders', { value: 'L' }),
      externalAction('PlaceOrder', 'Orders', { Name: 'Ann & Bo', 'item.id': 7 }),
    );
    await play(
      experience(
        [scene('Home', [shownAnswers, asset('Button', 'Order', { attachments: [order] })])],
        parts,
      ),
      files,
    );

    await touch.tap(page.locator('korvel-button'));
    await expect.poll(() => page.locator('korvel-text').innerText()).toBe('+');
    // The dot in the name makes a nested object under one protocol and stays part of a flat name
    // under the other. The number 7 arrives as text in both.
    const item = protocol === 'rest' ? { item: { id: '7' } } : { 'item.id': '7' };
    expect(service.list('orders')).toEqual([{ Name: 'Ann & Bo', Size: 'L', ...item }]);
  },
);
