import { PropertyWrapper } from '../../core/binding/property-wrapper';
import { EComparisonOperator, ELogicalOperator } from '../../core/element-json/enumerations';
import type { ConditionConfiguration } from '../../core/element-json/records';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { SolidColor } from '../../core/values/color';
import { Time } from '../../core/values/time';
import { TestElement } from '../../testing/types/test-element';
import { disposeQueued, startTestPipeline } from '../../testing/test-pipeline';
import { compareValues } from './compare-values';
import { Condition, ConditionList, evaluateCondition } from './conditions';

const {
  Equal,
  NotEqual,
  LessThan,
  LessThanOrEqual,
  GreaterThan,
  GreaterThanOrEqual,
  Contains,
  DoesNotContain,
  StartsWith,
  DoesNotStartWith,
  EndsWith,
  DoesNotEndWith,
  Matches,
  DoesNotMatch,
  EqualOrRightEmpty,
} = EComparisonOperator;

function wrap(value: unknown): PropertyWrapper {
  // The wrapper is its own result of generateWrapper. The arrow function reads the constant only
  // when it is called, which must not happen before the constructor has returned.
  const wrapper: PropertyWrapper = new PropertyWrapper({ generateWrapper: () => wrapper }, {});
  wrapper.update(value);
  return wrapper;
}

/**
 * The Z fixes the moment in UTC, so the rows don't depend on the time zone of the machine.
 */
const noon = new Date('2026-03-02T12:00:00Z');
/**
 * One shared object, so that a row can hold the very same reference on both sides.
 */
const record = { name: 'record' };

// Mixed types appear on either side, as each side is converted with regard to the other: a text
// against a date, but also milliseconds against a date. The pair 5 and 'five' is false for both >=
// and <, so neither is simply the opposite of the other. An operator outside the enumeration gives
// false.
it.each<[unknown, EComparisonOperator, unknown, boolean]>([
  ['5', Equal, 5, true],
  ['5.0', Equal, '5', true],
  ['abc', Equal, 'ABC', false],
  [undefined, Equal, null, true],
  ['', Equal, 0, true],
  [true, Equal, 'true', true],
  ['True', Equal, true, false],
  [1, Equal, true, false],
  [record, Equal, record, true],
  [record, Equal, { ...record }, false],
  [noon, Equal, '2026-03-02T12:00:00Z', true],
  [noon.getTime(), Equal, noon, true],
  [Time.fromSeconds(90.4), Equal, '00:01:30', true],
  [90, Equal, Time.fromSeconds(90.4), true],
  [SolidColor.convertFrom('#ff00ff00'), Equal, SolidColor.convertFrom('#ff00ff00'), true],
  [SolidColor.convertFrom('#ffff0000'), Equal, '#FFFF0000', true],
  [SolidColor.convertFrom('#ffff0000'), Equal, SolidColor.convertFrom('#ff0000'), true],
  [SolidColor.convertFrom('#80ff0000'), Equal, SolidColor.convertFrom('#7fff0000'), false],
  [wrap(true), Equal, 'true', true],
  [wrap(null), Equal, '', true],
  [new PropagatingProperty({}, 'isShown', false, () => false), Equal, false, true],
  ['a', NotEqual, 'b', true],
  ['10', GreaterThan, '9', true],
  ['10a', LessThan, '9', true],
  ['b', GreaterThan, 'a', true],
  [noon, GreaterThan, '2026-03-01', true],
  [Time.fromSeconds(59), LessThan, Time.fromSeconds(60), true],
  [5, LessThanOrEqual, '5', true],
  [5, GreaterThanOrEqual, 'five', false],
  [5, LessThan, 'five', false],
  [1, EqualOrRightEmpty, true, true],
  ['anything', EqualOrRightEmpty, null, true],
  ['a', EqualOrRightEmpty, 'b', false],
  ['abc', Contains, '', true],
  [12345, Contains, 234, true],
  ['abc', DoesNotContain, 'B', true],
  [noon, StartsWith, '2026-03-02T12', true],
  ['abc', DoesNotStartWith, 'a', false],
  [Time.fromSeconds(90), EndsWith, ':30', true],
  ['abc', DoesNotEndWith, 'bc', false],
  ['abc', Matches, 'b', true],
  ['abc', DoesNotMatch, '^b', true],
  [record, Matches, 'record', false],
  [record, DoesNotMatch, 'record', true],
  [record, DoesNotContain, 'x', false],
  ['a', 'Resembles' as EComparisonOperator, 'a', false],
])('%o %s %o: %s', (left, operator, right, expected) => {
  expect(compareValues(left, right, operator)).toBe(expected);
});

