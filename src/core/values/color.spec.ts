/*
 * Checks how colours and gradients are read from texts and records, written as text and as CSS,
 * and compared. Most values go through the conversion service, which picks the kind of colour from
 * the value when asked for the general type. The last tests call the service's own helpers for
 * hexadecimal text.
 */
import {
  Color,
  ColorTextFormat,
  GradientPoint,
  LinearGradient,
  RadialGradient,
  SolidColor,
} from './color';
import { TypeConversionService } from './type-conversion-service';

describe('a solid colour', () => {
  it.each([
    ['#80ff0000', '#80FF0000', 'rgba(255, 0, 0, 0.5)'],
    ['#ff0000', '#FF0000', 'rgba(255, 0, 0, 1)'],
    ['#f00', '#FF0000', 'rgba(255, 0, 0, 1)'],
    ['80FF0000', '#0080FF00', 'rgba(128, 255, 0, 0)'],
    ['rgba(255, 0, 0, 0.5)', '#7FFF0000', 'rgba(255, 0, 0, 0.5)'],
    ['rgb(1, 2, 3)', '#FFFFFFFF', 'rgba(255, 255, 255, 1)'],
    ['#12345', '#FFFFFFFF', 'rgba(255, 255, 255, 1)'],
    ['red', '#FFFFFFFF', 'rgba(255, 255, 255, 1)'],
    ['yellow', '#FFFFFFFF', 'rgba(255, 255, 255, 1)'],
    ['darkblue', '#FFFFFFFF', 'rgba(255, 255, 255, 1)'],
    ['bad', '#BBAADD', 'rgba(187, 170, 221, 1)'],
    [{ alpha: '20', red: 'ff', green: '00', blue: '0a' }, '#20FF000A', 'rgba(255, 0, 10, 0.13)'],
  ])('reads %j', (value, text, css) => {
    // Eight digits behind a "#" begin with the alpha, but without the "#" they end with it:
    // `80FF0000` is red 128, green 255, blue 0 and alpha 0. Texts that can't be read give white.
    const color = TypeConversionService.convert(value, Color) as SolidColor;
    expect(color.convertTo(String)).toBe(text);
    expect(color.toString()).toBe(css);
  });

  it('reads a given form, and takes no owner for one', () => {
    const alphaLast = SolidColor.convertFrom('#01020304', ColorTextFormat.HexRGBA);
    // The third argument is an owner here, and must not be taken for a text format.
    const alphaFirst = TypeConversionService.convert('#04010203', SolidColor, { name: 'owner' });
    expect(alphaLast.equals(alphaFirst)).toBe(true);
  });
});

describe('a gradient', () => {
  // Builds a new list for each call, so that gradients don't share their points.
  const points = () => [
    { color: '#00f', offset: 1 },
    { color: '#80ff0000', offset: 0.25 },
  ];
  const linear = (angle: unknown) =>
    LinearGradient.convertFrom({ angle, startPoint: 'a', endPoint: 'b', gradientPoints: points() });
  const radial = {
    originPoint: 'a',
    centerPoint: 'b',
    radiusX: '0.5',
    radiusY: 1,
    gradientPoints: points(),
  };
  // The points above stand in the opposite order, so this text also shows that they are sorted by
  // offset.
  const stops = 'rgba(255, 0, 0, 0.5) 25%, rgba(0, 0, 255, 1) 100%';

  it.each([
    [45, 135],
    ['300', 30],
    [-190.4, -100],
    [0, 90],
  ])('turns the angle %s into CSS terms', (angle, expected) => {
    // CSS counts from another direction, 90 degrees on. Full turns are dropped and the rest is
    // rounded: 300 gives 390 and so 30, -190.4 gives -100.4 and so -100.
    expect(String(linear(angle))).toBe(`linear-gradient(${expected}deg, ${stops})`);
  });

  it('spans its radii', () => {
    expect(String(TypeConversionService.convert(radial, Color))).toBe(
      `radial-gradient(ellipse 50% 100%, ${stops})`,
    );
  });

  it.each([linear(270), linear(-90), RadialGradient.convertFrom(radial)])(
    'stays itself when it is stored again',
    (gradient) => {
      // The very same object has to come back, not just an equal one.
      expect(TypeConversionService.convert(gradient, Color)).toBe(gradient);
      // This holds for the radial gradient too, although the linear type is asked for.
      expect(TypeConversionService.convert(gradient, LinearGradient)).toBe(gradient);
    },
  );

  it('equals another one of the same look', () => {
    const built = new LinearGradient(45, 'a', 'b', [
      new GradientPoint(1, SolidColor.convertFrom('#00f')),
      new GradientPoint(0.25, SolidColor.convertFrom('#80ff0000')),
    ]);
    expect(built.equals(linear(45))).toBe(true);
    expect(built.equals(linear(46))).toBe(false);
    // Equality follows the present colours of the points, so a later change ends it.
    built.gradientPoints[1].color = SolidColor.Black;
    expect(built.equals(linear(45))).toBe(false);
    expect(RadialGradient.convertFrom(radial)?.equals(RadialGradient.convertFrom(radial))).toBe(
      true,
    );
  });

  it.each([
    { angle: '', startPoint: 'a', endPoint: 'b', gradientPoints: points() },
    { angle: 45, startPoint: 'a', endPoint: 'b', gradientPoints: [] },
    { ...radial, radiusX: 0 },
  ])('is not made of an incomplete record', (record) => {
    // Each record fails in one respect: an empty angle, no points, or a radius of zero.
    expect(TypeConversionService.canConvertColorFrom(record)).toBe(false);
    expect(TypeConversionService.convertToColor(record)).toBeUndefined();
  });
});

it.each([
  ['rgba(255, 0, 0, 0.5)', '#ff00007f'],
  ['RGB(1,2,3)', '#010203ff'],
  ['rgba(1,2,3,50%)', '#01020300'],
  ['red', '#redff'],
])('rewrites %s in hexadecimal form', (text, expected) => {
  // The alpha comes last here, unlike in the text of a solid colour: 0.5 of 255 is 127.5, cut to
  // 7f.
  expect(TypeConversionService.rgba2hex(text)).toBe(expected);
});

it.each([
  ['#01abEF', true],
  ['#01abEF99', true],
  ['01abEF', false],
  ['#01abE', false],
])('knows whether %s is a hexadecimal colour', (text, expected) => {
  // The "#" is required, and five digits are refused.
  expect(TypeConversionService.isValidColorHexaCode(text)).toBe(expected);
});
