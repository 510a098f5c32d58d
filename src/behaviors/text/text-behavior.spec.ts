/*
 * Puts a minimal element with the text behaviour on a test stage and checks its defaults, its
 * animated changes and the merging of fonts. Each test starts with a newly opened stage, and
 * `write` adds one label to it from a record. Time passes only as the stage's clock is advanced,
 * so a change can be inspected halfway and then completed.
 */
import { Asset } from '../../core/declaration/asset';
import type { ConfigurationValues } from '../../core/element-json/records';
import { SolidColor } from '../../core/values/color';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { linearAnimation } from '../../testing/linear-animation';
import { TestStage } from '../../testing/test-stage';
import { TextBehavior } from './text-behavior';

/**
 * Merges with the class below, so that TypeScript knows the members which the behaviour brings at
 * run time.
 */
interface Label extends TextBehavior {}
@Asset({ name: 'TestLabel', behaviors: [TextBehavior] })
class Label extends KorvelElement {
  static override readonly className: string = 'Label';
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

function write(properties?: ConfigurationValues): Promise<Label> {
  return stage.add<Label>({ type: 'TestLabel', name: 'label', properties });
}

it('shows dark text of 25 pixels until it is told otherwise', async () => {
  expect(await write({ text: 2026 })).toMatchObject({
    text: '2026',
    fontColor: SolidColor.DefaultBlackFont,
    fontSize: 25,
    font: undefined,
    horizontalAlignment: 'Left',
    verticalAlignment: 'Center',
    isLineWrap: true,
    overflow: 'Clip',
  });
});

it('blends from a gradient to a colour, starting with the first colour of the gradient', async () => {
  const label = await write({
    fontColor: {
      angle: 0,
      startPoint: {},
      endPoint: {},
      gradientPoints: [
        { offset: 0, color: '#ff000000' },
        { offset: 1, color: '#ffffffff' },
      ],
    },
  });
  const change = label.changeFontColor(SolidColor.convertFrom('#ffff0000'), linearAnimation);
  await stage.clock.advance(500);
  // Half of the way from black to red is a red channel of about 127, and the pattern admits 120 to
  // 139. Green and blue stay 0 because the blend starts at the black end of the gradient.
  expect(label.fontColor.toString()).toMatch(/^rgba\(1[23]\d, 0, 0, 1\)$/);
  await stage.clock.complete(change);
  expect(label.fontColor.toString()).toBe('rgba(255, 0, 0, 1)');
});

it('grows over time, or at once', async () => {
  const label = await write();
  const change = label.changeFontSize(45, linearAnimation);
  await stage.clock.advance(500);
  // 25 + (45 - 25) / 2 = 35.
  expect(label.fontSize).toBeCloseTo(35, 0);
  await stage.clock.complete(change);
  expect(label.fontSize).toBe(45);
  // A direct call is not held to the `minValue` of 0 that the parameter declares.
  await label.changeFontSize(-3);
  expect(label.fontSize).toBe(-3);
});

it('keeps the parts of its font that a new one leaves open', async () => {
  const label = await write();
  label.changeFont({ family: 'Arial' });
  expect(label.font?.toString()).toBe('Arial');
  label.changeFont({ style: 'italic', weight: '300' });
  label.changeFont({ family: 'Open Sans' });
  expect(label.font?.toString()).toBe('Open Sans italic 300');
});
