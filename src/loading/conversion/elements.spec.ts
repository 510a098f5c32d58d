/*
 * Checks the conversion of elements, scenes, backgrounds and styles by their results: each test
 * hands a small stored experience to the helpers and compares parts of what comes out. Tests with
 * toMatchObject look only at the members they name, those with toEqual at the full set, so that an
 * extra property fails them. Identifiers are filled into the expected texts afterwards, as they
 * are given out during the conversion.
 */
import { recordLog } from '../../testing/recorded-log';
import {
  convertElements,
  convertStored,
  fillIn,
  filesFolder,
  findByName,
} from '../../testing/stored-experience';
import type { StoredElement, StoredExperience } from './stored-experience';

// Each row is a stored element without its name and the part of the result that matters. The
// pinboard shows that a default layer takes the design size, 1920 by 1080, in place of its stored
// width of 5. The visual "constructor" has to pass through as an unknown type, though plain
// objects inherit a member of that name. The last row has null where lists are expected, which
// must not fail.
it.each<[Omit<StoredElement, 'name'>, unknown]>([
  [
    { visual: 'VlcVideo', width: 20, height: 10 },
    { type: 'Video', container: { width: 20, height: 10 } },
  ],
  [{ visual: 'DefaultText input' }, { type: 'TextInput', container: {} }],
  [
    { visual: 'DefaultPinboard', width: 5, container: 'Scale', layerType: 'default' },
    {
      type: 'Layer',
      layerType: 'default',
      container: { width: 1920, height: 1080, type: 'Scale' },
    },
  ],
  [{ visual: 'Vertical Document' }, { type: 'Document', properties: { style: 'vertical' } }],
  [
    {
      visual: 'Html3DModel',
      properties: [
        {
          name: 'source',
          type: 'Visual',
          value: {
            type: 'uri',
            defaultValue: 'player://data/DefaultAssets/DefaultHtml3DObject.obj',
          },
        },
      ],
    },
    { type: 'MeshModel', properties: { source: 'assets/defaultAssets/Default3DModel.glb' } },
  ],
  [{ visual: 'Hologram' }, { type: 'Hologram' }],
  [{ visual: 'constructor' }, { type: 'constructor' }],
  [{ visual: 'Group', itemList: null, attachments: null } as never, { type: 'Group' }],
])('converts %j', async (stored, expected) => {
  const experience = await convertElements([{ name: 'Asset', ...stored }]);
  expect(findByName(experience, 'Asset')).toMatchObject(expected as object);
});

it('sorts properties to the element and its box, with each visual effect by itself', async () => {
  // The angle is stored as text and expected as the number 90. The second effect comes without an
  // amount and must leave nothing in the box.
  const effectsCollection = [{ effectType: 'HueRotate', angle: '90' }, { effectType: 'Sepia' }];
  const experience = await convertElements([
    {
      name: 'Photo',
      visual: 'Image',
      properties: [
        { name: 'IsVisible', type: 'Container', value: false },
        { name: 'displayFillBehavior', type: 'Visual', value: 'Fit' },
        {
          name: 'tags',
          type: 'Visual',
          list: [{ listItem: { value: 'player://data/DefaultAssets/a.png' } }, 3],
        },
        { name: 'effects', type: 'Container', effectsCollection },
        {
          name: 'backgroundEffects',
          type: 'Visual',
          value: 'player://visuals/XP/Home/View/BackgroundEffects',
        },
        { name: '__proto__', type: 'Visual', value: { isPolluted: true } },
      ],
    },
  ]);
  // "IsVisible" and "effects" have the type "Container" and so belong to the box, the others to
  // the element itself.
  const { container, properties } = findByName(experience, 'Photo');
  expect(container).toEqual({ isShown: false, hueRotation: 90 });
  // One binding to all background effects becomes a binding for each single effect, next to the
  // original one.
  expect(properties).toEqual(
    fillIn(
      {
        fillBehavior: 'Fit',
        tags: ['assets/defaultAssets/a.png', 3],
        backgroundEffects: 'player://experience/{Home}/backgroundEffects',
        blur: 'player://experience/{Home}/blur',
        sepia: 'player://experience/{Home}/sepia',
        hueRotation: 'player://experience/{Home}/hueRotation',
        grayscale: 'player://experience/{Home}/grayscale',
        brightness: 'player://experience/{Home}/brightness',
      },
      experience,
    ),
  );
  // toEqual compares own properties only, so a prototype replaced through the stored "__proto__"
  // would slip past it and needs this check.
  expect(properties).not.toHaveProperty('isPolluted');
});

