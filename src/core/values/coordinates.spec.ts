/*
 * Checks that one input gives the expected latitude and longitude when each class reads it on its
 * own, and that a value set later is clamped too.
 */
import { Latitude, Longitude } from './coordinates';

// Each row holds the input, the latitude and the longitude. 20 and 0 are the defaults, so
// "2°21'8″E" gives a longitude but no latitude. 88 is within 90 degrees and is clamped to 85,
// whereas 91 is divided by a million.
it.each<[unknown, number, number]>([
  // Plain numbers; beyond the globe they are millionths of a degree.
  [2.35, 2.35, 2.35],
  ['-2,35', -2.35, -2.35],
  [1e-7, 1e-7, 1e-7],
  [88, 85, 88],
  [91, 0.000091, 91],
  [200, 0.0002, 0.0002],
  [2_350_000, 2.35, 2.35],
  // Degrees, minutes and seconds.
  ["48°51'24″N, 2°21'8″E", 48.856667, 2.352222],
  ["33° 51' 24'' S 151° 12' W", -33.856667, -151.2],
  ["N 48°10', E 48°10'", 48.166667, 48.166667],
  ['-33 51, +151 12', -33.85, 151.2],
  ["2°21'8″E", 20, 2.352222],
  // Degrees with a fraction.
  ['48,85 2,35', 48.85, 2.35],
  ['-33.86 151.2', -33.86, 151.2],
  ['-33.86 -70.6', -33.86, -70.6],
  ['48.85, -2.35', 48.85, -2.35],
  ['48.85°; 2.35°', 48.85, 2.35],
  ['(95.5 181.5)', 20, 0],
  // Millionths.
  ['48856667 2352222', 48.856667, 2.352222],
  ['-48856667,-122352222', -48.856667, -122.352222],
  // Nothing to read.
  ["48°51', 2°21'", 20, 0],
  ['somewhere', 20, 0],
  [null, 20, 0],
])('reads %j', (value, latitude, longitude) => {
  expect(new Latitude(value).value).toBe(latitude);
  expect(new Longitude(value).value).toBe(longitude);
});

it('keeps later values within the map', () => {
  const latitude = Latitude.convertFrom('12');
  latitude.value = -89;
  expect([latitude.convertTo(Number), latitude.convertTo(String)]).toEqual([-85, '-85']);
});
