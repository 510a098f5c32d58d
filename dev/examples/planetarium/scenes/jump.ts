/*
 * Builds the scene that compares one jump on four worlds. Each world is a toggle button; checking
 * it recolours the ground, sets the ruler and the remark, and starts a new bounce of the
 * astronaut. The height in figures is bound to the ruler and the shadow to the astronaut's place,
 * so neither needs an action of its own. The scene is built as the module loads, so the constants
 * must stay above it, while the functions below are hoisted.
 */
import { action, converted, on, reference } from '../../../stored';
import { control, decor, drawing, endlessly, fonts, lasting, picture, scene } from '../../blocks';
import { card, colors, heading, label } from '../kit';

/** A jump that lifts you half a metre on Earth: how high it goes, and in how many seconds. */
const worlds = [
  { name: 'Earth', metres: 0.5, seconds: 0.4, soil: '#4fb286', remark: 'Just like at home.' },
  { name: 'Moon', metres: 3, seconds: 1.9, soil: '#b9b5cd', remark: 'Right over a bus!' },
  { name: 'Mars', metres: 1.3, seconds: 0.85, soil: '#e8684a', remark: 'Over a garden gate.' },
  { name: 'Jupiter', metres: 0.2, seconds: 0.25, soil: '#d9a06c', remark: 'Barely one stair.' },
];

const path = (name: string) => `Jump/Layer/${name}`;
const groundY = 900;
/**
 * Three metres make 480 pixels, the height of the ruler, so a change here must also reach the
 * ruler's frame.
 */
const pixelsPerMetre = 160;
/**
 * The middle of the astronaut, who is 240 high, so the feet are on the ground at 900.
 */
const standing = { dX: 1400, dY: groundY - 120 };
/**
 * Must be the first world: the ground, the ruler, the remark, the checked button and the first
 * bounce start out from it.
 */
const [earth] = worlds;

/**
 * The ruler stands on the ground and ends at 420, where the label "3 m" is; the others are at 740
 * and 580.
 */
export const jump = scene(
  'Jump',
  [
    decor('Ellipse', 'Ground', [1400, 1290, 1500, 860], {
      properties: { backgroundColor: earth.soil, borderThickness: 0 },
    }),
    picture('Craters', [1400, 980, 1000, 200], 'jump/craters'),
    ...heading('Space jump', 'The same legs, another gravity. Pick a world and see.'),
    decor('Ellipse', 'Shadow', [standing.dX, groundY, 150, 26], {
      box: { opacity: withAltitude(0.4, 0.08) },
      properties: { backgroundColor: colors.night, borderThickness: 0 },
    }),
    decor('Linear Gauge', 'Ruler', [1620, groundY - 240, 60, 480], {
      properties: {
        ratioValue: earth.metres,
        fullValue: 3,
        gaugeDirectionMode: 'BottomToTop',
        sourceEmptyGauge: drawing('jump/ruler-empty'),
        sourceFullGauge: drawing('jump/ruler-full'),
      },
    }),
    ...[1, 2, 3].map((metres) =>
      label(`${metres} m`, [1720, groundY - metres * pixelsPerMetre, 100, 44], `${metres} m`, {
        fontColor: colors.lavender,
      }),
    ),
    picture('Astronaut', [standing.dX, standing.dY, 180, 240], 'jump/astronaut'),
    label(
      'Height',
      [250, 850, 300, 200],
      converted('ComputeOutput', {
        input: reference(path('Ruler'), 'View/RatioValue'),
        format: '0.0',
      }),
      { font: fonts.display, fontSize: 160, fontColor: colors.gold },
    ),
    label('Unit', [560, 825, 340, 60], 'metres high', { font: fonts.display, fontSize: 44 }),
    label('Remark', [560, 880, 340, 50], earth.remark, { fontColor: colors.lavender }),
    ...worlds.flatMap(choice),
  ],
  { attachments: [on('Entered', ...bounce(earth))] },
);

/** A value that follows the astronaut from the ground to the top of the ruler. */
function withAltitude(outputMin: number, outputMax: number) {
  // As y grows downwards, the input runs from 780 on the ground to 300 at three metres. The
  // shadow's opacity falls from 0.4 to 0.08 on the way; at the top of a jump on Earth, y 700, it
  // is about 0.35.
  return converted('linearConverter', {
    input: reference(path('Astronaut'), 'Container/Y'),
    inputMin: standing.dY,
    inputMax: standing.dY - 3 * pixelsPerMetre,
    outputMin,
    outputMax,
  });
}

/**
 * The first move takes no time and puts the astronaut back on the ground, so that a new world
 * doesn't start from the middle of the last jump. The second goes up and back for ever: to 700 on
 * Earth, to 300 on the Moon. In it, dY must follow standing and the endless count must follow
 * lasting, as later spreads win.
 */
function bounce({ metres, seconds }: (typeof worlds)[number]) {
  return [
    action('AnimatedMoveTo', path('Astronaut'), { ...standing, ...lasting(0) }),
    action('AnimatedMoveTo', path('Astronaut'), {
      ...standing,
      dY: standing.dY - metres * pixelsPerMetre,
      ...lasting(seconds),
      ...endlessly,
      eRepeatBehavior: 'eAutoReverse',
    }),
  ];
}

function choice(world: (typeof worlds)[number], index: number) {
  const { name, metres, soil, remark } = world;
  // Two columns and two rows with gaps of 24: Jupiter, index 3, lies at 724 and 594.
  const x = 300 + (index % 2) * 424;
  const y = 380 + Math.floor(index / 2) * 214;
  // The worlds share one exclusive group and can't be unchecked by touch, so one stays chosen. The
  // gold border is not part of the checked look: it is set here for Earth and afterwards moved by
  // the two triggers. The border colour must come after the spread of card, which has its own.
  return [
    control('ToggleButton', name, [x, y, 400, 190], {
      properties: {
        ...card,
        checkedVeilColor: '#2f3884',
        borderColor: world === earth ? colors.gold : colors.line,
        isChecked: world === earth,
        isExclusive: true,
        logicGroupName: 'Worlds',
        allowToUncheck: false,
      },
      attachments: [
        on(
          'Checked',
          action('SetBorderColor', path(name), { color: colors.gold }),
          action('SetRatioValue', path('Ruler'), { dRatioValue: metres }),
          action('SetText', path('Remark'), { value: remark }),
          action('SetBackgroundColor', path('Ground'), { color: soil, ...lasting(0.5) }),
          ...bounce(world),
        ),
        on('Unchecked', action('SetBorderColor', path(name), { color: colors.line })),
      ],
    }),
    picture(`${name} globe`, [x - 100, y, 160, 160], `planets/${name}`),
    label(`${name} name`, [x + 95, y, 190, 60], name, { font: fonts.display, fontSize: 42 }),
  ];
}