// The stored items come as 3 and 1, and the generated one with index 2 has to land between them. A
// second data source has no template and must be left out with a warning.
it('orders items by their index, and generates others from data', async () => {
  const log = recordLog();
  const dataSource = { contract: { uri: 'player://externals/Visits/Count' } };
  const assetTemplate = { name: 'Card', visual: 'Text' };
  const experience = await convertElements(
    [
      {
        name: 'Grid',
        visual: 'AssetGrid',
        properties: [],
        itemList: [3, 1].map((index) => ({ name: `Item ${index}`, visual: 'Text', index })),
        dataSourceProvider: [{ dataSource, index: 2, master: { assetTemplate } }, { dataSource }],
      },
    ],
    { externalAssets: [{ name: 'Visits', externalAssetName: 'SimpleCounter' }] },
  );
  const card = findByName(experience, 'Card');
  const { items, properties } = findByName(experience, 'Grid');
  expect(properties).toEqual({ isTapToOpenEnabled: false });
  // Arrays have to agree in length even with toMatchObject, so an item for the source without a
  // template would fail here.
  expect(items).toMatchObject([
    { name: 'Item 1', index: 1 },
    {
      dataSource: fillIn('player://experience/{Visits}/count', experience),
      dataTemplate: { type: 'Text', currentDataTemplateId: card.korvelId },
      index: 2,
    },
    { name: 'Item 3', index: 3 },
  ]);
  // The log is compared as a whole: one warning, which names the stored address and the grid, and
  // nothing else.
  expect(log.map(({ args }) => args)).toEqual([
    [
      'Datafeed (player://externals/Visits/Count) in AssetGrid "Grid" has no data template and will be ignored.',
    ],
  ]);
});

it('converts scenes and the layers of the experience', async () => {
  // The layer of type "default" is expected in neither the background nor the foreground list.
  const layers = ['experienceForeground', 'default', 'experienceBackground'].map((layerType) => ({
    name: layerType,
    visual: 'Pinboard',
    layerType,
  }));
  // The layers of the experience lie directly below its root, so no scene name stands in this
  // path.
  const layerRef = 'player://visuals/XP/experienceForeground/';
  const experience = await convertStored({
    layers,
    spaces: [
      { name: 'Kept', autoReset: false, excludedExperienceLayers: [{ layerRef }] },
      { name: 'Reset', properties: [{ name: 'backgroundType', type: 'Visual', value: 'Image' }] },
    ],
  });
  expect(experience.backgroundLayers).toMatchObject([{ name: 'experienceBackground' }]);
  expect(experience.foregroundLayers).toMatchObject([{ name: 'experienceForeground' }]);
  // Only a stored autoReset of false keeps the elements; the second scene stores none and is
  // reset. Its background type "Image" turns into "None", as it has neither a colour nor a file to
  // show.
  expect(experience.scenes).toMatchObject([
    {
      type: 'Scene',
      container: { width: 1920, height: 1080 },
      properties: { enteringSceneBehavior: 'keepAll', leavingSceneBehavior: 'keepAll' },
      excludedExperienceLayers: [
        { layerRef: fillIn('player://experience/{experienceForeground}/', experience) },
      ],
    },
    {
      properties: {
        enteringSceneBehavior: 'resetAllElementProperties',
        leavingSceneBehavior: 'unloadAll',
        backgroundType: 'None',
      },
      excludedExperienceLayers: [],
    },
  ]);
});

it('brings the scenes into the order of navigation', async () => {
  const refer = (scene: string) => ({ spaceRef: `player://visuals/XP/${scene}/` });
  // The sequence is nested and names "A 1" in encoded form, so it has to be flattened and decoded
  // before it matches the scenes. C isn't part of it.
  const { scenes } = await convertStored({
    spaces: ['A 1', 'B', 'C'].map((name) => ({ name })),
    sequences: { spaceSequence: [{ spaceSequence: [refer('B')] }, refer('A%201')] },
  });
  // A scene outside the sequence comes first, and the others follow in the order of the sequence,
  // B before "A 1".
  expect(scenes?.map(({ name }) => name)).toEqual(['C', 'B', 'A 1']);
});

