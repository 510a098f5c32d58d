/*
 * Holds one table of the clock's readings and turns its entries into decorators, so that a
 * property and the trigger argument of the same name share their label and type. The table's
 * entries are handed to `Property` as they are, while `argument` picks from them what a parameter
 * needs.
 */
import { Parameter } from '../../core/declaration/parameters';
import type { ValueType } from '../../core/values/value-type';

/** What the clock shows, declared once for its properties and for the arguments of its triggers. */
export const readings = {
  hours: reading('Hours', 'Current hour.', Number, 0),
  minutes: reading('Minutes', 'Current minute.', Number, 0),
  seconds: reading('Seconds', 'Current second.', Number, 0),
  amPm: reading('Use AM/PM for display', 'Use AM/PM for display', Boolean, false),
  secondsInAngle: reading('Seconds in degrees', 'Current second angle in degrees.', Number, 0),
  minutesInAngle: reading('Minutes in degrees', 'Current minute angle in degrees.', Number, 0),
  hoursInAngle: reading('Hours in degrees', 'Current hour angle in degrees.', Number, 0),
  date: reading('Long date', 'Current date of clock.', String, ''),
  shortDate: reading('Short date', 'Current date of clock.', String, ''),
  time: reading('Long time', 'Current time of clock.', String, ''),
  shortTime: reading('Short time', 'Current time of clock.', String, '00:00'),
  dateTime: reading('Complete date time', 'Current date and time of clock.', String, ''),
  dayString: reading('Day as string', 'Current day as string.', String, 'Monday'),
  monthString: reading('Month as string', 'Current month as string.', String, 'January'),
  year: reading('Year', 'Current year.', Number, 2022),
  dayNum: reading('Day as number', 'Current day as number.', Number, 1),
  monthNum: reading('Month as number', 'Current month as number.', Number, 1),
  iso8601: reading('ISO 8601 Date Time', 'Current date time with ISO 8601 format.', String, ''),
  dateOnlyIso: reading('ISO 8601 Date', 'Current date with ISO 8601 format.', String, ''),
};

/**
 * The key of the table becomes the argument's name, so a misspelt name fails to compile. A trigger
 * may give its own description, as `timeChanged` does with "The new hours value"; otherwise the
 * reading's is used.
 */
export function argument(
  name: keyof typeof readings,
  description = readings[name].description,
): ParameterDecorator {
  // The default value and the read-only mark stay behind, since they concern the property alone.
  const { displayName, type } = readings[name];
  return Parameter({ name, displayName, description, type });
}

/**
 * A function declaration is hoisted, which lets the table above call it before this point.
 */
function reading(displayName: string, description: string, type: ValueType, defaultValue: unknown) {
  return { displayName, description, type, defaultValue, readOnly: true };
}
