import { vi } from 'vitest';
import type { BaseContent } from '../../../dev/cloud/base-publication';
import type { Wrapper } from '../../core/binding/wrapper';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { ElementConfiguration } from '../../core/element-json/records';
import { Factory } from '../../core/declaration/factory';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { Resource } from '../../core/resources/resource';
import { getContentHost } from '../../loading/download/hcms-media';
import { FetchService } from '../../loading/fetch/fetch-service';
import { DataFeed } from '../../runtime/collections/data-feed';
import { noteUse } from '../../runtime/collections/item-use';
import { GlobalVariable } from '../../runtime/interface-assets/global-variable';
import '../../runtime/interface-assets/hcms-asset';
import type { HCMSAsset } from '../../runtime/interface-assets/hcms-asset';
import type { HCMSValueWrapper } from '../../runtime/interface-assets/hcms-value-wrapper';
import { recordLog } from '../../testing/recorded-log';
import { watchRealWork } from '../../testing/real-work';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { useStandInCloud } from '../../testing/stand-ins/stand-in-cloud';
import { readResponseCache, useWebServer } from '../../testing/stand-ins/web-server';
import { TestStage } from '../../testing/test-stage';
import '../../testing/types/test-actor';
import type { HCMSBaseWrapper } from './hcms-base-wrapper';
import type { HCMSCollectionWrapper } from './hcms-collection-wrapper';
import './hcms-protocol';

/**
 * The first language is the one shown when an asset chooses none.
 */
const languages = { language: ['en', 'fr'] };
const cafe: BaseContent = {
  variants: languages,
  components: {
    home: {
      properties: {
        title: 'text',
        offer: 'number',
        story: 'longText',
        logo: 'image',
        day: 'dateTime',
        tint: 'color',
      },
      values: {
        title: { byVariation: { en: 'Welcome', fr: 'Bienvenue' } },
        offer: { byVariation: { en: 5 } },
        story: { fileName: 'story.txt', content: 'Once upon a time' },
        logo: { fileName: 'our logo.png', content: 'picture' },
        day: '2024-05-01',
        tint: '#ff000080',
      },
    },
    menu: {
      properties: { dish: 'text', price: 'number' },
      items: {
        a: { dish: { byVariation: { en: 'Tea', fr: 'Thé' } }, price: 3 },
        b: { dish: { byVariation: { en: 'Cake', fr: 'Gâteau' } }, price: 12 },
        c: { dish: { byVariation: { en: 'Toast', fr: 'Tartine' } }, price: 7 },
      },
    },
  },
};
/**
 * Shares only the component `menu`, its property `dish` and the item `a` with `cafe`, so a change
 * from one to the other both adds and removes things.
 */
const teaOnly: BaseContent = {
  variants: languages,
  components: {
    menu: {
      properties: { dish: 'text', note: 'text' },
      items: { a: { dish: 'Chai', note: 'hot' } },
    },
  },
};

/**
 * `cafe` is published before any asset exists; a test that needs another start publishes again
 * before it calls `add`.
 */
