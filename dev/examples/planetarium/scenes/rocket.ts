/*
 * Builds a form whose answers appear on a boarding pass beside it. The typed name reaches the pass
 * through a live reference, without any action. The destination takes another way: a small HTML
 * page of links reports which one was clicked, and the matching attachment rewrites the pass's
 * text and picture. One table of trips feeds the links, the conditions and the wording.
 */
import { action, converted, on, reference } from '../../../stored';
import { centered, control, drawing, field, fonts, onlyIf, picture, scene } from '../../blocks';
import { colors, heading, label } from '../kit';
import { fontFace, inline } from '../making/studio';

/** How long a space probe is on its way. */
const trips = { Moon: '3 days', Mars: '7 months', Jupiter: '5 years', Saturn: '7 years' };

const path = (name: string) => `Rocket/Layer/${name}`;
/**
 * A token rather than a page to open. The href and the condition on 'Url' both come from here,
 * because they must be the same string for a click to be recognised.
 */
const linkTo = (world: string) => `trip:${world}`;
/**
 * The Moon alone takes an article: "Earth to the Moon, in 3 days", but "Earth to Mars, in 7
 * months".
 */
const describe = (world: string, time: string) =>
  `Earth to ${world === 'Moon' ? 'the ' : ''}${world}, in ${time}`;
const step = { fontSize: 30, fontColor: colors.lavender };

/**
 * The pass reads this control's text through path('Name'), so the name is part of that link.
 */
const nameField = control('TextInput', 'Name', [1310, 376, 1020, 92], {
  properties: field('Type your name', {
    fontSize: 40,
    radius: 32,
    colors: {
      text: colors.cream,
      instruction: colors.lavender,
      fill: colors.panel,
      outline: colors.line,
      editedOutline: colors.gold,
    },
  }),
});

/**
 * The page gets its font rule and pictures written into it by fontFace and inline. What inline
 * returns stands unquoted in url() within a double-quoted attribute, so it must hold no quotes.
 * The left padding of 108 leaves room for the picture: 8 of offset, 96 of width and 4 of gap. A
 * line height of 126 plus two borders of 2 makes the frame's 130. One condition is attached for
 * each trip, and as the worlds differ, a click fulfils at most one.
 */
const destinations = control('HTML5Greybox', 'Destinations', [1310, 570, 1020, 130], {
  properties: {
    content: Object.keys(trips)
      .map(
        (world) =>
          `<a href="${linkTo(world)}" style="background-image: url(${inline(`planets/${world}.svg`)})">${world}</a>`,
      )
      .join(''),
    cSS: `${fontFace(fonts.display.family)}
      body { display: flex; gap: 20px; overflow: hidden; user-select: none }
      a {
        flex: 1; padding-left: 108px; font: 32px/126px ${fonts.display.family}; text-decoration: none;
        color: ${colors.cream}; background: ${colors.panel} 8px center / 96px no-repeat;
        border: 2px solid ${colors.line}; border-radius: 32px; -webkit-tap-highlight-color: transparent;
      }
      a:active { border-color: ${colors.gold} }`,
  },
  attachments: Object.entries(trips).map(([world, time]) =>
    onlyIf(
      'LinkClicked',
      [{ argumentName: 'Url' }, linkTo(world)],
      action('SetText', path('Trip'), { value: describe(world, time) }),
      action('ChangeContent', path('World'), { refContent: drawing(`planets/${world}`) }),
    ),
  ),
});

// No scene follows this one.
const attachments = [
  on('Entering', action('Disable', 'Menu/next')),
  on('Leaving', action('Enable', 'Menu/next')),
];

/**
 * The pass starts out with the Moon in both 'Trip' and 'World', so that text and picture agree
 * before anything is clicked; change them together. The captain's line doesn't wrap but adapts its
 * font size, as a name can be long. The attachments belong in pairs: without the one on 'Leaving',
 * the menu's button would stay disabled in the other scenes.
 */
export const rocket = scene(
  'Rocket',
  [
    ...heading('Your rocket', 'Look it over, give your name and choose where to go.'),
    picture('Pad', [420, 630, 640, 760], 'rocket/pad'),
    control('Html3DModel', 'Model', [420, 630, 640, 720], {
      visual: 'Html3DModel',
      properties: {
        source: 'player://data/rocket/rocket.glb',
        showControls: false,
        allowZoom: false,
      },
    }),
    label('Turn', [420, 990, 600, 44], 'Drag to turn it', { ...step, ...centered }),
    label('Who', [1310, 298, 1020, 44], 'Who is flying?', step),
    nameField,
    label('Where', [1310, 473, 1020, 44], 'Where to?', step),
    destinations,
    picture('Ticket', [1310, 845, 1020, 330], 'rocket/ticket'),
    label('Kind', [1190, 745, 680, 44], 'Boarding pass', { fontSize: 30, fontColor: colors.line }),
    label(
      'Captain',
      [1190, 840, 680, 100],
      converted('Concatenate', {
        input: reference(path('Name'), 'View/Text'),
        text: 'Captain ',
        position: 'before',
      }),
      {
        font: fonts.display,
        fontSize: 72,
        fontColor: colors.panel,
        lineWrap: false,
        adaptFontSize: true,
      },
    ),
    label('Trip', [1190, 935, 680, 50], describe('Moon', trips.Moon), {
      fontSize: 36,
      fontColor: colors.panel,
    }),
    picture('World', [1690, 845, 190, 190], 'planets/Moon'),
  ],
  { attachments },
);
