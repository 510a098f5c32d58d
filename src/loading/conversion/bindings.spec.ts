/*
 * Checks how old binding texts are rewritten, by converting whole small experiences and looking at
 * the properties of the element "Bound". The first table covers bindings to elements and interface
 * assets by their full path, the second those relative to a generated item. Expected texts hold
 * names in braces, which fillIn replaces once the experience is converted, because the real texts
 * carry identifiers given out during the conversion.
 */
import { convertElements, fillIn, findByName } from '../../testing/stored-experience';
import type { StoredElement } from './stored-experience';

function createText(value: unknown): StoredElement {
  return {
    name: 'Bound',
    visual: 'DefaultText',
    properties: [{ name: 'text', type: 'Visual', value }],
  };
}

/**
 * The last asset is called like a marker, to show that the first step after the prefix is read as
 * a name in any case.
 */
const externalAssets = [
  { name: 'Visits', externalAssetName: 'SimpleCounter' },
  { name: 'Mail', externalAssetName: 'MailService' },
  { name: 'DomainComponent', externalAssetName: 'SimpleCounter' },
];

const home = 'player://visuals/XP/Home/';

// Paths are divided at the last marker before which an element is found. In
// "Gallery/View/View/Opacity" that is the second "View", so the first one counts as the element
// inside Gallery; in "Gallery/View/Opacity" the only "View" is the marker and Gallery the source.
// A text whose source doesn't exist has to come out unchanged.
it.each([
  [`${home}Layer/Photo%201/View/Source`, 'player://experience/{Photo 1}/source'],
  [`${home}Layer/Photo%201/View/DisplayFillBehavior`, 'player://experience/{Photo 1}/fillBehavior'],
  [`${home}RootVisual/Layer/100% wool/View/Source`, 'player://experience/{100% wool}/source'],
  [`${home}Layer/Photo%201/Container/Width`, 'player://experience/{Photo 1}/container/width'],
  [`${home}Layer/Photo%201/Name`, 'player://experience/{Photo 1}/name'],
  [
    `${home}/Layer/Photo%201/ContainerInterface/Heading`,
    'player://experience/{Photo 1}/container/orientation',
  ],
  [home, 'player://experience/{Home}/'],
  [`${home}Layer/Container/`, 'player://experience/{Container}/'],
  ['player://externals/Visits/Count', 'player://experience/{Visits}/count'],
  [
    'player://contracts/Mail/ExportSelection/Images',
    'player://experience/{Mail}/sharingQueue/images',
  ],
  ['current://View/Name', 'player://template/{Bound}/{Bound}/name'],
  [`${home}Gone/View/Source`, `${home}Gone/View/Source`],
  // Elements may be called like what divides elements from properties.
  [`${home}Layer/Gallery/View/Opacity`, 'player://experience/{Gallery}/opacity'],
  [`${home}Layer/Gallery/View/View/Opacity`, 'player://experience/{View}/opacity'],
  [`${home}Layer/Gallery/View/Ship/View/Source`, 'player://experience/{Ship}/source'],
  [`${home}Layer/Gallery/View/Ship/Container/Width`, 'player://experience/{Ship}/container/width'],
  [`${home}Layer/On%2FOff/View/Source`, 'player://experience/{On/Off}/source'],
  ['player://externals/Visits/Rows/[1]/km%2Fh', 'player://experience/{Visits}/Rows/[1]/km%2Fh'],
  ['player://externals/Visits/Rows/[1]/View', 'player://experience/{Visits}/Rows/[1]/View'],
  ['player://externals/DomainComponent/Count', 'player://experience/{DomainComponent}/count'],
  // Interface assets have no box, whose heading is its orientation.
  ['player://externals/Visits/Heading', 'player://experience/{Visits}/Heading'],
  ['player://externals/Gone/Count', 'player://externals/Gone/Count'],
])('leads a binding to its source: %s', async (stored, expected) => {
  // The rows with "Gone" make the conversion warn about a missing source, which would clutter the
  // test output.
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const images = ['Photo 1', '100% wool', 'Container', 'On/Off'].map((name) => ({
    name,
    visual: 'Image',
  }));
  // An element called like a marker, with a child, so that "View" can be both a step of the path
  // and the divider.
  const view = { name: 'View', visual: 'Group', itemList: [{ name: 'Ship', visual: 'Image' }] };
  const gallery = { name: 'Gallery', visual: 'Group', itemList: [view] };
  const elements = [...images, gallery, createText(stored)];
  const experience = await convertElements(elements, { externalAssets });
  warn.mockRestore();
  expect(findByName(experience, 'Bound').properties).toEqual({
    text: fillIn(expected, experience),
  });
});

// Here a path starts at the data template that holds the binding. In "Container/IsVisible" nothing
// precedes the marker, so the source is the template's root, Card, itself.
it.each([
  ['current://View/Film/View/Position', 'player://template/{Card}/{Film}/currentTime'],
  ['current://View/Badge/Name', 'player://template/{Card}/{Badge}/name'],
  ['current://View/Film/', 'player://template/{Card}/{Film}/'],
  ['current://View/Container/IsVisible', 'player://template/{Card}/{Card}/container/isShown'],
  ['current://view/Name', 'player://template/{Card}/{Card}/name'],
  ['current://DomainComponent/Uri', 'player://data/{Card}/uri'],
  ['current://DomainComponent/Price%20%E2%82%AC', 'player://data/{Card}/Price €'],
  ['current://DomainComponent/km%2Fh', 'player://data/{Card}/km%2Fh'],
  ['current://DomainComponent/Heading', 'player://data/{Card}/Heading'],
  ['current://View/View/Poster/View/Source', 'player://template/{Card}/{Poster}/source'],
])('finds elements and data of the generated item: %s', async (stored, expected) => {
  // The same text goes through a converter's parameter as well, which takes another way through
  // the conversion than a plain value.
  const parameter = [{ paramName: 'input', value: stored }];
  // Badge lies below the bound element and not directly below Card, so it is found only by the
  // second search, which starts at the holder of the binding.
  const bound = { ...createText(stored), itemList: [{ name: 'Badge', visual: 'Image' }] };
  bound.properties?.push({
    name: 'fontSize',
    type: 'Visual',
    convertedValue: { converterName: 'LinearConverter', parameter },
  });
  const group = { name: 'Inner', visual: 'Group', itemList: [bound] };
  const film = { name: 'Film', visual: 'VlcVideo' };
  const view = { name: 'View', visual: 'Group', itemList: [{ name: 'Poster', visual: 'Image' }] };
  // Film and View are direct children of Card, as the paths "Film" and "View/Poster" require,
  // while the bound text sits deeper, in Inner.
  const card = { name: 'Card', visual: 'DefaultGroup', itemList: [film, group, view] };
  const dataSource = { contract: { uri: 'player://externals/Mail/ExportSelection' } };
  const experience = await convertElements(
    [
      {
        name: 'Cards',
        visual: 'AssetGrid',
        dataSourceProvider: [
          { dataSource, master: { assetTemplate: card } },
          // Its elements have the same paths, and hide those of the first.
          { dataSource, master: { assetTemplate: { ...card, itemList: [film] } } },
        ],
      },
    ],
    { externalAssets },
  );
  const text = fillIn(expected, experience);
  // All properties are compared, including the isTapToOpenEnabled that the conversion adds without
  // a stored counterpart.
  expect(findByName(experience, 'Bound').properties).toEqual({
    isTapToOpenEnabled: false,
    text,
    fontSize: { type: 'binding', converter: 'linear', parameters: { input: text } },
  });
});