function open() {
  const log = recordLog();
  const stage = TestStage.open();
  useDevice();
  useWebServer();
  const cloud = useStandInCloud();
  cloud.contentBases.publish('B1', cafe);
  const worker = { isOffline: false };
  answerCloudRequests(({ action }) => {
    // Stands for a worker that fails every request, for the manifests as well as the signed
    // address.
    if (worker.isOffline) throw new Error('offline');
    // The signature comes as cookies but is needed as a query, so the prefix goes:
    // `CloudFront-Policy=x` becomes `Policy=x`.
    const cookies = Object.entries(cloud.tokens.signPath('/bases/B1/', 86_400));
    const signedUrl = cookies.map((pair) => pair.join('=').replace('CloudFront-', '')).join('&');
    if (action === AgentActionType.GetHCMSManifests) {
      const manifests = cloud.contentBases.manifests.get('B1') ?? [];
      return Object.fromEntries(
        manifests.map(({ type, key }) => [type, `${getContentHost()}/${key}?${signedUrl}`]),
      );
    }
    // No refresh rate is given, so the protocol keeps the period that it has.
    return action === AgentActionType.GetHCMSRefreshRate ? undefined : { signedUrl };
  });
  const finishWork = watchRealWork();
  const settle = async () => {
    await finishWork();
    await stage.clock.settle();
  };
  // `parts` is spread last, so a test can replace the base id, even with null.
  const build = (parts: Partial<ElementConfiguration> & { hcmsBaseId?: string | null } = {}) =>
    stage.build<HCMSAsset>({
      type: 'HCMSBase',
      name: 'Base',
      protocol: 4,
      hcmsBaseId: 'B1',
      ...parts,
    } as ElementConfiguration);
  const add = async (parts?: Parameters<typeof build>[0]) => {
    const asset = build(parts);
    await settle();
    return { asset, root: asset.getRootWrapper() as HCMSBaseWrapper };
  };
  const refresh = async (root: HCMSBaseWrapper) => {
    // One millisecond more than the period of 900,000, as an earlier refresh would be turned down.
    await stage.clock.advance(900_001);
    await root.refresh();
    await settle();
  };
  const outcomes = () => stage.triggers.filter((text) => text.includes('Refresh'));
  return { stage, cloud, worker, log, build, add, settle, refresh, outcomes };
}

function find<Found = HCMSValueWrapper>(root: Wrapper, path: string): Found {
  // Walks one member per step: `home/title` asks the root for `home` and that for `title`. Only
  // the last step may be missing, since `getMember` is called on each one before it.
  return path.split('/').reduce((owner, name) => owner.getMember(name) as Wrapper, root) as Found;
}

function list(root: Wrapper, property = 'dish'): string[] {
  // Reads the filtered rows, so filters, sorting and order all show in the result.
  const { filteredWrappers } = find<HCMSCollectionWrapper>(root, 'menu');
  return filteredWrappers.map((item) => String(item.getMember(property)));
}

function act(root: Wrapper, action: string, ...values: unknown[]): void {
  // The member name is the action, a space and its target, such as `sort menu`. The function is
  // called without its owner, so it must not depend on `this`.
  find<(...values: unknown[]) => void>(root, action)(...values);
}

it('gives each value in its type', async () => {
  const { add, outcomes } = open();
  const { root } = await add();
  const texts = ['title', 'story', 'logo', 'day'].map((id) => `${find(root, `home/${id}`)}`);
  expect(texts).toEqual(['Welcome', 'Once upon a time', 'our logo.png', '2024-05-01']);
  // The last two digits of `#ff000080` are the alpha part.
  expect(find(root, 'home/tint').wrappedData).toMatchObject({ alpha: '80' });
  // The space in `our logo.png` is escaped in the address, though the text of the value keeps it.
  expect(String(find(root, 'home/logo').convertTo(Resource))).toMatch(/our%20logo\.png$/);
  // A text that is no number gives this tiny value and not 0, which a number without a value gives
  // in the next test.
  expect(find(root, 'home/title').convertTo(Number)).toBe(5e-324);
  expect(list(root, 'collectionUid')).toEqual(['uid-a', 'uid-b', 'uid-c']);
  expect([outcomes(), root.syncProgress]).toEqual([
    ['Base: RefreshStarted', 'Base: RefreshCompleted'],
    100,
  ]);
});

it('lets two assets share one synchronisation, each in its own variation', async () => {
  const { stage, cloud, build, add } = open();
  const choice = await stage.add<GlobalVariable>({ type: GlobalVariable.className, korvelId: 1 });
  // Built without settling, so both assets are there before the shared synchronisation ends. `FR`
  // finds the variant `fr` despite its case.
  const other = build({ properties: { language: 'FR' } });
  const { root } = await add({ properties: { language: 'player://experience/1/output' } });
  const read = (base: Wrapper) => [
    String(find(base, 'home/title')),
    find(base, 'home/offer').convertTo(Number),
  ];
  // `offer` has a value for `en` alone, so the French asset reads 0 and not the English 5.
  expect([read(root), read(other.getRootWrapper()!)]).toEqual([
    ['Welcome', 5],
    ['Bienvenue', 0],
  ]);
  // Two assets on one base cause a single request for the element manifest.
  expect(cloud.requestsTo('-Element.json')).toHaveLength(1);

  // One root remains, so the protocol must live on and still follow the variable.
  await stage.remove(other);
  choice.setOutput('FR');
  await stage.clock.settle();
  expect(read(root)).toEqual(['Bienvenue', 0]);
  act(root, 'set_variant language', 'en');
  expect(read(root)).toEqual(['Welcome', 5]);
});

