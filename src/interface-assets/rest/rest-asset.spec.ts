/*
 * Runs the REST asset on a test stage, with a simulated web server and a clock that the tests move
 * themselves. The cases cover when requests go out, how many objects repeated refreshes hold, how
 * typed text follows its row in a data feed, and what becomes of an answer after removal. Where a
 * test has to await one answer, it takes the protocol out of the asset and calls `load`, since the
 * asset's own `refresh` returns nothing to wait for.
 */
import { Factory } from '../../core/declaration/factory';
import { ERestParameterLocation } from '../../core/element-json/enumerations';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { DataFeed } from '../../runtime/collections/data-feed';
import { noteUse } from '../../runtime/collections/item-use';
import { GlobalVariable } from '../../runtime/interface-assets/global-variable';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { TestStage } from '../../testing/test-stage';
import type { TestActor } from '../../testing/types/test-actor';
import '../../testing/types/test-actor';
import './rest-asset';
import type { RestAsset } from './rest-asset';
import type { RestProtocol } from './rest-protocol';

/**
 * The server is keyed by the address without a query, while the requests it records include the
 * query.
 */
const address = 'https://a.test/goods';
const goods = {
  type: 'Rest',
  name: 'Goods',
  protocol: 0,
  httpMethod: 'GET',
  methodName: 'list',
  host: 'https://a.test',
  endpoint: 'goods',
  parameters: [{ name: 'q', location: ERestParameterLocation.Query, default: 'x' }],
  response: {
    type: 'array',
    items: { type: 'object', properties: { name: {}, note: {}, remark: {} } },
  },
};

it('waits for bound parameters, and makes one request of changes that come together', async () => {
  const stage = TestStage.open();
  const server = useWebServer({ [address]: () => Response.json([]) });
  const search = await stage.add<GlobalVariable>({ type: GlobalVariable.className, korvelId: 1 });
  const bound = { ...goods, properties: { q: 'player://experience/1/output' } };
  const asset = await stage.add<RestAsset>(bound);
  // The bound parameter holds back the first request, so the one that goes out carries this value
  // and not the default x. The ampersand has to be encoded, or it would end the parameter.
  search.setOutput('R&D');
  await stage.clock.advance(200);
  expect(server.requests).toEqual([`${address}?q=R%26D`]);

  search.setOutput('late');
  await stage.clock.frame();
  // The frame lets the change through, which starts the settling time of 100 milliseconds. Removal
  // has to cancel that timer, so the count stays at one.
  await stage.remove(asset);
  await stage.clock.advance(200);
  expect(server.requests).toHaveLength(1);
});

it('asks at once, and again in each period until it is told to stop', async () => {
  const stage = TestStage.open();
  const server = useWebServer({ [address]: () => Response.json([]) });
  // The empty stored text for q gives way to the configured default, hence q=x in the requests.
  const asset = await stage.add<RestAsset>({
    ...goods,
    properties: { q: '', isAutomaticRefresh: true, refreshDelay: 30 },
  });
  // One request at the start and one each after 30 and 60 seconds make three; the 61 seconds after
  // the stop must add none.
  await stage.clock.advance(61_000);
  asset.setAutomaticRefresh(false);
  await stage.clock.advance(61_000);
  expect(server.requests).toEqual(Array(3).fill(`${address}?q=x`));
});

it('holds as many objects after 1,000 refreshes with lists of changing length', async () => {
  const stage = TestStage.open();
  let length = 5;
  useWebServer({ [address]: () => Response.json(Array.from({ length }, () => ({ name: 'Tea' }))) });
  const asset = await stage.add<RestAsset>(goods);
  const protocol = Reflect.get(asset, 'dataProtocol') as RestProtocol;
  await protocol.load();
  const { objects } = stage.countHoldings();
  for (let refresh = 1; refresh <= 1000; refresh++) {
    // The lengths run through 0 to 19, with an empty list at the fifth refresh. The last one gives
    // 7005 % 20 = 5 again, so the object count can be compared with that of the first load, and a
    // row 4 exists.
    length = (5 + refresh * 7) % 20;
    await protocol.load();
  }
  await stage.remove();
  expect([stage.countHoldings().objects, String(asset.getWrapper('4/name'))]).toEqual([
    objects,
    'Tea',
  ]);
});

// Each case lists the expected moods of Egg, Tea and Jam in that order. The answer has no remark,
// so a binding to it shows undefined.
it.each([
  ['bound to nothing', 'untouched', ['untouched', 'half-typed', 'untouched']],
  ['bound to an empty member', 'player://data/70/remark', [undefined, 'half-typed', undefined]],
  ['bound to a full member', 'player://data/70/note', ['Egg?', 'half-typed', 'Jam?']],
])(
  'keeps with its row what was typed into a text %s, though the answer has a new one above',
  async (_, mood, shown) => {
    const stage = TestStage.open();
    let names = ['Tea', 'Jam'];
    useWebServer({
      [address]: () => Response.json(names.map((name) => ({ name, note: `${name}?` }))),
    });
    const asset = await stage.add<RestAsset>(goods);
    const protocol = Reflect.get(asset, 'dataProtocol') as RestProtocol;
    await protocol.load();
    const properties = { name: 'player://data/70/name', mood };
    const feed = Factory.createFromConstructor(DataFeed);
    feed.initialize({ type: 'TestActor', korvelId: 70, properties }, protocol.getWrapper(''));
    await feed.requestItems(0, -1);
    await stage.clock.settle();
    const [tea, jam] = feed.elements;
    [tea, jam].forEach(noteUse);
    Object.assign(tea, { mood: 'half-typed' });
    // Egg on top moves Tea from index 0 to 1. Rows matched by position would leave the typed text
    // with Egg.
    names = ['Egg', 'Tea', 'Jam'];
    await protocol.load();
    await feed.requestItems(0, -1);
    await stage.clock.settle();
    expect(feed.elements.slice(1)).toEqual([tea, jam]);
    expect(feed.elements.map(({ name }) => name)).toEqual(names);
    expect((feed.elements as TestActor[]).map((row) => row.mood)).toEqual(shown);
    // The feed was created by this test and not through the stage, so the test hands it over for
    // disposal itself.
    DisposableQueue.registerDisposable(feed);
    await stage.remove();
  },
);

it('drops an answer that comes after its end', async () => {
  const stage = TestStage.open();
  let answer: (response: Response) => void = () => {};
  useWebServer({ [address]: () => new Promise((resolve) => (answer = resolve)) });
  await stage.remove(await stage.add(goods));
  // Status 500 would raise requestFailed on a living asset, so the single recorded trigger shows
  // that the late answer was dropped.
  answer(new Response('', { status: 500 }));
  await stage.clock.settle();
  expect(stage.triggers).toEqual(['Goods: requestStarted']);
});
