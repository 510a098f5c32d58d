/*
 * Reads solid colours and gradients from texts or plain records and writes them as CSS or
 * hexadecimal text. convertToColor asks the kinds in colorKinds in turn whether they accept a
 * value, and the first that does converts it. A solid colour gets upper-case channels and a
 * gradient gets stops sorted by offset, and equals relies on both. Converting an instance with its
 * own class hands back the same object, so callers share it.
 */
import { isPresent } from '../utils/is-present';
import type { ValueType } from './value-type';

/** The form in which a solid colour was read; it decides its hexadecimal text form. */
export enum ColorTextFormat {
  /**
   * convertFrom doesn't pick this from a text; it has to be passed in.
   */
  HexRGBA = 'HexRGBA',
  HexARGB = 'HexARGB',
  HexRGB = 'HexRGB',
  RGBA = 'RGBA',
}

/** Base of the three colour kinds. Its text form is the CSS one. */
export abstract class Color {
  static readonly className: string = 'Color';

  /** Two hexadecimal digits. */
  alpha = 'FF';

  abstract isGradient(): boolean;
  abstract equals(other: unknown): boolean;
  abstract toString(): string;

  static canConvertFrom(value: unknown): boolean {
    return canConvertColorFrom(value);
  }

  static convertFrom(value: unknown, _format?: unknown): unknown {
    return convertToColor(value);
  }

  canConvertTo(type: ValueType): boolean {
    return canConvertColorTo(type);
  }

  convertTo(type: ValueType): unknown {
    // A gradient comes back as itself: its inherited alpha alone makes no solid colour record, and
    // its own class returns the instance unchanged.
    if (type === Color) {
      return convertToColor(this);
    }
    return type === String ? this.toString() : this;
  }
}

export class SolidColor extends Color {
  static override readonly className = 'SolidColor';

  /**
   * These constants run convertFrom while the class is still being defined, before colorKinds has
   * its value, so SolidColor.convertFrom must not go through convertToColor. Each constant is one
   * shared, changeable object.
   */
  static readonly Black = SolidColor.convertFrom('#ff000000');
  static readonly DarkTransparentBlack = SolidColor.convertFrom('#80000000');
  static readonly SemiTransparentBlack = SolidColor.convertFrom('#33000000');
  static readonly LightTransparentBlack = SolidColor.convertFrom('#20000000');
  static readonly TransparentBlack = SolidColor.convertFrom('#00000000');
  static readonly SkyBlue = SolidColor.convertFrom('#ff83d3f6');
  static readonly InputTextBackground = SolidColor.convertFrom('#ffbababa');
  static readonly InputTextOutline = SolidColor.convertFrom('#ffc6c7c8');
  static readonly DefaultBlackFont = SolidColor.convertFrom('#ff262626');

  red: string;
  green: string;
  blue: string;

  constructor(
    alpha: string,
    red: string,
    green: string,
    blue: string,
    public format = ColorTextFormat.HexARGB,
  ) {
    super();
    this.alpha = alpha.toUpperCase();
    this.red = red.toUpperCase();
    this.green = green.toUpperCase();
    this.blue = blue.toUpperCase();
  }

  /**
   * An empty text or a record lacking a channel is refused here, but convertFrom called directly
   * turns either into opaque white.
   */
  static override canConvertFrom(value: unknown): boolean {
    return (typeof value === 'string' && value !== '') || isSolidColorRecord(value);
  }

