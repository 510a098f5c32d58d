import { AbortError } from '../../core/errors/abort-error';
import museum from '../../testing/experiences/museum.json';
import storedMuseum from '../../testing/experiences/museum.kvx.json';
import { convertStored, filesFolder } from '../../testing/stored-experience';
import { FetchService } from '../fetch/fetch-service';
import { OldKVXConverterService } from './old-kvx-converter-service';
import type { StoredExperience, StoredFile } from './stored-experience';

afterEach(() => {
  vi.restoreAllMocks();
});

const photo = { type: 'uri', defaultValue: 'player://data/a.png' };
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
  const answers: ((response: Response) => void)[] = [];
  vi.spyOn(FetchService, 'fetch').mockImplementation(
    (_url, init) =>
      new Promise((resolve, reject) => {
        answers.push(resolve);
        init?.signal?.addEventListener('abort', () => reject(new AbortError('Cancelled')));
      }),
  );
  return answers;
}

it('converts a whole experience, the same way each time', async () => {
  const descriptor = JSON.stringify({ protocol: 'excel', dependencies: ['Ships 2024.xlsx'] });
  vi.spyOn(FetchService, 'fetch').mockImplementation(async () => new Response(descriptor));
  const stored = storedMuseum as unknown as StoredFile;
  const settings = { folder: 'https://files.test/6f1c2a/Files' };
  for (let time = 1; time <= 2; time++) {
    expect(await OldKVXConverterService.convertExperience(stored, settings)).toEqual(museum);
  }
});

it('lets no other conversion or listing change a waiting one', async () => {
  const answers = holdRequests();
  const waiting = convertStored(withDescriptor);
  const other = await convertStored({ resources: [photo, photo] }, { folder: 'http://other.test' });
  const presentation = { id: 'xp3', name: 'Third', resources: [photo, photo, photo] };
  OldKVXConverterService.convertResources(presentation, { folder: 'http://third.test' });
  answers.forEach((answer) => answer(new Response('{ "protocol": "js" }')));

  expect(other.resources?.map(({ uri }) => uri)).toEqual(Array(2).fill('http://other.test/a.png'));
  expect((await waiting).resources).toMatchObject([{ korvelId: 1, uri: `${filesFolder}/a.png` }]);
});

it('gives up at once when it is aborted', async () => {
  holdRequests();
  const controller = new AbortController();
  const conversion = convertStored(withDescriptor, { signal: controller.signal });
  controller.abort();
  await expect(conversion).rejects.toBeInstanceOf(AbortError);
});

it.each([
  [
    'an error page',
    new Response('{}', { status: 404, statusText: 'Not Found' }),
    /Reader.kvd.*404/,
  ],
  ['no JSON', new Response('<html>'), /JSON/],
])('fails when a descriptor is %s', async (_, response, message) => {
  vi.spyOn(FetchService, 'fetch').mockResolvedValue(response);
  await expect(convertStored(withDescriptor)).rejects.toThrow(message);
});

it('tells where a damaged file is damaged', async () => {
  const layers = [{ name: 'Layer', visual: 'Pinboard', itemList: [null] }];
  const spaces = [{ name: 'Home', layers }] as never;
  await expect(convertStored({ spaces })).rejects.toThrow(/^'XP\/Home\/Layer' can't be converted/);
  await expect(
    OldKVXConverterService.convertExperience({} as never, { folder: filesFolder }),
  ).rejects.toThrow('The file holds no experience.');
});
