/*
 * Turns a number or free text into a latitude or longitude that is clamped to its boundary. The
 * constructors pass the value with their axis to readCoordinate, which tries a plain number, then
 * degrees with minutes and seconds, then decimal degrees, then millionths, and falls back to the
 * axis's default. Each reader returns undefined to let the next one try. A text may hold a whole
 * pair, from which each axis takes its own half.
 */
import { isPresent } from '../utils/is-present';
import { CoordinateParsing } from './coordinate-parsing';
import type { ValueType } from './value-type';

interface Axis {
  /** Taken when nothing is read. */
  defaultValue: number;
  /** Plain numbers beyond it are millionths of a degree. */
  maximumDegrees: number;
  /** Where the value is negative. */
  negativeHemisphere: string;
  /**
   * Matched against the text that ends where the coordinate starts, hence the anchor at the end;
   * its counterpart is anchored at the start of what follows.
   */
  hemisphereBefore: RegExp;
  hemisphereAfter: RegExp;
  isFirstOfPair: boolean;
}

/** A coordinate found in a text. */
interface Candidate {
  text: string;
  index: number;
}

/** Degrees on a map, read from the many ways in which people write them. */
abstract class Coordinate {
  /**
   * Set through the value setter by the subclass constructors, after super has stored the boundary
   * that the setter needs.
   */
  private degrees!: number;

  /** The value is kept within the boundary, on either side of 0. */
  constructor(private readonly boundary: number) {}

  /**
   * Stricter than the constructors, which take anything and use the default for what they can't
   * read.
   */
  static canConvertFrom(value: unknown): boolean {
    return typeof value === 'string' || typeof value === 'number';
  }

  get value(): number {
    return this.degrees;
  }

  set value(degrees: number) {
    this.degrees = Math.min(Math.max(degrees, -this.boundary), this.boundary);
  }

  canConvertTo(type: ValueType): boolean {
    return type === String || type === Number;
  }

  convertTo(type: ValueType): unknown {
    if (type === Number) {
      return this.value;
    }
    return type === String ? this.toString() : this;
  }

  toString(): string {
    return String(this.value);
  }
}

export class Longitude extends Coordinate {
  static readonly className = 'Longitude';
  static readonly DEFAULT_LONGITUDE_VALUE = 0;
  static readonly LONGITUDE_BOUNDARY = 180;

  constructor(value: unknown) {
    super(Longitude.LONGITUDE_BOUNDARY);
    this.parseLongitude(value);
  }

  static convertFrom(value: unknown): Longitude {
    return new Longitude(value);
  }

  parseLongitude(value: unknown): void {
    this.value = readCoordinate(value, longitudeAxis);
  }
}

export class Latitude extends Coordinate {
  static readonly className = 'Latitude';
  static readonly DEFAULT_LATITUDE_VALUE = 20;
  /** Maps end before the poles. */
  static readonly LATITUDE_BOUNDARY = 85;

  constructor(value: unknown) {
    super(Latitude.LATITUDE_BOUNDARY);
    this.parseLatitude(value);
  }

  static convertFrom(value: unknown): Latitude {
    return new Latitude(value);
  }

  parseLatitude(value: unknown): void {
    this.value = readCoordinate(value, latitudeAxis);
  }
}

/**
 * The axes read static fields of the classes and so come after them. No static field of either
 * class may therefore create an instance, since its axis would not exist yet.
 */
const longitudeAxis: Axis = {
  defaultValue: Longitude.DEFAULT_LONGITUDE_VALUE,
  maximumDegrees: 180,
  negativeHemisphere: 'W',
  hemisphereBefore: /\b([EW])\s*$/i,
  hemisphereAfter: /^\s*([EW])\b/i,
  isFirstOfPair: false,
};

const latitudeAxis: Axis = {
  defaultValue: Latitude.DEFAULT_LATITUDE_VALUE,
  maximumDegrees: 90,
  negativeHemisphere: 'S',
  hemisphereBefore: /\b([NS])\s*$/i,
  hemisphereAfter: /^\s*([NS])\b/i,
  isFirstOfPair: true,
};

