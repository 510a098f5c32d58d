/*
 * Runs useCachedAddresses over one configuration and compares it with the addresses that
 * FetchService gives for the same files. The configuration is changed in place, so the test reads
 * its own object afterwards.
 */
import { CachedDataType } from '../../core/storage/cached-data-type';
import { FetchService } from '../../loading/fetch/fetch-service';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { useCachedAddresses } from './cached-addresses';

const onServer = (name: string) => `https://files.test/X1/Files/${name}`;
/**
 * Asks with the same data type and experience id as the code under test, as both are arguments of
 * the lookup.
 */
const copyOf = (name: string) =>
  FetchService.getCacheURI(onServer(name), CachedDataType.Experience, 'X1');

it('names the copy of every file, and leaves the family name of a font', async () => {
  useFileSystem();
  const configuration = {
    type: 'Experience',
    experienceId: 'X1',
    resources: [
      {
        korvelId: 1,
        type: 'media',
        uri: onServer('a.png'),
        alternates: [{ uri: onServer('s.png') }],
      },
      { korvelId: 2, type: 'font', uri: 'Lora', dependencies: [{ uri: onServer('l.ttf') }, {}] },
    ],
    style: {
      name: 'own',
      properties: {
        '--icon': `url(${onServer('play%20%281%29.svg')})`,
        '--fill': '#fff',
        '--flat': true,
      },
    },
  };
  await useCachedAddresses(configuration);

  // The font keeps 'Lora' while its dependency is replaced, and the dependency without an address
  // stays empty.
  expect(configuration.resources).toEqual([
    {
      korvelId: 1,
      type: 'media',
      uri: await copyOf('a.png'),
      alternates: [{ uri: await copyOf('s.png') }],
    },
    { korvelId: 2, type: 'font', uri: 'Lora', dependencies: [{ uri: await copyOf('l.ttf') }, {}] },
  ]);
  // The address inside url() must no longer begin with https, and its parentheses must stay
  // encoded as %28 and %29, since bare ones would break an unquoted url(). A colour and a value
  // that is no string pass unchanged.
  expect(configuration.style.properties).toEqual({
    '--icon': expect.stringMatching(/^url\((?!https).*X1.*\/play%20%281%29\.svg\)$/),
    '--fill': '#fff',
    '--flat': true,
  });
});
