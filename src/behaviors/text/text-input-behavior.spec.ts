/*
 * Checks how a text field reads its record, which texts it refuses while they are typed, and which
 * triggers it raises in the course of an edit. `add` puts one field on a new stage, and the stage
 * lists the triggers as 'field: ' followed by their name. `fillIn` runs a whole edit and returns
 * the last trigger, which is the verdict on the text.
 */
import { Asset } from '../../core/declaration/asset';
import type { ConfigurationValues } from '../../core/element-json/records';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { recordLog } from '../../testing/recorded-log';
import { serve } from '../../testing/served-value';
import { TestStage } from '../../testing/test-stage';
import { TextInputBehavior } from './text-input-behavior';

/**
 * Merged with the class below for the type checker; the members themselves come from the
 * behaviour.
 */
interface Field extends TextInputBehavior {}
@Asset({ name: 'TestField', behaviors: [TextInputBehavior] })
class Field extends KorvelElement {
  static override readonly className: string = 'Field';
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

function add(properties?: ConfigurationValues): Promise<Field> {
  return stage.add<Field>({ type: 'TestField', name: 'field', properties });
}

/** What is said of the text when the visitor has typed it and leaves. */
function fillIn(field: Field, text: string): string | undefined {
  field.startEdition();
  field.text = text;
  field.stopEdition();
  // Leaving raises StopEditing first and the verdict after it, so the last trigger is the verdict.
  return stage.triggers.at(-1)?.replace('field: ', '');
}

it('is an empty line of text with a margin, in the style of other texts', async () => {
  const field = await add();
  // The margin of 4 and the missing line wrap are the field's own defaults, which win over the 0
  // and true of `TextBehavior`. The size of 25 comes from there unchanged.
  expect(field).toMatchObject({ text: '', textMargin: 4, isLineWrap: false, fontSize: 25 });
  expect([field.isFocused, field.keepFocus, field.inputType]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  field.changeText('one\ntwo');
  expect(field.text).toBe('onetwo');
});

// In the first three records the text stands before the property that decides about it. The 600
// characters exceed the default limit of 500 and are accepted only because the text is read again
// under the limit of 1000.
it.each([
  [{ text: 'one\ntwo', isLineWrap: true }, 'one\ntwo'],
  [{ text: 'one\ntwo', isLineWrap: false }, 'onetwo'],
  [{ text: 'a'.repeat(600), maxCharacterNumber: 1000 }, 'a'.repeat(600)],
  [{ characterType: 'Numeric', text: 'a' }, ''],
])('reads its text by what stands after it in the record: %#', async (properties, text) => {
  expect((await add(properties)).text).toBe(text);
  // Reading a record reports nothing on the stage, not even for the refused 'a'.
  expect(stage.triggers).toEqual([]);
});

it('keeps the line breaks of a bound text by what stands after it in the record', async () => {
  // The source wraps its lines too; otherwise it would drop the line break before the bound field
  // could read it.
  const source = { type: 'TestField', korvelId: 9, properties: { text: 'a\nb', isLineWrap: true } };
  await stage.add<Field>(source);
  const field = await add({ text: 'player://experience/9/text', isLineWrap: true });
  expect(field.text).toBe('a\nb');
});

it('takes its kind of characters from a web service', async () => {
  const field = await add();
  field.characterType = serve('Numeric');
  // The 'a' is refused, so the text stays empty, and the numeric format asks for at least one
  // character.
  expect(fillIn(field, 'a')).toBe('InvalidTextEntered');
});

it('tells the story of an edit', async () => {
  const field = await add({ text: 'a' });
  // Goes from undefined to false without an edit, so the text is judged but nothing is raised.
  field.isFocused = false;
  field.startEdition();
  // The field loses the focus for a moment while the on-screen keyboard is used.
  field.isFocused = false;
  // `keepFocus` is still true here, so the returning focus does not count as a second start.
  field.isFocused = true;
  field.text = 'ab';
  field.stopEdition();
  // The field has no focus any more, so the second call ends at the comparison in the setter.
  field.stopEdition();
  field.emptyField();
  expect(stage.triggers).toEqual([
    'field: StartEditing',
    'field: TextChanged',
    'field: StopEditing',
    'field: TextValidated',
    'field: TextChanged',
  ]);
});

it('lets its view follow the focus before the edit goes on', async () => {
  const field = await add();
  const seen: unknown[] = [];
  const note = (isFocused: boolean) => {
    // The triggers are copied because the list goes on growing after the listener has run.
    seen.push(isFocused, field.keepFocus, [...stage.triggers]);
  };
  field.subscribeToPropertyChanged('_isFocused', note);
  field.startEdition();
  field.unsubscribeFromPropertyChanged('_isFocused', note);
  expect(seen).toEqual([true, undefined, []]);
});

it('refuses a text with characters that do not fit, or with too many', async () => {
  const field = await add({ text: '12', characterType: 'Numeric', maxCharacterNumber: 5 });
  expect(field.inputType).toBe('number');
  field.text = '12a';
  field.text = '123456';
  expect(field.text).toBe('12');
  // The one trigger belongs to the 'a' in '12a'. '123456' is over the limit of 5 and is refused
  // without a trigger.
  expect(stage.triggers).toEqual(['field: InvalidCharacterEntered']);
});

// In the last row the switch is on but no expression has been set, so the email format still
// judges. 'jörg@korvel' fails because the domain needs a dot.
it.each([
  [{}, 'anything\u{1F600}1', 'TextValidated'],
  [{ minCharacterNumber: 3 }, 'ab', 'InvalidTextEntered'],
  [{ characterType: 'Alphabetic' }, 'Zoë \u{1F600}', 'TextValidated'],
  [{ characterType: 'Email' }, 'jörg.ж@korvel.example', 'TextValidated'],
  [{ characterType: 'Email' }, "o'neill+shop@korvel.example", 'TextValidated'],
  [{ characterType: 'Email' }, 'jörg@korvel', 'InvalidTextEntered'],
  [{ useCustomRegex: true, customCharacterTypeRegExp: '^A' }, 'Bar', 'InvalidTextEntered'],
  [{ useCustomRegex: true, characterType: 'Email' }, 'Bar', 'InvalidTextEntered'],
])('judges the text when the visitor leaves: %j, %s', async (properties, text, verdict) => {
  expect(fillIn(await add(properties), text)).toBe(verdict);
});

it('works without a custom expression that nobody can read', async () => {
  const log = recordLog();
  const field = await add({ useCustomRegex: true, customCharacterTypeRegExp: '([a-z' });
  expect(field.customCharacterTypeRegExp).toBe('([a-z');
  expect(log).toHaveLength(1);
  // With neither a readable expression nor a format, '42' passes.
  expect(fillIn(field, '42')).toBe('TextValidated');
});
