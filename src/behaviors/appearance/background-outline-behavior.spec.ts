/*
 * Checks the defaults of the behavior and its animated changes on a panel and on a room, which
 * stands for a collection. The background and the outline go through the same colour tests, with
 * the names of the member and the action filled in.
 */
import { Asset } from '../../core/declaration/asset';
import { GradientPoint, LinearGradient, SolidColor } from '../../core/values/color';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { linearAnimation } from '../../testing/linear-animation';
import { TestStage } from '../../testing/test-stage';
import { BackgroundOutlineBehavior } from './background-outline-behavior';

/**
 * Gives the class the members of the behavior for the type checker, since it doesn't extend it.
 */
interface Panel extends BackgroundOutlineBehavior {}
@Asset({ name: 'TestPanel', behaviors: [BackgroundOutlineBehavior] })
class Panel extends KorvelElement {
  static override readonly className: string = 'Panel';
}

@Asset({ name: 'TestRoom' })
class Room extends Panel {
  static override readonly className = 'Room';
  sources = [];
  visibleItems = [];
}

/**
 * The first two digits are the opacity, so this is opaque red.
 */
const red = SolidColor.convertFrom('#ffff0000');
const blue = SolidColor.convertFrom('#ff0000ff');
const sunset = new LinearGradient(0, '0,0', '1,0', [
  new GradientPoint(0, blue),
  new GradientPoint(1, red),
]);

let stage: TestStage;
let panel: Panel;

beforeEach(async () => {
  stage = TestStage.open();
  panel = await stage.add<Panel>({ type: 'TestPanel' });
});

it('is black, but a collection shows what is below it', async () => {
  const room = await stage.add<Room>({ type: 'TestRoom' });
  expect([panel, room].map(({ backgroundColor }) => backgroundColor.toString())).toEqual([
    'rgba(0, 0, 0, 1)',
    'rgba(0, 0, 0, 0)',
  ]);
  expect(panel.backgroundImage.toString()).toBe('assets/defaultAssets/DefaultImage.png');
});

describe.each([
  ['background', 'backgroundColor', 'changeBackgroundColor'],
  ['outline', 'outlineColor', 'changeOutlineColor'],
] as const)('the %s', (_, member, change) => {
  it('fades from the first colour of a gradient', async () => {
    panel[member] = sunset;
    const fading = panel[change](red, linearAnimation);
    // The gradient gives way to its first colour at once, before the clock has moved.
    expect(panel[member]).toBe(blue);
    await stage.clock.advance(500);
    // Halfway between blue and red both channels are near 127. The pattern accepts 120 to 139, as
    // a step of the animation need not fall exactly on the half.
    expect(panel[member].toString()).toMatch(/^rgba\(1[23]\d, 0, 1[23]\d, 1\)$/);
    await stage.clock.complete(fading);
    expect(panel[member].toString()).toBe(red.toString());
  });

  it('shows a gradient at once', async () => {
    await panel[change](sunset, linearAnimation);
    expect(panel[member]).toBe(sunset);
  });

  it('has the colour that was set last, whatever fades', async () => {
    void panel[change](red, linearAnimation);
    await stage.clock.advance(500);
    await panel[change](blue);
    // Long enough for the first fade to have ended, so a step that it still made would show.
    await stage.clock.advance(1000);
    expect(panel[member]).toBe(blue);
  });
});

it('has no outline thinner than none', async () => {
  await panel.changeOutlineThickness(-3);
  expect(panel.outlineThickness).toBe(0);
  await stage.clock.complete(panel.changeOutlineThickness(4, linearAnimation));
  expect(panel.outlineThickness).toBe(4);
});
