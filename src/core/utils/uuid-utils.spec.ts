/*
 * Checks fifty identifiers for their form and for repeats; the third group starts with the version
 * digit.
 */
import { UUIDUtils } from './uuid-utils';

it('gives random identifiers in the form of version 4', () => {
  const identifiers = Array.from({ length: 50 }, UUIDUtils.generateUUID);
  const form = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
  expect(identifiers.filter((identifier) => !form.test(identifier))).toEqual([]);
  expect(new Set(identifiers).size).toBe(50);
});
