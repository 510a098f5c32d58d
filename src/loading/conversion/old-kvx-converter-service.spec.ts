import { AbortError } from '../../core/errors/abort-error';
import museum from '../../testing/experiences/museum.json';
import storedMuseum from '../../testing/experiences/museum.kvx.json';
import { recordLog } from '../../testing/recorded-log';
import { convertStored, filesFolder } from '../../testing/stored-experience';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { TestClock } from '../../testing/test-clock';
import { FetchService } from '../fetch/fetch-service';
import { OldKVXConverterService } from './old-kvx-converter-service';
import type { StoredExperience, StoredFile } from './stored-experience';
import { isRecord } from './stored-values';

afterEach(() => {
  vi.restoreAllMocks();
});

const photo = { type: 'uri', defaultValue: 'player://data/a.png' };
/**
 * The external asset has a descriptor path, so a conversion of this experience has to wait for a
 * request before it can build anything.
 */
const withDescriptor: Partial<StoredExperience> = {
  resources: [photo],
  externalAssets: [
    {
      name: 'Reader',
      externalAssetName: 'Reader',
      descriptorPath: { defaultValue: 'player://data/Reader.kvd' },
    },
  ],
};

/** Answers requests for descriptors when the test says so. */
function holdRequests() {
  // Resolvers gather in the order of the requests; a request stays pending until its resolver is
  // called.
  const answers: ((response: Response) => void)[] = [];
  vi.spyOn(FetchService, 'fetch').mockImplementation(
    (_url, init) =>
      new Promise((resolve, reject) => {
        answers.push(resolve);
        // Without this, an aborted request would never settle, and the tests for silence and
        // abortion would hang.
        init?.signal?.addEventListener('abort', () => reject(new AbortError('Cancelled')));
      }),
  );
  return answers;
}

function prepareMuseum() {
  const descriptor = JSON.stringify({ protocol: 'excel', dependencies: ['Ships 2024.xlsx'] });
  // A plain object can be read again and again, whereas the body of a real Response can be read
  // only once. The museum is converted many times with this one answer.
  const response = { ok: true, text: async () => descriptor } as Response;
  vi.spyOn(FetchService, 'fetch').mockResolvedValue(response);
  const settings = { folder: 'https://files.test/6f1c2a/Files' };
  return (file: unknown) => OldKVXConverterService.convertExperience(file as StoredFile, settings);
}

it('converts a whole experience, the same way each time, and leaves the file as it is', async () => {
  const convert = prepareMuseum();
  const file = structuredClone(storedMuseum);
  const converted = await convert(file);
  expect(converted).toEqual(museum);
  expect(file).toEqual(storedMuseum);
  expect(await convert(file)).toEqual(converted);
});

it('lets no other conversion or listing change a waiting one', async () => {
  const answers = holdRequests();
  // Not awaited on purpose: this conversion hangs at its descriptor while the two calls below run
  // to their end with other folders and more resources.
  const waiting = convertStored(withDescriptor);
  const other = await convertStored({ resources: [photo, photo] }, { folder: 'http://other.test' });
  const presentation = { id: 'xp3', name: 'Third', resources: [photo, photo, photo] };
  OldKVXConverterService.convertResources(presentation, { folder: 'http://third.test' });
  answers.forEach((answer) => answer(new Response('{ "protocol": "js" }')));

  expect(other.resources?.map(({ uri }) => uri)).toEqual(Array(2).fill('http://other.test/a.png'));
  expect((await waiting).resources).toMatchObject([{ korvelId: 1, uri: `${filesFolder}/a.png` }]);
});

it('gives up when the server of a descriptor stays silent', async () => {
  const clock = TestClock.install();
  holdRequests();
  // The handler is attached before the clock moves, so the rejection is never unhandled, and the
  // error becomes a plain value to inspect.
  const failure = convertStored(withDescriptor).catch((error: unknown) => error);
  await clock.advance(60_000);
  expect(await failure).toBeInstanceOf(AbortError);
});

it('gives up at once when it is aborted', async () => {
  holdRequests();
  const controller = new AbortController();
  const conversion = convertStored(withDescriptor, { signal: controller.signal });
  controller.abort();
  await expect(conversion).rejects.toBeInstanceOf(AbortError);
});

it.each([
  ['an error page', new Response('{}', { status: 404, statusText: 'Not Found' }), /404 Not Found/],
  ['no JSON', new Response('<html>'), /JSON/],
])('fails when a descriptor is %s, and asks for it again next time', async (_, answer, reason) => {
  const url = `${filesFolder}/Reader.kvd`;
  const server = useWebServer({ [url]: () => answer });
  const failure = convertStored(withDescriptor);
  await expect(failure).rejects.toThrow(/^Fail to read 'player:\/\/data\/Reader.kvd'/);
  await expect(failure).rejects.toThrow(reason);

  // The same address now answers properly. Had the failed answer been kept, this conversion would
  // fail too.
  server.files[url] = '{ "protocol": "ts", "name": "reader" }';
  const converted = await convertStored(withDescriptor);
  expect(converted.interfaceAssets).toMatchObject([{ type: 'reader' }]);
  // The result must stay the same once the server is gone, so a descriptor that was read
  // successfully has to outlast its conversion.
  server.isGone = true;
  expect(await convertStored(withDescriptor)).toEqual(converted);
});

// The last two cases do hold a presentation, but without a name in text form, which every path of
// an element needs as its beginning.
it.each([null, {}, { presentation: [] }, { presentation: {} }])('refuses %j', async (file) => {
  await expect(
    OldKVXConverterService.convertExperience(file as never, { folder: filesFolder }),
  ).rejects.toThrow('The file holds no experience.');
});

it('tells where a damaged file is damaged', async () => {
  // The null item has no name of its own, so the reported path ends at the layer that holds it.
  const layers = [{ name: 'Layer', visual: 'Pinboard', itemList: [null] }];
  const spaces = [{ name: 'Home', layers }] as never;
  await expect(convertStored({ spaces })).rejects.toThrow(/^'XP\/Home\/Layer' can't be converted/);
});

it('names a place whichever part of a file is damaged, and is unharmed afterwards', async () => {
  const convert = prepareMuseum();
  vi.spyOn(console, 'warn').mockReturnValue();
  recordLog();
  const file = structuredClone(storedMuseum);
  const failures: string[] = [];
  // The list is complete before the first damage, and its records belong to the file itself, so
  // writing to them changes what is converted.
  for (const [record, key] of listMembers(file.presentation)) {
    const intact = record[key];
    for (const damage of [null, 7]) {
      record[key] = damage;
      await convert(file).catch((error: Error) => failures.push(error.message));
    }
    // Restored before the next member, so that a single member is damaged at a time.
    record[key] = intact;
  }
  // Some damage goes unnoticed, and then nothing is collected. This bound keeps the next check
  // from passing on an empty list.
  expect(failures.length).toBeGreaterThan(100);
  const isClear = /^'.*' can't be converted: |^The file holds no experience/;
  expect(failures.filter((message) => !isClear.test(message))).toEqual([]);
  expect(await convert(file)).toEqual(museum);
});

/** Every member of a record, and of all records and lists in it. */
function listMembers(json: unknown): [Record<string, unknown>, string][] {
  return isRecord(json)
    ? Object.keys(json).flatMap((key) => [[json, key], ...listMembers(json[key])])
    : [];
}