/**
 * The nesting in which a stored background keeps the address of its file.
 */
const file = (defaultValue: string) => ({ uri: { value: { defaultValue } } });

// With the setting on, file addresses arrive encoded, and without it as plain text. Both ways must
// end with "a%20b.png"; encoding the first a second time would give "a%2520b.png".
it.each([true, false])('encodes a background once on a plain server: %s', async (isEncoded) => {
  const stored = { backgroundAsset: file('player://data/a b.png') } as Partial<StoredExperience>;
  const settings = { folder: 'http://files.test', enableResourceUriEncode: isEncoded };
  const { properties } = await convertStored(stored, settings);
  expect(properties?.['backgroundImage']).toBe('http://files.test/a%20b.png');
});

// The rows cover a colour, files and transparent behaviours. One video property, here playLoop, is
// enough to make a file a video. A binding as the file must keep its space in "Main photo", where
// an address would get "%20". A background without any address still becomes an image, with an
// empty text.
it.each<[Partial<StoredElement>, unknown]>([
  [{ backgroundColor: '#112233' }, { backgroundType: 'Color', backgroundColor: '#112233' }],
  [
    {
      backgroundAsset: {
        ...file('player://data/100% cotton (1).png'),
        properties: [{ name: 'displayFillBehavior', value: 'Fit' }],
      },
    },
    {
      backgroundType: 'Image',
      backgroundImage: `${filesFolder}/100%25%20cotton%20(1).png`,
      fillBehavior: 'Fit',
    },
  ],
  [
    { backgroundAsset: { ...file('player://data/a.mp4'), properties: [{ name: 'playLoop' }] } },
    { backgroundType: 'Video', backgroundVideo: `${filesFolder}/a.mp4` },
  ],
  [
    {
      backgroundAsset: {
        ...file('player://visuals/XP/View/photos/[1]/Main%20photo'),
        properties: [{ name: 'displayFillBehavior', value: 'player://visuals/XP/Name' }],
      },
    },
    {
      backgroundType: 'Image',
      backgroundImage: 'player://experience/1/photos/[1]/Main photo',
      fillBehavior: 'player://experience/1/name',
    },
  ],
  [{ backgroundAsset: {} }, { backgroundType: 'Image', backgroundImage: '' }],
  [
    { properties: [{ name: 'backgroundBehavior', type: 'Visual', value: 'Transparent' }] },
    { backgroundType: 'Color', backgroundColor: '#00000000' },
  ],
  [
    {
      properties: [{ name: 'backgroundBehavior', type: 'Visual', value: 'TransparentInteractive' }],
    },
    { backgroundType: 'None' },
  ],
])('gives the experience its background: %j', async (stored, expected) => {
  // The root also carries the design size among its properties, and the exact comparison shows
  // that playLoop itself isn't copied.
  const { properties } = await convertStored(stored as Partial<StoredExperience>);
  expect(properties).toEqual({ width: 1920, height: 1080, ...(expected as object) });
});

it('takes the style from the resource that holds it', async () => {
  // One plain value and one file, which has to become a CSS url().
  const properties = [
    { name: 'ButtonBackgroundColor', value: '#fff' },
    { name: 'PlayIcon', value: { type: 'uri', defaultValue: 'player://data/play (1).svg' } },
  ];
  // The last step of the templates path, "k7", is the key of the resource that holds the style.
  const { style } = await convertStored({
    templates: 'templates/controls/k7',
    resources: [
      {
        type: 'style',
        key: 'k7',
        defaultValue: 'MyHTMLStyle',
        templates: [{ assetTemplate: { properties } }],
      },
    ],
  });
  // Names are split into words at capitals, with a run of them taken as one word: "MyHTMLStyle"
  // gives "my-html-style". The parentheses of the file name are encoded too, unlike in
  // backgrounds, because a bare ")" would end an unquoted url().
  expect(style).toEqual({
    name: 'my-html-style',
    properties: {
      '--button-background-color': '#fff',
      '--play-icon': `url(${filesFolder}/play%20%281%29.svg)`,
    },
  });
});