function readCoordinate(value: unknown, axis: Axis): number {
  const text = isPresent(value) ? String(value) : '';
  // A number is passed on as it is, because the text of 1e-7 has an exponent and would not be read
  // as a plain number.
  const degrees = CoordinateParsing.parseGlobalizeNumeric(typeof value === 'number' ? value : text);
  if (!Number.isNaN(degrees)) {
    // The limit belongs to the axis: 91 stays 91 as a longitude but becomes 0.000091 as a
    // latitude.
    return Math.abs(degrees) > axis.maximumDegrees ? degrees / 1_000_000 : degrees;
  }
  return (
    readDegreesMinutesSeconds(text, axis) ??
    readDecimalDegrees(text, axis) ??
    readMillionths(text, axis) ??
    axis.defaultValue
  );
}

/** Counts only with a sign or a hemisphere, for any number has the form of degrees. */
function readDegreesMinutesSeconds(text: string, axis: Axis): number | undefined {
  const { dmsCoordinatesRegex, fullCoordinatesDmsRegex, dmsPartsRegex } = CoordinateParsing;
  const candidate = findCandidate(text, dmsCoordinatesRegex, fullCoordinatesDmsRegex, axis);
  const parts = candidate && dmsPartsRegex.exec(candidate.text);
  // A written sign wins over a letter, so "-33° S" is negated once.
  const direction = parts && (parts[1] ?? findHemisphere(text, candidate, axis));
  // Degrees with a fraction have no minutes: "-33.86 151.2" is a pair.
  if (!direction || (/[.,]/.test(parts[2]) && parts[3])) {
    // In "-33.86 151.2" the pattern takes 15 for minutes and 1.2 for seconds; giving up here
    // leaves the text to readDecimalDegrees.
    return undefined;
  }
  const [degrees, minutes, seconds] = parts
    .slice(2)
    .map((part: string | undefined) => CoordinateParsing.parseGlobalizeNumeric(part ?? 0));
  // 48°51'24″ is 48 + 0.85 + 0.006667 = 48.856667, rounded to six decimals.
  const angle = Number((degrees + minutes / 60 + seconds / 3600).toFixed(6));
  return ['-', axis.negativeHemisphere].includes(direction.toUpperCase()) ? -angle : angle;
}

function readDecimalDegrees(text: string, axis: Axis): number | undefined {
  const { decimalCoordinatesRegex, fullCoordinatesDecimalRegex } = CoordinateParsing;
  const candidate = findCandidate(text, decimalCoordinatesRegex, fullCoordinatesDecimalRegex, axis);
  const withoutMarks = candidate?.text.replace(/[\s°d]/gi, '');
  const degrees = CoordinateParsing.parseGlobalizeNumeric(withoutMarks);
  // Without a candidate the degrees are not-a-number, which fails this comparison and gives
  // undefined as well.
  return Math.abs(degrees) <= axis.maximumDegrees ? degrees : undefined;
}

function readMillionths(text: string, axis: Axis): number | undefined {
  const [pair] = text.matchAll(CoordinateParsing.fullCoordinatesE6Regex) as Iterable<
    RegExpExecArray | undefined
  >;
  // Each half is a plain number, so this second call ends in the first branch of readCoordinate:
  // "48856667" becomes 48.856667.
  return pair && readCoordinate(axis.isFirstOfPair ? pair[2] : pair[4], axis);
}

/** The only coordinate of the text, or the axis's half of its last pair. */
function findCandidate(
  text: string,
  single: RegExp,
  pairs: RegExp,
  axis: Axis,
): Candidate | undefined {
  // matchAll works on a copy of the expression, so the shared global ones keep no position between
  // calls.
  const coordinates = [...text.matchAll(single)];
  if (coordinates.length < 2) {
    return coordinates.map((match) => ({ text: match[0], index: match.index }))[0];
  }
  let candidate: Candidate | undefined;
  for (const match of text.matchAll(pairs)) {
    const [, before, first, between, second] = match;
    if (![first, second].some((half) => CoordinateParsing.e6RegExp.test(half.trim()))) {
      // The index must point at the coordinate itself, for findHemisphere cuts the text there. In
      // "N 48°10', E 48°10'" the first half starts at 2 and the second at 2 + 6 + 4 = 12.
      const index = match.index + before.length;
      candidate = axis.isFirstOfPair
        ? { text: first, index }
        : { text: second, index: index + first.length + between.length };
    }
  }
  return candidate;
}

function findHemisphere(text: string, candidate: Candidate, axis: Axis): string | undefined {
  const before = axis.hemisphereBefore.exec(text.slice(0, candidate.index));
  const after = axis.hemisphereAfter.exec(text.slice(candidate.index + candidate.text.length));
  return (before ?? after)?.[1];
}
