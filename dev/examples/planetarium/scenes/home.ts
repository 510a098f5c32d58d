/*
 * Builds the start scene: a turning solar system, the title, and six large buttons that lead to
 * the exhibits. Items are stacked in list order, so the pictures and texts of a button follow it
 * and lie on top, letting touches through. On entering, each planet picture starts an endless
 * turn, addressed by the path of scene, layer and item name.
 */
import { action, goTo, on } from '../../../stored';
import { control, endlessly, fonts, lasting, picture, scene } from '../../blocks';
import { card, colors, label } from '../kit';

/** The seconds in which each planet goes round the Sun. */
const years = { earth: 18, mars: 30, jupiter: 60, saturn: 100 };

/**
 * Each "to" is at once the name of the scene to open and of its button, and the start of the names
 * of its icon and labels, so it must match the scene's own name.
 */
const doors = [
  { to: 'Planets', icon: 'home/puzzle', title: 'Planet puzzle', text: 'Put all eight in orbit' },
  { to: 'Jump', icon: 'jump/astronaut', title: 'Space jump', text: 'How high can you get?' },
  { to: 'Stars', icon: 'stars/dipper', title: 'Star pictures', text: 'Find the hidden figures' },
  {
    to: 'Postcards',
    icon: 'home/postcards',
    title: 'Space postcards',
    text: 'Pick your favourite',
  },
  { to: 'Moon', icon: 'home/moon', title: 'Moon room', text: 'A film, a tune, a story' },
  { to: 'Rocket', icon: 'home/rocket', title: 'Your rocket', text: 'Get a boarding pass' },
];

/**
 * The keys of years serve as item names, as file names and in the paths of the rotations, so
 * renaming one means renaming its drawing too. Sun and planets share one frame, and turning a
 * whole picture carries its planet around the common middle. The endless count must be spread
 * after lasting, which sets it to 1.
 */
export const home = scene(
  'Home',
  [
    ...['sun', ...Object.keys(years)].map((name) =>
      picture(name, [1460, 335, 620, 620], `home/${name}`),
    ),
    label('Name', [550, 130, 900, 60], 'The Little Planetarium', {
      fontSize: 40,
      fontColor: colors.gold,
    }),
    label('Title', [550, 250, 900, 180], 'Touch the', { font: fonts.display, fontSize: 144 }),
    label('Title end', [550, 395, 900, 200], 'night sky', { font: fonts.display, fontSize: 144 }),
    label('Invitation', [550, 550, 900, 60], 'Six small journeys. Pick one below to lift off.', {
      fontSize: 38,
      fontColor: colors.lavender,
    }),
    ...doors.flatMap(({ to, icon, title, text }, index) => {
      // Three columns with middles at 376, 960 and 1544; buttons 552 wide leave gaps of 32 and
      // margins of 100. Index 4 lands in the second row, at 960 and 934.
      const x = 376 + (index % 3) * 584;
      const y = 746 + Math.floor(index / 3) * 188;
      return [
        control('Button', to, [x, y, 552, 160], {
          properties: card,
          attachments: [on('Released', goTo(to, { zoomInTransition: { duration: 0.7 } }))],
        }),
        picture(`${to} icon`, [x - 186, y, 124, 124], icon),
        label(`${to} title`, [x + 82, y - 22, 370, 60], title, {
          font: fonts.display,
          fontSize: 42,
        }),
        label(`${to} text`, [x + 82, y + 28, 370, 44], text, {
          fontSize: 30,
          fontColor: colors.lavender,
        }),
      ];
    }),
  ],
  {
    attachments: [
      on(
        'Entered',
        ...Object.entries(years).map(([planet, seconds]) =>
          action('RotateBy', `Home/Layer/${planet}`, {
            dAngle: -360,
            ...lasting(seconds, 'eLinear'),
            ...endlessly,
            eRepeatBehavior: 'eSetStartValue',
          }),
        ),
      ),
    ],
  },
);
