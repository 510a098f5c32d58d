/*
 * Declares what stands in each scene, as cells by name, and how it reports back. Most cells either
 * tell a word to the variable "News" when something happens to them, or show a bound value as
 * text, so that a test can read both from the screen. The order of the keys carries meaning:
 * within a scene it fixes the place of a cell, and in `scenes` it fixes the round. References
 * between cells are paths of scene, layer and cell name, so a renamed cell must be renamed there
 * too.
 */
import { asset, reference, type AssetParts, type Values } from '../../dev/stored';
import { dataFeed, external, externalAction, itemData } from '../../dev/stored-interface-assets';
import type { StoredAction } from '../../src/loading/conversion/stored-experience';
import { action, on } from '../support/stored';
import type { Cell, Cells } from './cells';
import { pictures } from './data';

/**
 * The browser cell and the link in "Frame" both point here, and `serveEverything` answers for it.
 */
export const siteAddress = 'https://site.test';

const file = (name: string) => `player://data/${name}`;
/**
 * Returns a whole `properties` object. Spread beside another `properties`, the later one replaces
 * the earlier, so further values belong in `more`.
 */
const source = (name: string, more?: Values) => ({ properties: { source: file(name), ...more } });
/** Shows the words beside the headline. */
const tell = (words: unknown) => externalAction('setoutput', 'News', { value: words });

/**
 * The parts come last and replace whole entries: `properties` given there would drop the text and
 * the font size.
 */
const label = (name: string, text: string, parts?: AssetParts) =>
  asset('Text', name, { width: 120, height: 60, properties: { text, fontSize: 20 }, ...parts });
/**
 * The middles lie at 80, 240, 400 and 560, so the row ends at 560 + 75 = 635. That is wider than a
 * cell of 300, which gives the canvas something to scroll.
 */
const listPictures = () =>
  pictures.map((color, index) =>
    asset('Image', color, {
      width: 150,
      height: 100,
      box: { x: 80 + index * 160, y: 100 },
      ...source(`${color}.svg`),
    }),
  );
const small = { itemWidth: 120, itemHeight: 80, recenterTime: 0.2, showControls: false };
const quickAutoscroll = {
  autoScroll: true,
  autoScrollFirstTimeDelay: 0,
  autoScrollDisplayItemDuration: 0.5,
};

/** Tells its own name at that event. */
function telling(type: string, event: string, properties?: Values, parts?: AssetParts): Cells {
  // The key, the type and the told word are the same, so a test can go through the keys, tap each
  // and expect its key as the news.
  return { [type]: [type, { properties, attachments: [on(event, tell(type))], ...parts }] };
}

/** Shows a value, and acts when it is tapped. */
function tile(value: string, ...actions: StoredAction[]): Cell {
  // Without actions a tap does nothing, and the tile merely shows its value.
  return ['Text', { properties: { text: value }, attachments: [on('Tapped', ...actions)] }];
}

/**
 * The size of a cell, so the members of a group are placed in the cell's own pixels, with 150, 100
 * as the middle.
 */
const designSize = { initialWidth: 300, initialHeight: 200 };
const grey = { backgroundColor: '#cccccc' };
const basics: Cells = {
  ...telling('Text', 'Tapped', { text: 'Plain' }),
  ...telling('RichText', 'Tapped', { text: '<b>Bold</b>' }),
  ...telling('Image', 'Tapped', { source: file('teal.svg') }),
  ...telling('Rectangle', 'Tapped', grey),
  ...telling('Ellipse', 'Tapped', grey),
  ...telling('Linear Gauge', 'Tapped', {
    sourceEmptyGauge: file('gold.svg'),
    sourceFullGauge: file('tomato.svg'),
    ratioValue: 40,
  }),
  ...telling('Button', 'Released', grey),
  ...telling('ImageButton', 'Released', { releasedImage: file('orchid.svg') }),
  ...telling('ToggleButton', 'Checked', grey),
  ...telling('ImageToggleButton', 'Checked'),
  ...telling('Group', 'Tapped', designSize, {
    itemList: [label('Member', 'Member', { box: { x: 150, y: 100 } })],
  }),
};