  /**
   * Brings the digits into the order red, green, blue, alpha before cutting them into pairs:
   * "#ff83d3f6" becomes "#83d3f6ff", so red is 83, green D3, blue F6 and alpha FF. What can't be
   * read, such as a number or a text of five digits, gives opaque white instead of an error.
   */
  static override convertFrom(value: unknown, givenFormat?: unknown): SolidColor {
    if (value instanceof SolidColor) {
      return value;
    }
    if (isSolidColorRecord(value)) {
      return new SolidColor(value.alpha, value.red, value.green, value.blue);
    }

    let text = typeof value === 'string' ? value : '';
    let format = isColorTextFormat(givenFormat) ? givenFormat : undefined;
    // Without a given format, "#" and eight digits count as alpha first; HexRGBA must be passed
    // for alpha last.
    if (!format && text.length === 9 && text.startsWith('#')) {
      format = ColorTextFormat.HexARGB;
    }
    if (text && format === ColorTextFormat.HexARGB) {
      text = `#${text.slice(3)}${text.slice(1, 3)}`;
    }
    // This has to follow the move of alpha above: rgba2hex already puts alpha last, and its nine
    // characters would otherwise be taken for alpha first.
    if (text.startsWith('rgba')) {
      text = rgba2hex(text);
      format = ColorTextFormat.RGBA;
    }
    // Eight digits without "#" and without a given format were not moved above, so their last two
    // are alpha.
    text = text.replace(/^#/, '');
    if (!/^[\da-f]*$/i.test(text)) {
      // A word, such as "red", may have as many letters as a colour has digits.
      text = '';
    }

    let [red, green, blue, alpha] = ['FF', 'FF', 'FF', 'FF'];
    if (text.length === 8) {
      [red, green, blue, alpha] = text.match(/../gs) as string[];
    } else if (text.length === 6) {
      [red, green, blue] = text.match(/../gs) as string[];
      format = ColorTextFormat.HexRGB;
    } else if (text.length === 3) {
      // Each digit is doubled: "0af" gives 00, aa and ff, and alpha stays FF.
      [red, green, blue] = Array.from(text, (digit) => digit + digit);
      format = ColorTextFormat.HexRGB;
    }
    return new SolidColor(alpha, red, green, blue, format);
  }

  override isGradient(): boolean {
    return false;
  }

  /**
   * The format doesn't count, so "#fff" equals "#ffffffff".
   */
  override equals(other: unknown): boolean {
    return (
      other instanceof SolidColor &&
      this.alpha === other.alpha &&
      this.red === other.red &&
      this.green === other.green &&
      this.blue === other.blue
    );
  }

  /**
   * Hexadecimal, where toString gives CSS. Formats other than HexRGB write alpha first, the order
   * convertFrom assumes when it reads the text again.
   */
  override convertTo(type: ValueType): unknown {
    if (type !== String) {
      return this;
    }
    const channels = `${this.red}${this.green}${this.blue}`;
    return this.format === ColorTextFormat.HexRGB ? `#${channels}` : `#${this.alpha}${channels}`;
  }

  override toString(): string {
    const [red, green, blue, alpha] = [this.red, this.green, this.blue, this.alpha].map((channel) =>
      parseInt(channel, 16),
    );
    // Alpha goes from 0–255 to 0–1 with two decimals: 80 is 128, and 128 / 255 = 0.50196 becomes
    // 0.5.
    return `rgba(${red}, ${green}, ${blue}, ${Math.round((alpha / 255) * 100) / 100})`;
  }
}

/** One colour stop of a gradient, from 0 to 1 along it. */
export class GradientPoint {
  constructor(
    public offset: number,
    public color: SolidColor,
  ) {}

  static getGradientPointsForCss(points: readonly GradientPoint[]): string {
    return points.map(({ color, offset }) => `${color.toString()} ${offset * 100}%`).join(', ');
  }
}

export class LinearGradient extends Color {
  static override readonly className = 'LinearGradient';

  /** Whole degrees as CSS counts them, a quarter turn ahead of the given angle. */
  angle: number;

  constructor(
    angle: number,
    public startPoint: unknown,
    public endPoint: unknown,
    public gradientPoints: GradientPoint[],
  ) {
    super();
    // 0 becomes 90, and 300 becomes 390 % 360 = 30. The angle of an existing gradient must not be
    // passed in again, or the turn is added twice.
    this.angle = (Math.round(angle) + 90) % 360;
    // Sorts the caller's own array, which the gradient then keeps.
    gradientPoints.sort(byOffset);
  }