it('filters and sorts a collection, also across a change of variation', async () => {
  const { add } = open();
  const { root } = await add();
  // A filter on a property that the collection lacks must not hide any row.
  act(root, 'add_filter menu', 'unknown', 'Equals', 'x', false);
  // In English only `Tea` contains `ea`; in French only `Gâteau` does. The same filter therefore
  // has to be applied again when the variation changes.
  act(root, 'add_filter menu', 'DISH', 'Contains', 'ea', false);
  expect([list(root), root.getMember('numberItems_menu')]).toEqual([['Tea'], 1]);
  act(root, 'set_variant language', 'FR');
  expect(list(root)).toEqual(['Gâteau']);
  act(root, 'clear_property_filters menu', 'dish');
  act(root, 'sort menu', 'price', false);
  // Prices are 3, 12 and 7. The row at the bound 3 drops out, and the descending sort puts 12
  // before 7.
  act(root, 'add_range_filter menu', 'PRICE', '3', '20', true);
  expect(list(root)).toEqual(['Gâteau', 'Tartine']);
  act(root, 'clear_all_filters menu');
  expect(root.getMember('numberItems_menu')).toBe(3);
});

it('follows a new publication at most once in the period, and keeps nothing of the old', async () => {
  const { stage, cloud, add, refresh, outcomes } = open();
  cloud.contentBases.publish('B1', teaOnly);
  const { root } = await add();
  // The baseline with `teaOnly` loaded, for the comparison after a round trip through `cafe`.
  const { objects } = stage.countHoldings();
  // This wrapper is held through the refreshes; it must show the new text itself, not be replaced
  // by another.
  const dish = find(find<HCMSCollectionWrapper>(root, 'menu').wrappers[0], 'dish');
  cloud.contentBases.publish('B1', cafe);
  // Still within the period, so the refresh fails and the old value stays.
  await root.refresh();
  expect([outcomes().at(-1), String(dish)]).toEqual(['Base: RefreshFailed', 'Chai']);

  await refresh(root);
  expect([String(dish), list(root, 'price')]).toEqual(['Tea', ['3', '12', '7']]);
  cloud.contentBases.publish('B1', teaOnly);
  await refresh(root);
  expect([root.getMember('home'), list(root, 'note')]).toEqual([undefined, ['hot']]);
  // Equal counts mean that the components and items that only `cafe` has were let go.
  expect(stage.countHoldings().objects).toBe(objects);
  // `teaOnly` has no files, unlike `cafe` with its story and logo, so leftovers would raise the
  // number.
  expect(Object.keys(await readResponseCache('hcms/B1'))).toHaveLength(4);
});

it('knows its items again, wherever a publication puts them and whatever it changes', async () => {
  const { stage, cloud, add, refresh } = open();
  const { root } = await add();
  const feed = Factory.createFromConstructor(DataFeed);
  feed.initialize({ type: 'TestActor', korvelId: 70 }, find(root, 'menu'));
  await feed.requestItems(0, -1);
  const former = feed.elements;
  former.forEach(noteUse);
  const { items, ...menu } = cafe.components['menu'];
  // Puts a new item first, changes the price of `a` from 3 to 4, drops `b` and leaves `c` as it
  // was.
  const changed = { new: { dish: 'Egg', price: 1 }, a: { dish: 'Tea', price: 4 }, c: items!['c'] };
  cloud.contentBases.publish('B1', { ...cafe, components: { menu: { ...menu, items: changed } } });
  await refresh(root);
  await feed.requestItems(0, -1);
  // Each number is the element's former place: none for the new item, 0 for `a` and 2 for `c`.
  // Both old items keep their element although `a` has changed and `b` is gone.
  expect(feed.elements.map((element) => former.indexOf(element))).toEqual([-1, 0, 2]);
  DisposableQueue.registerDisposable(feed);
  await stage.clock.settle();
});

