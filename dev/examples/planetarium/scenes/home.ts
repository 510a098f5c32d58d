import { action, goTo, on } from '../../../stored';
import { control, endlessly, fonts, lasting, picture, scene } from '../../blocks';
import { card, colors, label } from '../kit';

/** The seconds in which each planet goes round the Sun. */
const years = { earth: 18, mars: 30, jupiter: 60, saturn: 100 };

const doors = [
  {
    to: 'Planets',
    icon: 'home/puzzle',
    title: 'Planet puzzle',
    text: 'Put all eight back in their orbits',
  },
  {
    to: 'Jump',
    icon: 'jump/astronaut',
    title: 'Space jump',
    text: 'How high would you get on the Moon?',
  },
  {
    to: 'Stars',
    icon: 'stars/dipper',
    title: 'Star pictures',
    text: 'Find the figures hidden in the sky',
  },
];

export const home = scene(
  'Home',
  [
    ...['sun', ...Object.keys(years)].map((name) =>
      picture(name, [1420, 385, 700, 700], `home/${name}`),
    ),
    label('Name', [550, 170, 900, 60], 'The Little Planetarium', {
      fontSize: 40,
      fontColor: colors.gold,
    }),
    label('Title', [550, 290, 900, 180], 'Touch the', { font: fonts.display, fontSize: 144 }),
    label('Title end', [550, 435, 900, 200], 'night sky', { font: fonts.display, fontSize: 144 }),
    label('Invitation', [550, 590, 900, 60], 'Three small journeys. Pick one below to lift off.', {
      fontSize: 38,
      fontColor: colors.lavender,
    }),
    ...doors.flatMap(({ to, icon, title, text }, index) => {
      const x = 376 + index * 584;
      return [
        control('Button', to, [x, 880, 552, 240], {
          properties: card,
          attachments: [on('Released', goTo(to, { zoomInTransition: { duration: 0.7 } }))],
        }),
        picture(`${to} icon`, [x - 165, 880, 170, 170], icon),
        label(`${to} title`, [x + 100, 835, 320, 60], title, { font: fonts.display, fontSize: 42 }),
        label(`${to} text`, [x + 85, 912, 290, 90], text, {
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