  /**
   * An angle of 0 is accepted. The start and end points are checked in convertFrom only, so a
   * record accepted here can still give undefined there.
   */
  static override canConvertFrom(value: unknown): boolean {
    return (
      value instanceof LinearGradient ||
      (isGradientRecord(value) && hasContent(value['angle'], true))
    );
  }

  static override convertFrom(value: unknown): LinearGradient | undefined {
    if (value instanceof LinearGradient) {
      return value;
    }
    if (!isGradientRecord(value)) {
      return undefined;
    }
    const { angle, startPoint, endPoint, gradientPoints } = value;
    return hasContent(angle, true) && hasContent(startPoint) && hasContent(endPoint)
      ? new LinearGradient(Number(angle), startPoint, endPoint, convertPoints(gradientPoints))
      : undefined;
  }

  override isGradient(): boolean {
    return true;
  }

  /**
   * Start and end points that are objects are compared by identity, not by content.
   */
  override equals(other: unknown): boolean {
    return (
      other instanceof LinearGradient &&
      this.angle === other.angle &&
      this.startPoint === other.startPoint &&
      this.endPoint === other.endPoint &&
      havePointsEqual(this.gradientPoints, other.gradientPoints)
    );
  }

  override toString(): string {
    return `linear-gradient(${this.angle}deg, ${GradientPoint.getGradientPointsForCss(this.gradientPoints)})`;
  }
}

export class RadialGradient extends Color {
  static override readonly className = 'RadialGradient';

  constructor(
    public originPoint: unknown,
    public centerPoint: unknown,
    /** Fractions of the box: 1 is 100 %. */
    public radiusX: number,
    public radiusY: number,
    public gradientPoints: GradientPoint[],
  ) {
    super();
    gradientPoints.sort(byOffset);
  }

  static override canConvertFrom(value: unknown): boolean {
    return (
      value instanceof RadialGradient ||
      (isGradientRecord(value) &&
        hasContent(value['centerPoint']) &&
        hasContent(value['radiusX']) &&
        hasContent(value['radiusY']))
    );
  }

  /**
   * Relies on this.canConvertFrom, so it must be called on the class and not as a detached
   * function. Only the origin is left to check after that.
   */
  static override convertFrom(value: unknown): RadialGradient | undefined {
    if (value instanceof RadialGradient) {
      return value;
    }
    if (!isGradientRecord(value) || !this.canConvertFrom(value)) {
      return undefined;
    }
    const { originPoint, centerPoint, radiusX, radiusY, gradientPoints } = value;
    return hasContent(originPoint)
      ? new RadialGradient(
          originPoint,
          centerPoint,
          parseFloat(String(radiusX)),
          parseFloat(String(radiusY)),
          convertPoints(gradientPoints),
        )
      : undefined;
  }

  override isGradient(): boolean {
    return true;
  }

  override equals(other: unknown): boolean {
    return (
      other instanceof RadialGradient &&
      this.originPoint === other.originPoint &&
      this.centerPoint === other.centerPoint &&
      this.radiusX === other.radiusX &&
      this.radiusY === other.radiusY &&
      havePointsEqual(this.gradientPoints, other.gradientPoints)
    );
  }