it('empties a value that a new publication no longer has', async () => {
  const { cloud, add, refresh } = open();
  cloud.contentBases.publish('B1', teaOnly);
  const { root } = await add();
  // The property `note` is still declared but the item has no value for it, so it must read as
  // empty and not keep `hot`.
  const menu = { ...teaOnly.components['menu'], items: { a: { dish: 'Chai' } } };
  cloud.contentBases.publish('B1', { components: { menu } });
  await refresh(root);
  expect([list(root), list(root, 'note')]).toEqual([['Chai'], ['']]);
});

it('tells of a date or a colour only when it is another one', async () => {
  const { add, refresh } = open();
  const { root } = await add();
  const listener = vi.fn();
  for (const id of ['day', 'tint']) {
    find(root, `home/${id}`).subscribeToPropertyChanged('wrappedData', listener);
  }
  // The same publication is read again. Values that are equal to the old ones must not count as a
  // change.
  await refresh(root);
  expect(listener).not.toHaveBeenCalled();
});

it('starts from its copies when the worker fails, and fails without any', async () => {
  const { stage, cloud, worker, add, outcomes } = open();
  worker.isOffline = true;
  // Nothing has been stored yet, so this start has nothing to fall back on. Removing the asset
  // ends its protocol, and the next one starts anew.
  await stage.remove((await add()).asset);
  expect(outcomes().at(-1)).toBe('Base: RefreshFailed');
  worker.isOffline = false;
  // This successful start leaves the copies that the last one lives on.
  await stage.remove((await add()).asset);

  worker.isOffline = true;
  // Now the web server refuses too, so the story and the items can come only from storage.
  cloud.fail('refuse');
  const { root } = await add();
  expect([String(find(root, 'home/story')), list(root), outcomes().at(-1)]).toEqual([
    'Once upon a time',
    ['Tea', 'Cake', 'Toast'],
    'Base: RefreshCompleted',
  ]);
});

it('keeps no sign-in page in place of a manifest', async () => {
  const { cloud, add, refresh } = open();
  const { root } = await add();
  cloud.contentBases.publish('B1', teaOnly);
  // The server now answers with a sign-in page. Taking it for a manifest would empty the list or
  // spoil the stored copy.
  cloud.fail('portal');
  await refresh(root);
  expect(list(root)).toEqual(['Tea', 'Cake', 'Toast']);
  cloud.recover();
  // The publication that was missed before arrives with the next refresh.
  await refresh(root);
  expect(list(root)).toEqual(['Chai']);
});

// The id names a folder, so an empty one, dots or a separator could lead outside it. A null id is
// turned into an empty one. Only the failure is told, because the check comes before the start is
// announced.
it.for([null, '', '.', '..', 'a/b', 'a\\b'])('touches no cache for the base %j', async (id) => {
  const { add, outcomes } = open();
  const migration = vi.spyOn(FetchService, 'migrateOldCache');
  await add({ hcmsBaseId: id });
  expect([migration.mock.calls, outcomes()]).toEqual([[], ['Base: RefreshFailed']]);
  // The spy sits on a shared class and would carry over into the next case.
  migration.mockRestore();
});

it('goes no further when its asset has gone in the middle', async () => {
  const { stage, cloud, add, settle, outcomes } = open();
  cloud.fail('hold');
  // The requests are still held here, so the asset goes while its manifests are on their way.
  await stage.remove((await add()).asset);
  cloud.recover();
  await settle();
  // Not even a start is told: the first synchronisation announces itself after the manifests, and
  // by then there is no root.
  expect([cloud.requestsTo('.png'), outcomes()]).toEqual([[], []]);
});

it('fills an asset that comes after the synchronisation', async () => {
  const { add } = open();
  await add();
  // The first asset stays, so the second joins a protocol that has already finished its
  // synchronisation.
  expect(list((await add()).root)).toEqual(['Tea', 'Cake', 'Toast']);
});
