/*
 * Checks how stored names of properties, actions, parameters and types become runtime names.
 * Before the tests, the declarations below are registered through the decorator, which writes to
 * the tables that PTADictionaryService shares with everything else that is loaded; the tests then
 * only ask the service to convert. Types such as "Rest" or "SimpleCounter" aren't declared here,
 * so their rows depend on tables that imports have filled. The "container" entries are saved first
 * and put back at the end.
 */
import './interface-asset-dictionaries';
import { PTADictionary, type PTADictionaryDeclaration } from './pta-dictionary';
import { PTADictionaryService } from './pta-dictionary-service';

const playing: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { autoplay: 'isAutoplay', common: 'ofPlaying' },
  actions: { changeContent: { name: 'changeSource', parameters: { refContent: 'source' } } },
};
const tapping: PTADictionaryDeclaration = { type: 'behavior', properties: { common: 'ofTapping' } };

const { PropertiesDictionary, ActionsDictionary, TriggersDictionary } = PTADictionaryService;
/**
 * Taken while the module loads, so before beforeAll registers another "container". These are
 * references to the tables, not copies.
 */
const before = [
  PropertiesDictionary['container'],
  ActionsDictionary['container'],
  TriggersDictionary['container'],
] as const;

/**
 * Both behaviors of "Film" define `common`, so the one listed earlier must win: "ofPlaying".
 * "container" comes after the types that fall back to it, so their lookups mustn't depend on the
 * order of registration.
 */
const declarations: PTADictionaryDeclaration[] = [
  {
    type: 'Film',
    oldType: 'Old film',
    properties: { autoplay: 'startsAlone' },
    actions: {
      openItem: { name: 'openFilmItem' },
      start: { parameters: { dDuration: 'configuration.duration', dDelay: 'configuration.delay' } },
    },
    behaviors: [playing, tapping],
  },
  { type: 'Frame', behaviors: [{ type: 'behavior' }] },
  {
    type: 'container',
    properties: { isVisible: 'isShown' },
    actions: { openItem: { name: 'openContainerItem' }, hide: { name: 'disappear' } },
  },
];

beforeAll(() => {
  for (const declaration of declarations) {
    // The first call takes the declaration, the second registers it; the empty class plays no
    // part.
    PTADictionary(declaration)(class {});
  }
});

afterAll(() => {
  [
    PropertiesDictionary['container'],
    ActionsDictionary['container'],
    TriggersDictionary['container'],
  ] = before;
});

// Property names match in any case, so "AUTOPLAY" finds `autoplay`. "constructor" must come back
// unchanged instead of finding what plain objects inherit. Members of property values and unknown
// types don't fall back to "container", while "Frame", which has no names of its own, does.
it.each([
  ['Film', 'AUTOPLAY', 'startsAlone'],
  ['Film', 'common', 'ofPlaying'],
  ['Film', 'IsVisible', 'isShown'],
  ['Film', 'constructor', 'constructor'],
  ['Frame', 'isVisible', 'isShown'],
  ['SimpleCounter', 'COUNT', 'count'],
  ['Film.subProperties', 'isVisible', 'isVisible'],
  ['Unknown', 'isVisible', 'isVisible'],
])('gives the properties of %s their own names: %s', (type, stored, expected) => {
  expect(PTADictionaryService.convertProperty(stored, type)).toBe(expected);
});

const scene = 'player://experience/7/';

// Unlike properties, actions match by exact case: "setminimum" is translated, "SetMinimum" keeps
// its name and its parameter. A dot builds nested records only in a declared runtime name, as in
// "configuration.duration"; the undeclared "body.name" stays one flat key. A scene reference that
// ends in a slash gets "name" appended.
it.each([
  // type, stored action, stored parameters, expected
  ['RandomNumberGenerator', 'setminimum', { value: 5 }, 'setMinimum', { minimum: 5 }],
  ['RandomNumberGenerator', 'SetMinimum', { value: 5 }, 'SetMinimum', { value: 5 }],
  ['Film', 'changeContent', { refContent: 'a.mp4' }, 'changeSource', { source: 'a.mp4' }],
  ['Film', 'hide', {}, 'disappear', {}],
  ['HCMSBase', 'hide', {}, 'disappear', {}],
  [
    'Film',
    'start',
    { dDuration: 2, dDelay: 1 },
    'start',
    { configuration: { duration: 2, delay: 1 } },
  ],
  ['Rest', 'call', { 'body.name': 'Ann' }, 'call', { 'body.name': 'Ann' }],
  ['Film', 'goToScene', { sceneName: scene }, 'goToScene', { sceneName: `${scene}name` }],
])('translates actions of %s: %s %j', (type, storedName, values, name, parameters) => {
  const stored = Object.entries(values).map(([paramName, value]) => ({ paramName, value }));
  const action = { name: storedName, parameters: {} };
  expect(PTADictionaryService.convertAction(action, { name: storedName }, type, stored)).toEqual({
    name,
    parameters,
  });
});

it('binds parameters to trigger arguments, at their nested place', () => {
  const convert = (type: string, name: string, paramName: string, argumentName: string) =>
    PTADictionaryService.convertAction({ name, parameters: {} }, { name }, type, [
      { paramName, argumentName },
    ]).parameters;
  expect(convert('Film', 'start', 'dDuration', 'seconds')).toEqual({
    configuration: { duration: 'player://trigger/seconds' },
  });
  expect(convert('Rest', 'setRefreshTime', 'value', 'value')).toEqual({
    refreshDelay: 'player://trigger/value/refreshDelay',
  });
});

// "container" renames both `hide` and `isVisible` here, so unchanged names show that the last
// argument, false, switches the fallback off.
it('gives what has no container none of the names of containers', () => {
  const { name } = PTADictionaryService.convertAction(
    { name: 'hide' },
    { name: 'hide' },
    'Film',
    [],
    false,
  );
  expect(name).toBe('hide');
  expect(PTADictionaryService.convertProperty('isVisible', 'Film', false)).toBe('isVisible');
});

it('leaves opening an item to the container when the stored action belongs to it', () => {
  const open = (type?: string) =>
    PTADictionaryService.convertAction({ name: '' }, { name: 'openItem', type }, 'Film', []).name;
  expect([open(), open('Container')]).toEqual(['openFilmItem', 'openContainerItem']);
});

// The first name would walk through `__proto__` and write to the prototype that all plain objects
// share; the second would replace the prototype of the record itself. toHaveProperty also sees
// inherited members, so one check covers both.
it('refuses parameters that would change the prototype of their record', () => {
  const stored = [
    { paramName: '__proto__.isPolluted', value: true },
    { paramName: '__proto__', value: { isPolluted: true } },
  ];
  const { parameters } = PTADictionaryService.convertAction(
    { name: 'start', parameters: {} },
    { name: 'start' },
    'Film',
    stored,
  );
  expect(parameters).not.toHaveProperty('isPolluted');
});

it('knows the old names of types', () => {
  // "Old film" is the `oldType` declared above. "Clock" has no newer name and "toString" exists on
  // every plain object; both must come back as they are.
  const names = ['Comparison3', 'Old film', 'Clock', 'toString'];
  expect(names.map((name) => PTADictionaryService.convertOldType(name))).toEqual([
    'ThreeValueComparison',
    'Film',
    'Clock',
    'toString',
  ]);
});
