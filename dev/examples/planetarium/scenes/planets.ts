/*
 * Builds a drag puzzle from one table: a row of numbered places, and a tray of pictures to be
 * dropped on them. The score lives in the gauge alone; the count, the praise and the next addition
 * read it from there. A halo over each place is both a sign to the player and the state that
 * decides whether a released planet goes back to the tray. The scene is built as the module loads,
 * so the constants it uses must stand above it, while the two hoisted functions may follow.
 */
import { action, converted, reference } from '../../../stored';
import {
  centered,
  control,
  decor,
  drawing,
  fonts,
  lasting,
  onlyIf,
  picture,
  scene,
} from '../../blocks';
import { colors, heading, label, panel } from '../kit';

/** From the Sun outwards. Each waits at its `seat` in the tray. */
const facts = [
  { name: 'Mercury', seat: 4, fact: 'A year on Mercury is over in 88 days.' },
  { name: 'Venus', seat: 7, fact: 'Venus is hot enough to melt lead.' },
  { name: 'Earth', seat: 0, fact: 'Earth is home to everyone you have ever met.' },
  { name: 'Mars', seat: 5, fact: 'Mars is red because it is covered in rust.' },
  { name: 'Jupiter', seat: 2, fact: 'Jupiter has a storm that is wider than the Earth.' },
  { name: 'Saturn', seat: 1, fact: 'The rings of Saturn are made of ice.' },
  { name: 'Uranus', seat: 3, fact: 'Uranus rolls round the Sun on its side.' },
  { name: 'Neptune', seat: 6, fact: 'The winds of Neptune are faster than sound.' },
];

const path = (name: string) => `Planets/Layer/${name}`;
/**
 * The index in the table picks the place: 0 gives 406 and 7 gives 1736. The step of 190 equals the
 * width of a place, so neighbours touch. The keys are named for AnimatedMoveTo, which gets this
 * object spread into its arguments.
 */
const placeOf = (index: number) => ({ dX: 406 + index * 190, dY: 450 });
/**
 * A stored reference, not a number: it is read while the scene runs, so whatever is built on it
 * follows the gauge.
 */
const score = reference(path('Score'), 'View/RatioValue');

/**
 * The praise lies in the middle of the tray and shows when the score reaches facts.length, 8, by
 * which time the planets have left it.
 */
export const planets = scene('Planets', [
  picture('Orbits', [960, 450, 1920, 400], 'planets/orbits'),
  ...heading('Planet puzzle', 'Drag each planet to its orbit. The right one lights up.'),
  panel('Tray', [960, 880, 1720, 260]),
  decor('Linear Gauge', 'Score', [1620, 705, 400, 50], {
    properties: {
      ratioValue: 0,
      fullValue: facts.length,
      sourceEmptyGauge: drawing('planets/score-empty'),
      sourceFullGauge: drawing('planets/score-full'),
    },
  }),
  label(
    'Count',
    [1250, 705, 300, 50],
    converted('Concatenate', { input: score, text: ` of ${facts.length} in orbit` }),
    { horizontalAlignment: 'Right', fontColor: colors.lavender },
  ),
  label(
    'Praise',
    [960, 880, 1600, 120],
    'Well done! The solar system is whole again.',
    { ...centered, font: fonts.display, fontSize: 60, fontColor: colors.gold },
    { isVisible: converted('IsEqualTo', { input: score, valueToTest: facts.length }) },
  ),
  ...facts.flatMap(orbit),
  ...facts.flatMap(planet),
]);

/**
 * The names ending in 'place' and 'halo' are looked up again by planet(), so both functions must
 * spell them alike. The halo starts hidden, which means "not over its own place".
 */
function orbit({ name }: (typeof facts)[number], index: number) {
  const { dX, dY } = placeOf(index);
  return [
    control('Image', `${name} place`, [dX, dY, 190, 190], {
      properties: { source: drawing('planets/place') },
    }),
    label(`${name} number`, [dX, dY, 100, 80], String(index + 1), {
      ...centered,
      font: fonts.display,
      fontSize: 48,
      fontColor: colors.lavender,
    }),
    picture(`${name} halo`, [dX, dY, 190, 190], 'planets/halo', { isVisible: false }),
  ];
}

function planet({ name, seat, fact }: (typeof facts)[number], index: number) {
  const self = path(name);
  const halo = path(`${name} halo`);
  // The seat, not the index, sets the starting point, so the tray doesn't give the order away.
  // Mercury with seat 4 waits at 232 + 4 * 208 = 1064. Seats must differ, or two planets would lie
  // on each other.
  const inTray = { dX: 232 + seat * 208, dY: 855 };
  // Compares the target of the drag with this planet's own place, so other places cause no
  // reaction. Taking the type from onlyIf keeps the pair from being inferred as a loose array.
  const isOwnPlace: Parameters<typeof onlyIf>[1] = [
    { argumentName: 'DropTarget' },
    reference(path(`${name} place`)),
  ];
  // The name is tied to the planet's live position and follows it through drags and animations
  // without actions of its own. In the tray its centre is at 855 + 112 = 967.
  const below = converted('Add', { input: reference(self, 'Container/Y'), param: 112 });
  // A right drop first switches off hit testing, so that a planet can't be picked up again and
  // counted twice. It then keeps the halo lit, which stops the 'Manipulated' rule from sending the
  // planet back. Released elsewhere, the planet finds its halo hidden and returns to its seat.
  return [
    label(`${name} name`, [reference(self, 'Container/X'), below, 190, 44], name, {
      ...centered,
      fontSize: 30,
    }),
    control('Image', name, [inTray.dX, inTray.dY, 190, 190], {
      container: 'Default',
      box: { allowResize: false, allowRotate: false },
      properties: { source: drawing(`planets/${name}`) },
      attachments: [
        onlyIf('DragEnter', isOwnPlace, action('Show', halo)),
        onlyIf('DragLeave', isOwnPlace, action('Hide', halo)),
        onlyIf(
          'DroppedOver',
          isOwnPlace,
          action('DisableHitTestVisible', self),
          action('Show', halo),
          action('AnimatedMoveTo', self, { ...placeOf(index), ...lasting(0.25) }),
          action('SetText', path('Hint'), { value: fact }),
          action('SetRatioValue', path('Score'), {
            dRatioValue: converted('Add', { input: score, param: 1 }),
          }),
        ),
        onlyIf(
          'Manipulated',
          [reference(halo, 'Container/IsVisible'), false],
          action('AnimatedMoveTo', self, { ...inTray, ...lasting(0.5) }),
        ),
      ],
    }),
  ];
}
