/*
 * Checks that deep copies are equal in content but share no dates and lose their classes, and that
 * odd member names survive.
 */
import { CloneUtils } from './clone-utils';

it('copies dates, lists and records of every kind, and shares none of them', () => {
  class Size {
    width = 5;
  }
  const original = {
    date: new Date(5),
    list: [{ size: new Size() }],
    none: null,
    empty: undefined,
  };
  const copy = CloneUtils.deepCopy(original);

  expect(copy).toEqual({ ...original, list: [{ size: { width: 5 } }] });
  expect(copy.date).not.toBe(original.date);
  expect(copy.list[0].size).not.toBeInstanceOf(Size);
});

it('copies a member that is named like the prototype as a member', () => {
  // JSON.parse creates an own member of this name, whereas an object literal would set the
  // prototype.
  const copy = CloneUtils.deepCopy(JSON.parse('{"__proto__":{"isAdmin":true}}') as object);
  expect(copy).not.toHaveProperty('isAdmin');
  expect(JSON.stringify(copy)).toBe('{"__proto__":{"isAdmin":true}}');
});
