/*
 * Builds a night sky from pictures of the same size laid over one another, with three switches
 * below. Two switches fade layers in and out by actions; the third needs none, since the labels'
 * visibility refers straight to its checked state. The layers' starting opacities must match the
 * unchecked switches, or the first flip would show no change.
 */
import type { StoredAttachment } from '../../../../src/loading/conversion/stored-experience';
import { action, on, reference } from '../../../stored';
import {
  centered,
  control,
  drawing,
  fonts,
  lasting,
  picture,
  scene,
  wholeScreen,
} from '../../blocks';
import { colors, heading, label } from '../kit';

const figures = [
  { name: 'Orion', story: 'the hunter', x: 230, y: 520 },
  { name: 'The Big Dipper', story: 'a ladle for soup', x: 1110, y: 266 },
  { name: 'Cassiopeia', story: 'the queen', x: 1560, y: 690 },
];

const path = (name: string) => `Stars/Layer/${name}`;
/**
 * Shared by the names and the stories, so they come and go together. It depends on a switch called
 * exactly 'Names'.
 */
const whileNamed = { isVisible: reference(path('Names'), 'View/IsChecked') };
const unlit = { opacity: 0 };

/**
 * The order of the pictures is the order of the layers, from the sky to the windows on the land.
 * City lights work both ways: they bring up the glare and the windows while the Milky Way fades
 * out, and 'Unchecked' undoes all three.
 */
export const stars = scene('Stars', [
  picture('Milky Way', wholeScreen, 'stars/milky-way'),
  picture('Glare', wholeScreen, 'stars/city-lights', unlit),
  picture('Figures', wholeScreen, 'stars/lines', unlit),
  picture('Bright stars', wholeScreen, 'stars/bright'),
  picture('Land', wholeScreen, 'stars/land'),
  picture('Windows', wholeScreen, 'stars/windows', unlit),
  ...heading('Star pictures', 'Three figures hide up there. Flip the switches to find them.'),
  ...figures.flatMap(({ name, story, x, y }) => [
    label(
      name,
      [x, y, 400, 56],
      name,
      { ...centered, font: fonts.display, fontSize: 40 },
      whileNamed,
    ),
    label(story, [x, y + 46, 400, 44], story, { ...centered, fontColor: colors.teal }, whileNamed),
  ]),
  ...lightSwitch('Lines', 548, [
    on('Checked', fade('Figures', 1)),
    on('Unchecked', fade('Figures', 0)),
  ]),
  ...lightSwitch('Names', 960),
  ...lightSwitch('City lights', 1372, [
    on('Checked', fade('Glare', 1), fade('Windows', 1), fade('Milky Way', 0)),
    on('Unchecked', fade('Glare', 0), fade('Windows', 0), fade('Milky Way', 1)),
  ]),
]);

function fade(name: string, dOpacity: number) {
  return action('SetOpacity', path(name), { dOpacity, ...lasting(0.8) });
}

/**
 * The label sits right of the centre to leave the switch's drawing free: for x = 548 it spans 498
 * to 718 within a button from 358 to 738.
 */
function lightSwitch(name: string, x: number, triggers?: StoredAttachment[]) {
  return [
    control('ImageToggleButton', name, [x, 996, 380, 96], {
      properties: {
        text: '',
        releasedUncheckedImage: drawing('controls/switch-off'),
        pressedUncheckedImage: drawing('controls/switch-off'),
        releasedCheckedImage: drawing('controls/switch-on'),
        pressedCheckedImage: drawing('controls/switch-on'),
      },
      attachments: triggers,
    }),
    label(`${name} label`, [x + 60, 996, 220, 50], name, { fontSize: 36 }),
  ];
}
