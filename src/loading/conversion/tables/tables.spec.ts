/*
 * Sends stored names of properties, actions, triggers and types through PTADictionaryService and
 * checks the names that come out. The bare import of './index' binds nothing, so it matters only
 * for what loading it does. Most of the lookups also depend on the element's type, which is why
 * the cases name one.
 */
import { PTADictionaryService } from '../../../core/dictionaries/pta-dictionary-service';
import './index';

// One stored name can end differently by type: isVisible becomes isShown for an Image but stays as
// it is for WhoAmI.
it.each([
  ['Image', 'DisplayFillBehavior', 'fillBehavior'],
  ['Image', 'isVisible', 'isShown'],
  ['Layer', 'Heading', 'orientation'],
  ['Data Tracking', 'isVisible', 'isShown'],
  ['WhoAmI', 'isVisible', 'isVisible'],
  ['WhoAmI.subProperties', 'oS', 'deviceOS'],
  ['Map', 'MapsApiKey', 'bingMapsKey'],
  ['TextInput', 'TextAlignment', 'horizontalAlignment'],
])('knows the properties of %s: %s', (type, stored, expected) => {
  expect(PTADictionaryService.convertProperty(stored, type)).toBe(expected);
});

it.each([
  [
    'YouTube',
    'changeContent',
    { refYoutubeURLOrID: 'a1' },
    { name: 'changeSource', parameters: { source: 'a1' } },
  ],
  [
    'Scene',
    'show',
    { strAssetName: 'Logo', dDuration: 2 },
    { name: 'showAsset', parameters: { assetName: 'Logo', configuration: { duration: 2 } } },
  ],
  [
    'Experience',
    'animatedMoveTo',
    { dX: 1 },
    { name: 'translateKeyboardTo', parameters: { x: 1 } },
  ],
  ['Group', 'animatedMoveTo', { dX: 1 }, { name: 'translateTo', parameters: { x: 1 } }],
  [
    'TextInput',
    'setText',
    { bParameter: 'Ann' },
    { name: 'changeText', parameters: { text: 'Ann' } },
  ],
  // The element declares this parameter as it is stored.
  [
    'TextInput',
    'setMinFontSize',
    { value: 9 },
    { name: 'setMinFontSize', parameters: { value: 9 } },
  ],
  [
    'TextManipulation',
    'toUpperCase',
    { applyTo: 'all' },
    { name: 'toUpperCase', parameters: { pattern: 'all' } },
  ],
  [
    'Book',
    'scrollToOffset',
    { dScrollOffset: 3 },
    { name: 'scrollToOffset', parameters: { offset: 3 } },
  ],
  [
    'TextConcatenation',
    'setinputL',
    { value: '!' },
    { name: 'setInputL', parameters: { inputL: '!' } },
  ],
])('knows the actions of %s: %s', (type, name, values, expected) => {
  // Builds the stored list form from the short record: { dX: 1 } becomes [{ paramName: 'dX',
  // value: 1 }].
  const parameters = Object.entries(values).map(([paramName, value]) => ({ paramName, value }));
  // The action starts without parameters, so those in the result can only come from the stored
  // list.
  const action = { name, parameters: {} };
  expect(PTADictionaryService.convertAction(action, { name }, type, parameters)).toEqual(expected);
});

it('gives types without renamed triggers a table too, since only they fall back to the container', () => {
  const { TriggersDictionary } = PTADictionaryService;
  const tables = ['Audio', 'Linear Gauge', 'HCMSBase'].map((type) => TriggersDictionary[type]);
  // An empty table still counts as one when a trigger's name is looked up, whereas undefined ends
  // the lookup before the container's table is tried.
  expect(tables).toEqual([{}, {}, undefined]);
  expect(TriggersDictionary['container']).toEqual({ Manipulated: 'ManipulationEnded' });
});

it('knows the old names of types', () => {
  const names = ['Text input', 'Zorvanet', 'TextConcat', 'Variable'];
  expect(names.map((name) => PTADictionaryService.convertOldType(name))).toEqual([
    'TextInput',
    'Zorvane',
    'TextConcatenation',
    'GlobalVariable',
  ]);
});
