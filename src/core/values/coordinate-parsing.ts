const fraction = '(?:[.,]\\d+)?';
const decimalCoordinate = '-?\\s?\\d{1,3}[.,]\\d+\\s?[°d]?';
const millionths = '-?\\d{6,9}';
const separator = '[^\\w\\-+.(){}[\\]]+';

/**
 * How people write coordinates: in degrees, minutes and seconds, in degrees with a fraction, or in
 * millionths of a degree. The groups of a pair are what stands before it, the first coordinate, what
 * stands between, and the second coordinate.
 */
export class CoordinateParsing {
  static readonly dmsCoordinatePattern = createDmsPattern('(?:');
  static readonly decimalCoordinatePattern = decimalCoordinate;

  static readonly dmsCoordinatesRegex = searchFor(CoordinateParsing.dmsCoordinatePattern);
  static readonly decimalCoordinatesRegex = searchFor(decimalCoordinate);
  /** Its groups are sign, degrees, minutes and seconds. */
  static readonly dmsPartsRegex = new RegExp(`^${createDmsPattern('(')}`, 'i');

  static readonly fullCoordinatesDmsRegex = searchFor(
    `((?:\\b[NS]\\s?)?)(${CoordinateParsing.dmsCoordinatePattern})` +
      `((?:\\s?[NS])?${separator}(?:[WE]\\s?|[+-]\\s)?)` +
      `(${CoordinateParsing.dmsCoordinatePattern})(?:\\s?[WE]\\b)?`,
  );
  static readonly fullCoordinatesDecimalRegex = searchForPair(decimalCoordinate);
  static readonly fullCoordinatesE6Regex = searchForPair(millionths);
  static readonly e6RegExp = new RegExp(`^${millionths}$`);

  /** Reads a plain number with either decimal sign; anything else is not-a-number. */
  static parseGlobalizeNumeric(value: unknown): number {
    if (typeof value === 'number') {
      return value;
    }
    const text = typeof value === 'string' ? value.trim() : '';
    return /^[+-]?\d+(?:[.,]\d+)?$/.test(text) ? Number(text.replace(',', '.')) : NaN;
  }
}

/** The marks are optional, so "48 51 24" counts too. */
function createDmsPattern(group: '(' | '(?:'): string {
  const minutesOrSeconds = `${group}\\d{1,2}${fraction})`;
  return (
    `${group}[+-])?${group}\\d{1,3}${fraction})\\s?[°d:]?` +
    `(?:\\s?${minutesOrSeconds}\\s?['′:]?)?` +
    `(?:\\s?${minutesOrSeconds}\\s?['"′″]{0,2})?`
  );
}

function searchFor(pattern: string): RegExp {
  return new RegExp(pattern, 'gi');
}

function searchForPair(coordinate: string): RegExp {
  return searchFor(`()(${coordinate})(${separator})(${coordinate})`);
}