  /**
   * Radii of 0.5 and 0.25 give "ellipse 50% 25%"; origin and centre don't appear in the text.
   */
  override toString(): string {
    const stops = GradientPoint.getGradientPointsForCss(this.gradientPoints);
    return `radial-gradient(ellipse ${this.radiusX * 100}% ${this.radiusY * 100}%, ${stops})`;
  }
}

/**
 * The order decides: a record with both an angle and radii is taken as a linear gradient.
 */
const colorKinds = [SolidColor, LinearGradient, RadialGradient] as const;

export function canConvertColorTo(type: ValueType): boolean {
  return type === String || type === Color || (colorKinds as readonly ValueType[]).includes(type);
}

export function canConvertColorFrom(value: unknown): boolean {
  return colorKinds.some((kind) => kind.canConvertFrom(value));
}

/** Every non-empty text becomes a solid colour. */
export function convertToColor(value: unknown): Color | undefined {
  return colorKinds.find((kind) => kind.canConvertFrom(value))?.convertFrom(value);
}

/** "rgba(…)" to "#" and the red, green, blue and alpha digits. */
export function rgba2hex(text: string): string {
  // "rgba(255, 0, 16, 0.5)" becomes "#ff00107f": 0.5 * 255 = 127.5 is cut to 127, which is 7f. A
  // missing alpha counts as 1.
  const compact = text.replace(/\s/g, '');
  const match = /^rgba?\((\d+),(\d+),(\d+)(?:,([^,)]+))?/i.exec(compact);
  // The fraction must go before the conversion, for 127.5 + 256 is "17f.8" in hexadecimal and its
  // last two characters are ".8".
  const alpha = hexadecimalPair(Math.trunc(Number(match?.[4] ?? 1) * 255));
  return match
    ? `#${match.slice(1, 4).map(Number).map(hexadecimalPair).join('')}${alpha}`
    : `#${text}${alpha}`;
}

export function isValidColorHexaCode(text: string): boolean {
  return /^#[\da-f]{6}([\da-f]{2})?/i.test(text);
}

/**
 * Adding 256 keeps the leading zero: 5 gives 261, which is "105", and then "05". Not-a-number
 * counts as 0.
 */
function hexadecimalPair(channel: number): string {
  return ((Number.isNaN(channel) ? 0 : channel) + 256).toString(16).slice(-2);
}

function isColorTextFormat(value: unknown): value is ColorTextFormat {
  return Object.values<unknown>(ColorTextFormat).includes(value);
}

type SolidColorRecord = Record<'alpha' | 'red' | 'green' | 'blue', string>;

function isSolidColorRecord(value: unknown): value is SolidColorRecord {
  if (typeof value !== 'object' || value === null) {
    return false;
  }
  const record = value as Partial<SolidColorRecord>;
  // Checks only that the channels are non-empty texts, not that they are hexadecimal digits.
  return [record.alpha, record.red, record.green, record.blue].every(
    (channel) => typeof channel === 'string' && channel !== '',
  );
}

interface GradientRecord extends Record<string, unknown> {
  gradientPoints: { color: unknown; offset: number }[];
}

/** Takes any value: a colour member keeps what is no colour, such as the empty text of a cell. */
export function isGradient(value: unknown): value is LinearGradient | RadialGradient {
  return value instanceof LinearGradient || value instanceof RadialGradient;
}

/**
 * At least one stop is required, so a gradient converted from a record has a first colour.
 */
function isGradientRecord(value: unknown): value is GradientRecord {
  if (typeof value !== 'object' || value === null) {
    return false;
  }
  const { gradientPoints } = value as Partial<GradientRecord>;
  return Array.isArray(gradientPoints) && gradientPoints.length > 0;
}

function hasContent(value: unknown, isZeroAllowed = false): boolean {
  return isPresent(value) && value !== '' && (isZeroAllowed || value !== 0);
}

function convertPoints(points: GradientRecord['gradientPoints']): GradientPoint[] {
  // The new array lets the constructors sort without touching the record. Its items are plain
  // objects with the fields of GradientPoint, not instances of it.
  return points.map(({ color, offset }) => ({ color: SolidColor.convertFrom(color), offset }));
}

function byOffset(first: GradientPoint, second: GradientPoint): number {
  return first.offset - second.offset;
}

function havePointsEqual(
  first: readonly GradientPoint[],
  second: readonly GradientPoint[],
): boolean {
  // Comparing by index works because both lists were sorted by offset. The lengths come first, so
  // second[index] exists.
  return (
    first.length === second.length &&
    first.every(
      ({ color, offset }, index) =>
        color.equals(second[index].color) && offset === second[index].offset,
    )
  );
}
