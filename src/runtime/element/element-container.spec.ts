/*
 * Checks the box around an element on a test stage: its default state, size, rotation and
 * visibility, who takes touches and gestures, and its opacity. Each test hangs a new picture on a
 * fresh stage and works on its container. Inherited values are handed in through the container's
 * parent, which is the element in the box. Several tests let the clock settle before they read
 * derived values.
 */
import { Asset } from '../../core/declaration/asset';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { ContainerConfiguration } from '../../core/element-json/records';
import { linearAnimation } from '../../testing/linear-animation';
import { TestStage } from '../../testing/test-stage';
import type { ContainerWithBehaviors, ElementContainer } from './element-container';
import { KorvelElement } from './korvel-element';

/**
 * The name must match the type in the record that hang adds.
 */
@Asset({ name: 'TestPicture' })
class Picture extends KorvelElement {
  static override readonly className: string = 'Picture';
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

async function hang(container: ContainerConfiguration = {}): Promise<ElementContainer> {
  const picture = await stage.add<Picture>({ type: 'TestPicture', name: 'picture', container });
  return picture.container as ElementContainer;
}

it('is a visible box of 300 pixels that can be touched', async () => {
  const container = await hang();
  expect(container).toMatchObject({
    width: 300,
    height: 300,
    widthUnit: 'px',
    appliedWidth: 300,
    appliedHeight: 300,
    opacity: 1,
    scale: 1,
    orientation: { resultingValue: 0 },
    isShown: { resultingValue: true },
    isVisibleToInteractivity: { resultingValue: true },
    pointerEvents: 'auto',
    containerContentRelation: ContainerContentRelations.ContentFocused,
  });
  // Being visible from the start is no change, so it must not raise "Shown".
  expect(stage.triggers).toEqual([]);
});

// Numeric text is converted and 0 is a valid size; a negative, unreadable or null width leaves the
// default of 300.
it.each([
  [80, 80],
  ['80', 80],
  [0, 0],
  [-5, 300],
  ['wide', 300],
  [null, 300],
])('with the width %j is %i pixels wide', async (width, expected) => {
  const container = await hang({ width });
  expect([container.width, container.appliedWidth]).toEqual([expected, expected]);
});

// The resulting angle is (350 + 20) % 360 = 10, while the transform holds only the box's own 350.
it('turns by its own angle, and knows the one that the visitor sees', async () => {
  const container = await hang({ orientation: 350 });
  container.parent?.setInheritedProperty('orientation', 20);
  container.scale = 2;
  await stage.clock.settle();
  expect(container.transform).toBe('scale(2) rotate(350deg)');
  expect(container.orientation.resultingValue).toBe(10);
});

it('is shown and hidden with what is around it', async () => {
  const container = await hang();
  // This container's rule returns the inherited value alone, so a local false changes nothing and
  // raises no trigger.
  container.isShown.localValue = false;
  expect(container.isShown.resultingValue).toBe(true);
  container.parent?.setInheritedProperty('isShown', false);
  container.parent?.setInheritedProperty('isShown', true);
  container.ignoreVisibilityTriggers = true;
  container.parent?.setInheritedProperty('isShown', false);
  expect(stage.triggers).toEqual(['picture: Hidden', 'picture: Shown']);
});

it('lets touches through while it is not interactive or transparent to them', async () => {
  const container = await hang();
  const seen: string[] = [];
  const note = async () => {
    await stage.clock.settle();
    seen.push(container.pointerEvents);
  };
  container.toggleVisibleToInteractivity();
  await note();
  container.enableVisibleToInteractivity();
  await note();
  container.isTransparentToTouch = true;
  await note();
  expect(seen).toEqual(['none', 'auto', 'none']);
});

const { None, ContainerExclusive, ContainerFocused, Balanced, ContentFocused } =
  ContainerContentRelations;

// ContainerExclusive beats ContainerFocused, then come Balanced and ContentFocused. None is not in
// that ranking, so the last row finds no winner and the initial ContentFocused stays.
it.each([
  [ContentFocused, null, ContainerExclusive, ContainerExclusive],
  [Balanced, ContainerFocused, ContentFocused, ContainerFocused],
  [None, null, None, ContentFocused],
])(
  'leaves the gestures to the strongest wish: %s, %s, %s',
  async (above, override, own, winner) => {
    const container = await hang();
    container.parent?.setContainerContentRelation(above, override);
    container.localContainerContentRelation = own;
    await stage.clock.settle();
    expect(container.containerContentRelation).toBe(winner);
    expect(container.parent?.areControlsHidden()).toBe(winner !== ContentFocused);
  },
);

it('keeps the gestures from what it shows until it has the focus', async () => {
  const container: ContainerWithBehaviors = await hang();
  container.isFocusable = true;
  // Called by hand because isFocusable is not among the inputs that make it run.
  container.computeLocalContainerContentRelation();
  await stage.clock.settle();
  expect(container.containerContentRelation).toBe(ContainerExclusive);
});

it('fades to an opacity, or takes it at once', async () => {
  const container = await hang();
  const fading = container.setOpacity(0.5, linearAnimation);
  await stage.clock.advance(500);
  // Halfway from 1 to 0.5.
  expect(container.opacity).toBeCloseTo(0.75, 1);
  await stage.clock.complete(fading);
  expect(container.opacity).toBe(0.5);
  // Without a configuration the value is assigned as given, even a negative one.
  await container.setOpacity(-1);
  expect(container.opacity).toBe(-1);
});

it('has the opacity that was set last, whatever fades', async () => {
  const container = await hang();
  const fading = container.setOpacity(0, { ...linearAnimation, duration: 2 });
  await stage.clock.advance(500);
  await container.setOpacity(1);
  await stage.clock.complete(fading);
  // Time runs on past the fade's end to show that the replaced animation writes nothing
  // afterwards.
  await stage.clock.advance(2000);
  expect(container.opacity).toBe(1);
});
