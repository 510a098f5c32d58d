/*
 * Runs tables of cases through the conversion code. The first table gives convert a value and the
 * declared type and compares the result, the second checks the type that getType finds, and the
 * third gives TypeUtils.isOfType readable and unreadable values for each type. The tables share
 * one date, whose half second shows that milliseconds survive the way to a text and back.
 */
import { Color, SolidColor } from './color';
import { Time } from './time';
import { TypeConversionService } from './type-conversion-service';
import { TypeUtils } from './type-utils';
import type { ValueType } from './value-type';

const noon = new Date('2026-03-02T12:00:00.500Z');
/**
 * With no prototype the record has no toString, and its convertTo is a text, not a function, so
 * convert must neither call it nor make a text of the record.
 */
const record = Object.assign(Object.create(null) as object, { convertTo: 'a column' });

it.each<[unknown, ValueType, unknown]>([
  ['FALSE', Boolean, false],
  ['0', Boolean, true],
  ['', Boolean, true],
  [NaN, Boolean, false],
  [null, Boolean, null],
  [' 12 ', Number, 12],
  ['', Number, 0],
  ['12px', Number, NaN],
  [true, Number, 1],
  [noon, Number, noon.getTime()],
  [null, Number, null],
  [0.1, String, '0.1'],
  [[1, 'a'], String, '1,a'],
  [noon, String, '2026-03-02T12:00:00.500Z'],
  [null, String, null],
  [record, String, record],
  [noon.getTime(), Date, noon],
  ['2026-03-02T12:00:00.500Z', Date, noon],
  [new Time(1, 0, 1), Number, 3601],
  [61.5, Time, new Time(0, 1, 1.5)],
  [false, Time, false],
  ['#80FF0000', Color, new SolidColor('80', 'FF', '00', '00')],
])('converts %j to what the receiving member declares', (value, type, expected) => {
  expect(TypeConversionService.convert(value, type)).toEqual(expected);
});

it('refuses to write an invalid date as a text', () => {
  // An invalid date is still a Date, so it reaches toISOString, which throws a RangeError for it.
  expect(() => TypeConversionService.convert(new Date(NaN), String)).toThrow();
});

it.each<[unknown, ValueType]>([
  ['a', String],
  [null, String],
  [{}, String],
  [1, Number],
  [false, Boolean],
  [noon, Date],
  [Time.One, Time],
  [SolidColor.Black, Color],
  [{ getType: () => Time }, Time],
])('knows the type of %j', (value, type) => {
  expect(TypeConversionService.getType(value)).toBe(type);
});

it.each<[ValueType, unknown[], unknown[]]>([
  [Number, ['', ' 1.5', true, null, noon], ['1px', NaN, undefined, {}, []]],
  [Boolean, [false, 'TRUE'], ['yes', 1, null]],
  [Date, [noon, 0, '2026-03-02'], ['someday', null, NaN]],
  [Time, ['1:2', 5, { hours: 0, minutes: 0, seconds: 0 }], [null, { hours: 1, minutes: 1 }]],
  [String, [], ['a']],
])('tells what can be read as %o', (type, readable, unreadable) => {
  // Filtering leaves the offending values in the failure message, where a plain true or false
  // would hide them.
  expect(readable.filter((value) => !TypeUtils.isOfType(type, value))).toEqual([]);
  expect(unreadable.filter((value) => TypeUtils.isOfType(type, value))).toEqual([]);
});