/**
 * "Seen" and "Heard" go to the same variable and replace each other, so a test has to wait for one
 * before it causes the other.
 */
const media: Cells = {
  Video: [
    'Video',
    { ...source('colours.mp4', { speed: 2 }), attachments: [on('Ended', tell('Seen'))] },
  ],
  Audio: ['Audio', { ...source('tone.mp3'), attachments: [on('Ended', tell('Heard'))] }],
  Document: ['Horizontal Document', source('pages.pdf')],
  Book: ['Book Document', source('pages.pdf')],
  Webcam: ['Webcam', { attachments: [on('Tapped', action('stop', 'Media/Layer/Webcam'))] }],
  Model: ['Html3DModel', { visual: 'Html3DModel', ...source('Gem.glb') }],
};

/**
 * The template for one row of the sheet "Films". File and title are bound to the row, so a tap
 * tells which row was hit even where two rows play the same file.
 */
const film = asset('Video', 'Film', {
  properties: {
    source: itemData('File'),
    volume: 0,
    autoplay: true,
    playLoop: true,
    showControls: false,
  },
  attachments: [on('Tapped', tell(itemData('Title')))],
});
/**
 * The path goes on through nested items, as in "Tray/Carousel".
 */
const focusOf = (path: string) => reference(`Collections/Layer/${path}`, 'View/SelectedIndex');
/**
 * Twelve cells fill the three rows. One more would land at y = 170 + 3 * 215 = 815, below the
 * others, and one put in between would move all that follow.
 */
const collections: Cells = {
  Flow: ['AssetFlow', { properties: small, itemList: listPictures() }],
  Films: [
    'AssetGrid',
    {
      properties: { itemWidth: 150, itemHeight: 150 },
      ...dataFeed(external('Films', 'Rows'), film),
    },
  ],
  Canvas: ['ScrollableGroupCollection', { itemList: listPictures() }],
  Form: [
    'Swap',
    {
      itemList: [
        label('Invitation', 'Sign here'),
        asset('TextInput', 'Name', { properties: { instructionText: 'Name' } }),
      ],
    },
  ],
  Tray: [
    'Group',
    {
      container: 'Pin',
      properties: designSize,
      itemList: [
        label('Handle', 'Handle', { height: 40, box: { x: 150, y: 20 } }),
        asset('Carousel', 'Carousel', {
          width: 300,
          height: 160,
          box: { x: 150, y: 120 },
          properties: small,
          itemList: listPictures(),
        }),
      ],
    },
  ],
  Show: [
    'Swap',
    {
      properties: { ...quickAutoscroll, autoscrollAutoplayMediaTypes: ['Collection'] },
      itemList: [
        asset('Swap', 'Inner', {
          properties: quickAutoscroll,
          itemList: [label('First', 'First'), label('Second', 'Second')],
        }),
        asset('Video', 'Spot', source('colours.mp4', { volume: 0, speed: 4 })),
        label('Last', 'Last'),
      ],
    },
  ],
  Slides: [
    'Ken Burns Effect',
    { properties: { totalDuration: 1, fadeDuration: 0.2 }, itemList: listPictures() },
  ],
  // Above the on-screen keyboard.
  Guests: tile(
    external('Guests', 'RowCount'),
    externalAction('AddRow', 'Guests', {
      Name: reference('Collections/Layer/Form/Name', 'View/Text'),
    }),
  ),
  Tickets: tile(external('Tickets', 'lastTicket'), externalAction('take', 'Tickets', { count: 1 })),
  'Flow focus': tile(focusOf('Flow')),
  'Carousel focus': tile(focusOf('Tray/Carousel')),
  Guest: tile(external('Guests', 'Rows/[2]/Name')),
};

