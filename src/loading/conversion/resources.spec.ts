/*
 * Checks how stored resources become resource configurations, and how the source of an element is
 * resolved against them. The first table calls convertResources directly, with one resource of
 * each kind. The second converts an entire experience with one image, because a source can turn
 * into a reference to a resource, an encoded or plain address, or a path among the player's own
 * assets.
 */
import type { ResourceConfiguration } from '../../core/element-json/records';
import { convertElements, filesFolder, findByName } from '../../testing/stored-experience';
import { OldKVXConverterService } from './old-kvx-converter-service';
import type { StoredExperience, StoredResource } from './stored-experience';

const lastModificationDate = '2024-05-01T10:00:00Z';

// Besides the kinds of resources, the names test encoding: the percent sign of "100% wool.js" must
// itself be encoded, giving "100%25%20wool.js". A style resource passes through with its key and
// gains only a number.
it.each<[StoredResource, Partial<ResourceConfiguration>]>([
  [
    {
      type: 'uri',
      defaultValue: 'player://data/My Image.png',
      length: 10,
      width: 4,
      height: 3,
      lastModificationDate,
      alternates: [{ value: 'player://data/small/My Image.png', length: 5, width: 2, height: 1 }],
    },
    {
      type: 'media',
      uri: `${filesFolder}/My%20Image.png`,
      properties: { length: 10, width: 4, height: 3, lastModificationDate },
      alternates: [{ uri: `${filesFolder}/small/My%20Image.png`, length: 5, width: 2, height: 1 }],
    },
  ],
  [
    {
      type: 'generated',
      defaultValue: 'player://data/Weather.kvd',
      length: 10,
      dependencies: [{ URI: 'player://data/100% wool.js', length: 3 }],
    },
    {
      type: 'generated',
      uri: `${filesFolder}/Weather.kvd`,
      properties: { length: 10 },
      dependencies: [{ uri: `${filesFolder}/100%25%20wool.js`, length: 3 }],
    },
  ],
  [
    {
      type: 'font',
      defaultValue: 'Roboto',
      dependencies: [
        {
          URI: 'player://data/Roboto.ttf',
          infos: { fontStyle: 'normal, italic', fontWeight: '400, 700', fontStretch: 'normal' },
        },
        { URI: 'player://data/Bold.ttf', fontFaces: [{ weight: '900' }] },
      ],
    },
    {
      type: 'font',
      uri: 'Roboto',
      dependencies: [
        {
          uri: `${filesFolder}/Roboto.ttf`,
          fontFaces: [
            { style: 'normal', weight: '400', stretch: 'normal' },
            { style: 'normal', weight: '700', stretch: 'normal' },
            { style: 'italic', weight: '400', stretch: 'normal' },
            { style: 'italic', weight: '700', stretch: 'normal' },
          ],
        },
        { uri: `${filesFolder}/Bold.ttf`, fontFaces: [{ weight: '900' }] },
      ],
    },
  ],
  [
    { type: 'style', key: 'k7' },
    { type: 'style', key: 'k7' },
  ],
])('converts %j', (stored, expected) => {
  // The first resource names no file and is dropped, yet it uses up number 1. The resource under
  // test therefore gets korvelId 2.
  const resources = [{ type: 'uri', defaultValue: '' }, stored];
  const presentation = { id: 'xp1', name: 'XP', resources } satisfies StoredExperience;
  // toEqual ignores members that are undefined, so the expected records can leave out sizes and
  // lists that the stored resource lacks.
  expect(OldKVXConverterService.convertResources(presentation, { folder: filesFolder })).toEqual([
    { korvelId: 2, ...expected },
  ]);
});

// The first two sources name the only resource, once plain and once encoded, and both must become
// a reference to number 1. The others match no resource and become addresses: slashes between
// folders stay, and a space stays too when encoding is off. Default assets ignore the folder.
it.each([
  ['https://files.test/Files', true, 'player://data/My Image.png', 'player://resources/1'],
  ['https://files.test/Files', true, 'player://data/My%20Image.png', 'player://resources/1'],
  [
    'https://files.test/Files',
    true,
    'player://data/b c/100%.png',
    'https://files.test/Files/b%20c/100%25.png',
  ],
  ['https://files.test/Files', false, 'player://data/b c.png', 'https://files.test/Files/b c.png'],
  [
    'http://files.test/Files',
    true,
    'player://data/Photo #3.png',
    'http://files.test/Files/Photo%20%233.png',
  ],
  [
    'https://files.test/Files',
    true,
    'player://data/DefaultAssets/a.png',
    'assets/defaultAssets/a.png',
  ],
])('finds files: %s, encoded %s, %s', async (folder, enableResourceUriEncode, source, expected) => {
  const properties = [{ name: 'source', type: 'Visual', value: source }];
  const experience = await convertElements(
    [{ name: 'Photo', visual: 'Image', properties }],
    { resources: [{ type: 'uri', defaultValue: 'player://data/My Image.png' }] },
    { folder, enableResourceUriEncode },
  );
  // Compares all properties, so a conversion that added another one would fail here as well.
  expect(findByName(experience, 'Photo').properties).toEqual({ source: expected });
});
