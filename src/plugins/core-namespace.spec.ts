/*
 * Compares what plug-ins receive with the promised names in both directions, so that neither a
 * lost nor a new name goes unnoticed.
 */
import * as core from './core-namespace';
import { promisedNames } from './promised-names';

it('keeps every name that published plug-ins load', () => {
  expect(
    promisedNames.filter((name) => !(name in core)),
    'Published plug-ins load these names and break without them: export them again, under the same name',
  ).toEqual([]);
});

// Types leave no key at run time, so only exported values count.
it('promises new names only knowingly', () => {
  expect(
    Object.keys(core).filter((name) => !promisedNames.includes(name)),
    'These names are new to plug-ins, which may load them for ever: add them to promised-names.ts, or export them elsewhere',
  ).toEqual([]);
});