/** Shows a member of an interface asset, and calls its actions. */
function dataTile(name: string, member: string, calls: Record<string, Values> = {}): Cells {
  // One tap runs an action for each call, listed in the order of the keys. The countdown relies on
  // this: its time is set before it starts.
  const actions = Object.entries(calls).map(([call, values]) => externalAction(call, name, values));
  return { [name]: tile(external(name, member), ...actions) };
}

/**
 * The inputs are chosen for results that can be foretold: 2 packs of tea at 3 make 6, 0 and 5 make
 * 5, and "sun" with "rise" makes "sunrise".
 */
const logic: Cells = {
  ...dataTile('Stopwatch', 'totalSeconds', { Start: {} }),
  ...dataTile('Clock', 'year'),
  ...dataTile('Two', 'output', { setinputB: { value: 1 } }),
  ...dataTile('Three', 'output', { setinputC: { value: 1 } }),
  // From a full hour, so that the first second changes the minutes.
  ...dataTile('Countdown', 'minutes', {
    sethours: { value: 1 },
    setseconds: { value: 0 },
    Start: {},
  }),
  ...dataTile('Lot', 'output', { setpossibilities: { value: 'Prize' }, Generate: {} }),
  ...dataTile('Die', 'output', { Generate: {} }),
  ...dataTile('Basket', 'totalPrice', {
    addProductInfo: { productId: 'tea', productName: 'Tea', productPrice: 3, quantity: 2 },
  }),
  ...dataTile('Counter', 'Count', { add: { value: 5 } }),
  ...dataTile('Line', 'output', { setinputA: { value: 'Hello ' } }),
  ...dataTile('Word', 'text', { Concatenate: { text: 'rise', overwrite: true } }),
  ...dataTile('Sensors', 'IsConnected', { openSerialPort: {} }),
};

/**
 * Stands on the map by coordinates from its item instead of pixels. Its width stays the 120 of a
 * label, which matters to tests that measure its left edge.
 */
const pin = label('Pin', itemData('name'), {
  box: { latitude: itemData('latitude'), longitude: itemData('longitude') },
  height: 30,
  attachments: [on('Tapped', tell(itemData('name')))],
});
/**
 * "Map", "Browser", "Clip", "Posts", "Me" and "Mail" are checked only while the outside world
 * answers. "Base", "Frame" and "Like" are also used without it.
 */
const world: Cells = {
  Map: [
    'Map',
    {
      properties: { mapboxToken: 'token', latitude: 0, longitude: 0, zoom: 6 },
      ...dataFeed(external('Places', 'Result/items'), pin),
    },
  ],
  Browser: ['WebBrowser', { properties: { homePage: `${siteAddress}/home` } }],
  Frame: [
    'HTML5Greybox',
    {
      properties: { content: `<a href="${siteAddress}/soup">Soup</a>` },
      attachments: [on('LinkClicked', tell('Soup'))],
    },
  ],
  Clip: ['YouTube', { properties: { youtubeURLOrID: 'clip' } }],
  Play: tile('Play', action('play', 'World/Layer/Clip')),
  Posts: [
    'AssetGrid',
    dataFeed(external('Posts', 'tweetList'), label('Post', itemData('author/screenName'))),
  ],
  ...dataTile('Me', 'location/city'),
  ...dataTile('Base', 'home/title'),
  Like: tile('Like', externalAction('Send', 'Data Tracking', { EventName: 'Liked' })),
  Mail: tile(
    'Mail',
    externalAction('Send', 'Mail', {
      To: 'ann@museum.example',
      Subject: 'Guest',
      Body: external('Guests', 'Rows/[2]/Name'),
    }),
  ),
};

/** In the order of the round. Nothing happens in the hall. */
export const scenes = {
  Hall: {},
  Basics: basics,
  Media: media,
  Collections: collections,
  Logic: logic,
  World: world,
} satisfies Record<string, Cells>;

/**
 * Follows the keys of `scenes`, since `satisfies` checks the cells without widening the names to
 * plain strings.
 */
export type SceneName = keyof typeof scenes;
