import { onTestFinished } from 'vitest';
import { Asset } from '../../core/declaration/asset';
import { Factory } from '../../core/declaration/factory';
import type { ElementConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { ResourceService } from '../../core/resources/resource-service';
import { DatabaseService } from '../../core/storage/database-service';
import { DataFeed } from '../../runtime/collections/data-feed';
import { noteUse } from '../../runtime/collections/item-use';
import { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { disposeQueued } from '../../testing/test-pipeline';
import { TestStage } from '../../testing/test-stage';
import { type WebServer, useWebServer } from '../../testing/stand-ins/web-server';
import { ShareableBehavior } from './shareable-behavior';
import { SharingBehavior } from './sharing-behavior';
import { SourceBehavior } from '../media/source-behavior';

/**
 * Merges with the class below, so that the behavior's members are typed on Mail although its body
 * does not declare them.
 */
interface Mail extends SharingBehavior {}

@Asset({ name: 'TestMail', behaviors: [SharingBehavior] })
class Mail extends KorvelElement {
  override initialize(configuration: ElementConfiguration): void {
    super.initialize(configuration);
    this.initializeSharingBehavior();
  }

  override dispose(): void {
    super.dispose();
    this.disposeSharingBehavior();
  }
}

interface Medium extends SourceBehavior, ShareableBehavior {}

@Asset({ name: 'TestMedium', behaviors: [SourceBehavior, ShareableBehavior] })
class Medium extends KorvelElement {}

const folder = 'https://files.test/X1';
const mebibyte = 1024 * 1024;

let stage: TestStage;
let server: WebServer;
let mail: Mail;

// An open database keeps listeners, which the stage would count as left over.
beforeAll(() => DatabaseService.experiencesDB(EnvironmentService.environment).open());

beforeEach(async () => {
  useDevice();
  server = useWebServer();
  stage = TestStage.open();
  mail = await stage.add({ type: 'TestMail', name: 'mail', korvelId: 1 });
  onTestFinished(() => {
    ResourceService.clear();
    ResourceService.clearCredentials(folder);
    ExperienceService.getInstance().reset();
  });
});

/** An asset that passes for one of that type. */
async function show(type: string, source: string, more: object = {}): Promise<Medium> {
  const configuration = { type: 'TestMedium', name: type, properties: { source }, container: {} };
  const asset = await stage.add<Medium>({ ...configuration, ...more }, PinboardContainer);
  // The factory needs the registered type "TestMedium", so the type under test is put on
  // afterwards. The sharing code reads asset.type to choose a category.
  asset.type = type;
  // Forgets the triggers raised while the asset was built, so that a test lists only those of its
  // own steps.
  stage.triggers.length = 0;
  return asset;
}

/** A file of the experience; gives the text that designates it. */
function register(korvelId: number, file: string, length: number): string {
  // The recorded length lets describeMedium take the size from here instead of fetching the file.
  ResourceService.register({ korvelId, uri: `${folder}/${file}`, properties: { length } });
  return `player://resources/${korvelId}`;
}

/**
 * Flattens the five lists into rows that start with the list's name, so one comparison shows both
 * the content and the list that was chosen.
 */
function listQueue({ sharingQueue }: Mail): unknown[] {
  return (['images', 'videos', 'documents', 'meshModels', 'excelFiles'] as const).flatMap((list) =>
    sharingQueue![list].items.map((item) => [list, item.uri, item.fileSize, item.contentType]),
  );
}

const isExported = (asset: Medium) => (asset.container as PinboardContainer).exported;
const answer = (type: string) => () => new Response(new Blob(['content'], { type }));

describe('a sharing queue', () => {
  // The file names probe the extension: "a.b.png" has two dots, "a.mp4?v=1.2" has one in its
  // query, and "glb" has to become "gltf-binary".
  it.each([
    ['Image', 'a.b.png', 'images', 'image/png'],
    ['Video', 'a.mp4?v=1.2', 'videos', 'video/mp4'],
    ['Book', 'a.pdf', 'documents', 'application/pdf'],
    ['MeshModel', 'a.glb', 'meshModels', 'model/gltf-binary'],
  ])('takes the file of a %s unsigned, without reading it', async (type, file, list, mediaType) => {
    ResourceService.setCredentials(folder, { Signature: 'secret' });
    const asset = await show(type, register(20, file, 9));

    await asset.requestExport();

    expect(listQueue(mail)).toEqual([[list, `${folder}/${file}`, 9, mediaType]]);
    // An empty request log proves that the size 9 came from the record and not from a download.
    expect([isExported(asset), server.requests]).toEqual([true, []]);
  });

  // The body "content" has 7 bytes. A specific answered type wins over the asset's category, while
  // the generic binary type leaves an image among the images. The 403 gives size 0 and the type
  // derived from ".bin". Audio has no list, so nothing is queued.
  it.each([
    ['Image', answer('image/webp'), ['images', 7, 'image/webp']],
    ['Image', answer('application/octet-stream'), ['images', 7, 'application/octet-stream']],
    ['Document', answer('application/pdf'), ['documents', 7, 'application/pdf']],
    ['Image', () => new Response('<Error/>', { status: 403 }), ['images', 0, 'image/bin']],
    ['Audio', answer('audio/mpeg'), undefined],
  ])('reads what a %s shows from the web (case %#)', async (type, respond, expected) => {
    const address = 'https://web.test/a.bin';
    server.files[address] = respond;

    await (await show(type, address)).requestExport();

    const [list, ...details] = expected ?? [];
    expect(listQueue(mail)).toEqual(expected ? [[list, address, ...details]] : []);
  });

  it('counts each medium once, and tells who shows its lists', async () => {
    const photo = await show('Image', register(20, 'a.png', mebibyte));
    const film = await show('Video', register(21, 'a.mp4', mebibyte / 2));
    const { images } = mail.sharingQueue!;
    const counts: number[] = [];
    const count = () => counts.push(images.itemsCount);
    images.subscribe(count);

    // Both requests for the photo run at once; the second finds the address already queued when
    // its turn comes, and adds nothing.
    await Promise.all([photo.requestExport(), photo.requestExport(), film.requestExport()]);
    images.unsubscribe(count);

    // One mebibyte and a half make 1.5 in the default unit. The images list reports twice, with 1
    // each time, because adding the film updates all lists.
    expect([mail.itemsCount, mail.totalQueueSize, counts]).toEqual([2, 1.5, [1, 1]]);
    expect(stage.triggers.filter((trigger) => trigger === 'mail: ItemIsAdded')).toHaveLength(2);
    // A count of -1 is answered with everything from the start position on.
    expect(await images.requestItems(0, -1)).toEqual({
      requestedItems: images.items,
      totalItems: 1,
    });
  });

  it('leaves a medium exported until the last queue has let it go', async () => {
    const other = await stage.add<Mail>({ type: 'TestMail', name: 'other' });
    const photo = await show('Image', register(20, 'a.png', 9));
    // Without a chosen queue the export goes to both owners.
    await photo.requestExport();
    stage.triggers.length = 0;

    // Takes the photo out of one queue only; the other still holds it, so its mark has to stay.
    photo.cancelExport(mail.sharingQueue);
    expect([mail.itemsCount, other.itemsCount, isExported(photo)]).toEqual([0, 1, true]);
    other.clearSharingQueue();
    // By now no queue holds the photo, so this call must raise nothing; the exact list of triggers
    // below checks that.
    photo.cancelExport();

    expect([other.itemsCount, isExported(photo)]).toEqual([0, false]);
    expect(stage.triggers).toEqual([
      'mail: ItemIsRemoved',
      'other: IsCleared',
      'Image: isRemovedFromSharingQueue',
    ]);
  });

  it('never shows a new picture in the item that somebody has used for a removed one', async () => {
    const [first, second] = [
      await show('Image', register(20, 'a.png', 9)),
      await show('Image', register(21, 'b.png', 9)),
    ];
    const feed = Factory.createFromConstructor(DataFeed);
    feed.initialize({ type: 'TestMedium' }, mail.sharingQueue!.images);
    await first.requestExport();
    await feed.requestItems(0, -1);
    const [item] = feed.elements;
    // Marks the element as used by somebody else. From here on the feed may not reuse it for
    // another medium, and has to build a new one for the second photo.
    noteUse(item);
    first.cancelExport();
    await second.requestExport();
    await feed.requestItems(0, -1);
    expect(feed.elements).toHaveLength(1);
    expect(feed.elements).not.toContain(item);
    DisposableQueue.registerDisposable(feed);
    await disposeQueued(stage.clock);
  });

  it('can be chosen by an action', async () => {
    const other = await stage.add<Mail>({ type: 'TestMail' });
    const parameters = { sharingQueue: 'player://experience/1/sharingQueue' };
    // The asset is its own target: its id is 2, and its SourceChanged trigger runs requestExport
    // on 2 with the chosen queue.
    const photo = await show('Image', register(20, 'a.png', 9), {
      korvelId: 2,
      triggers: [
        { trigger: 'SourceChanged', actions: [{ name: 'requestExport', target: 2, parameters }] },
      ],
    });

    photo.raiseSourceChanged();
    await stage.clock.settle();

    expect([mail.itemsCount, other.itemsCount]).toEqual([1, 0]);
  });

  it('holds a cached spreadsheet by its path, and gives it up by its address', async () => {
    // The folder has to match the experience id set below, since the cache path is made from it.
    // The blob has no type, so "excel/xlsx" is derived from the category and the extension.
    useFileSystem().files.set('experiences/X1/orders.xlsx', new Blob(['rows']));
    ExperienceService.getInstance().experienceId = 'X1';
    const address = `${folder}/orders.xlsx`;
    await show('Excel', address);

    await mail.addItemToSharingQueue(address);
    expect(listQueue(mail)).toEqual([
      ['excelFiles', 'experiences/X1/orders.xlsx', 4, 'excel/xlsx'],
    ]);
    // The item's uri is the path on disk, so this only works because the item also remembers the
    // address it was added under.
    mail.removeItemFromSharingQueue(address);

    expect(listQueue(mail)).toEqual([]);
    expect(stage.triggers).toEqual(['mail: ItemIsAdded', 'mail: ItemIsRemoved']);
  });

  it('takes nothing from an empty asset, or once its owner is gone', async () => {
    await (await show('Image', '')).requestExport();
    expect(listQueue(mail)).toEqual([]);

    const photo = await show('Image', register(20, 'a.png', 9));
    // Not awaited on purpose: the owner is disposed while the medium is still being described, so
    // the addition finds no queue and answers false.
    const adding = mail.addItemToSharingQueue(photo._source);
    mail.dispose();

    expect([await adding, isExported(photo)]).toEqual([false, false]);
  });
});

it('marks what is built later, or given another source, by what waits to be sent', async () => {
  const shared = register(81, 'a.png', 10);
  const other = register(82, 'b.png', 10);
  const first = await show('Image', shared);
  await first.requestExport();
  // Reads the two later constants only when called, which is why it may stand above their
  // declarations.
  const marks = () =>
    [first, again, third].map(({ container }) => (container as PinboardContainer).exported);
  const again = await show('Image', shared);
  const third = await show('Image', other);
  expect(marks()).toEqual([true, true, false]);
  stage.triggers.length = 0;
  // The sources are swapped without touching the queue: the third asset now shows the queued file
  // and the second no longer does.
  Object.assign(third, { source: shared });
  Object.assign(again, { source: other });
  await stage.clock.settle();
  expect(marks()).toEqual([true, false, true]);
  // The marks have followed the sources, but no medium entered or left a queue, so no sharing
  // trigger may be raised.
  expect(stage.triggers.filter((line) => /SharingQueue/.test(line))).toEqual([]);
});