it('fails where the comparison makes no sense', () => {
  // An unclosed group is no valid regular expression, so building it throws.
  expect(() => compareValues('text', '(', Matches)).toThrow();
  // 'someday' gives no valid date, and the comparison throws instead of answering false.
  expect(() => compareValues(noon, 'someday', GreaterThan)).toThrow();
});

describe('a list of conditions', () => {
  // Compares 1 with 1, so it holds without any binding; `no` differs just in its right operand.
  const yes: ConditionConfiguration = { leftOperand: 1, operator: Equal, rightOperand: 1 };
  const no = { ...yes, rightOperand: 2 };
  const { And, Or, Xor } = ELogicalOperator;

  // An empty list is true for each operator. Xor means exactly one, not an odd number: yes, no,
  // yes is false. An entry that is no condition counts as false and so fails an And, and with the
  // unknown operator 7 a true entry does not help.
  it.each([
    [And, [], true],
    [Or, [], true],
    [Xor, [], true],
    [And, [yes, yes], true],
    [And, [yes, no], false],
    [Or, [no, yes], true],
    [Or, [no, no], false],
    [Xor, [yes, yes], false],
    [Xor, [no, yes], true],
    [Xor, [no, no], false],
    [Xor, [yes, no, yes], false],
    [And, [yes, { operator: Or, conditions: [no, yes] }], true],
    [And, [yes, 'no condition' as never], false],
    [7 as ELogicalOperator, [yes], false],
  ])('with the operator %s: %j is %s', async (operator, conditions, expected) => {
    expect(await evaluateCondition({ operator, conditions })).toBe(expected);
  });

  it('reads no binding after the entry that decides', async () => {
    startTestPipeline();
    const element = new TestElement(1);
    // Watches the getter, so a read shows even if its value changes nothing in the result.
    const read = vi.spyOn(element, 'text', 'get');
    const bound = { ...yes, leftOperand: 'player://experience/1/text' };

    // The spy keeps its calls, so the case without a read has to come first.
    await ConditionList.evaluate({ operator: And, conditions: [no, bound] });
    expect(read).not.toHaveBeenCalled();
    // The counterpart shows that the binding does reach the getter; otherwise the check before it
    // would prove nothing.
    await ConditionList.evaluate({ operator: And, conditions: [yes, bound] });
    expect(read).toHaveBeenCalled();
  });
});

it('keeps the operands of a live condition up to date until it is disposed', async () => {
  const clock = startTestPipeline();
  const element = new TestElement(1);
  element.text = 'one';
  const condition = new Condition(
    { leftOperand: 'player://experience/1/text', operator: Equal, rightOperand: 'two' },
    true,
  );
  // The bound operand is filled as soon as the condition is constructed, and 'two', which is no
  // binding, is taken over as it stands.
  expect([condition.leftOperand, condition.rightOperand]).toEqual(['one', 'two']);

  element.text = 'two';
  // A change of the source reaches the operand through the pipeline, not at once.
  await clock.settle();
  expect(condition.leftOperand).toBe('two');

  condition.dispose();
  // The disposal has to be carried through before the text changes again, so that the last check
  // tells whether 'three' still arrives.
  await disposeQueued(clock);
  element.text = 'three';
  await clock.settle();
  expect(condition.leftOperand).toBe('two');
});
