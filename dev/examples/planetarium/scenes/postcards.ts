/*
 * Builds a scene with three things to browse: a slideshow behind an eyepiece, a stack of facts
 * turned by tapping, and a flow of postcards that can be dragged out. Small tables at the top
 * supply the contents, and mapping functions turn their entries into items. The order of a table
 * is therefore the order on screen.
 */
import type { StoredElement } from '../../../../src/loading/conversion/stored-experience';
import { action, on } from '../../../stored';
import {
  centered,
  control,
  decor,
  drawing,
  fonts,
  type Frame,
  group,
  picture,
  scene,
} from '../../blocks';
import { colors, heading, label, panel } from '../kit';

/**
 * A key serves as the name of the group, the large caption and the name of the drawing, so a new
 * entry needs a drawing of exactly that name.
 */
const greetings = {
  Neptune: 'Hold on to your hat',
  Venus: 'Warm, even at night',
  Saturn: 'Came for the rings',
  Mars: 'Sand in everything',
  Moon: 'What a view of home',
  Jupiter: 'Stormy for centuries',
};

const sights = ['galaxy', 'comet', 'nebula', 'eclipse'];

const facts = [
  'Sunlight takes eight minutes to reach you.',
  'A day on Venus is longer than its year.',
  'Sunsets on Mars are blue.',
  'Saturn is lighter than water.',
];

/**
 * The size of a card in the flow: 1.15 times the 400 by 560 in which its contents are laid out.
 * Keep the two in proportion, or the pictures are stretched.
 */
const cardSize = { width: 460, height: 644 };
const closeButton = {
  displayButtonsFillColor: colors.gold,
  displayButtonsOutlineColor: colors.gold,
};

/** So that the letters grow with a postcard that is opened. */
const scaled = (item: StoredElement) => ({ ...item, container: 'Scale' });

/**
 * Takes one pair from Object.entries(greetings). The inner frames count from the card's own
 * corner, so 200, 280 is the middle of a card of 400 by 560.
 */
const postcard = ([world, greeting]: [string, string]) =>
  group(
    world,
    [0, 0, 400, 560],
    [
      control('Image', 'View', [200, 280, 400, 560], {
        properties: { source: drawing(`postcards/${world}`) },
      }),
      label('World', [200, 470, 360, 60], world, {
        ...centered,
        font: fonts.display,
        fontSize: 48,
        fontColor: colors.panel,
      }),
      label('Greeting', [200, 518, 360, 40], greeting, {
        ...centered,
        fontSize: 28,
        fontColor: colors.line,
      }),
    ].map(scaled),
    // The copy that is pulled out can be moved, resized and closed.
    { ...cardSize, container: 'Default', box: closeButton },
  );

const unframed = { showControls: false, backgroundColor: '#00000000', borderThickness: 0 };
/**
 * Shared by the swap control and the cards in it, so that a card fills the control exactly.
 */
const factFrame: Frame = [1560, 890, 520, 240];

/**
 * The contents are centred on 260, 120, half of factFrame's 520 by 240. The index counts from 0,
 * so the second fact is named 'Fact 2' and reads "2 of 4. Tap for more".
 */
const fact = (text: string, index: number) =>
  group(`Fact ${index + 1}`, factFrame, [
    panel('Card', [260, 120, 520, 240]),
    label('Fact', [260, 98, 440, 130], text, { ...centered, font: fonts.display, fontSize: 38 }),
    label('Count', [260, 196, 440, 40], `${index + 1} of ${facts.length}. Tap for more`, {
      ...centered,
      fontSize: 26,
      fontColor: colors.lavender,
    }),
  ]);

/**
 * The eyepiece comes after the slideshow so that it lies over its edges. The tap action names the
 * facts by their full path, which must follow any renaming of the scene or the control. A
 * selectedIndex of 3 opens the flow at Mars, the fourth greeting, with cards on both sides.
 */
export const postcards = scene('Postcards', [
  ...heading('Space postcards', 'Flick through them, and pull your favourite up and out.'),
  decor('Ken Burns Effect', 'Telescope', [1560, 480, 350, 350], {
    properties: { totalDuration: '00:00:05', fadeDuration: '00:00:01' },
    itemList: sights.map((name) => picture(name, [0, 0, 440, 440], `telescope/${name}`)),
  }),
  picture('Eyepiece', [1560, 510, 520, 460], 'telescope/eyepiece'),
  label('Tonight', [1560, 696, 480, 50], 'Tonight in the telescope', { ...centered, fontSize: 30 }),
  control('Swap', 'Facts', factFrame, {
    // Its own taps count only near its ends.
    properties: { ...unframed, isTapToFlipEnabled: false },
    attachments: [on('Tapped', action('Next', 'Postcards/Layer/Facts'))],
    itemList: facts.map(fact),
  }),
  control('AssetFlow', 'Postcards', [690, 645, 1180, 730], {
    properties: {
      ...unframed,
      itemWidth: cardSize.width,
      itemHeight: cardSize.height,
      selectedIndex: 3,
      curtainAperture: 270,
      wingSpan: 0.74,
      expansionFactor: 0.3,
      swipeSensitivity: 290,
      showScrollIndicator: false,
      initialScrollEffect: false,
      recenterTime: 0.4,
      isDragDropEnabled: true,
    },
    itemList: Object.entries(greetings).map(postcard),
  }),
]);
