/*
 * Evaluates single conditions and nested lists of them. The static operations work on the
 * configured records and read bound operands anew at each evaluation; a list hands its entries to
 * evaluateCondition, which leads back to the matching static operation, so lists can be nested to
 * any depth. The classes also give such records the shape of objects that hold operands or
 * entries, and whose last result can be watched.
 */
import type { BindingContextHolder } from '../../core/binding/binding';
import { BindingService } from '../../core/binding/binding-service';
import type { TriggerProperties } from '../../core/declaration/tree-event';
import { ELogicalOperator } from '../../core/element-json/enumerations';
import {
  isConditionConfiguration as isCondition,
  isConditionListConfiguration as isConditionList,
} from '../../core/element-json/guards';
import type {
  ConditionConfiguration,
  ConditionListConfiguration,
} from '../../core/element-json/records';
import { Watchable } from '../../core/observation/watchable';
import { compareValues } from './compare-values';

export { isCondition, isConditionList };

/** A condition as an object whose result can be followed. */
export class ConditionBase extends Watchable {
  /**
   * Undefined until a result is set, so a first result of false is a change too and is notified.
   */
  #result: boolean | undefined;

  get result(): boolean | undefined {
    return this.#result;
  }

  setResult(value: boolean): void {
    if (value !== this.#result) {
      // Stored before the notification, so that a listener that reads `result` finds the new
      // value. Setting the same value again notifies nobody.
      this.#result = value;
      this.notifyPropertyChanged('result', value);
    }
  }

  async evaluate(context?: unknown): Promise<boolean> {
    // Awaiting allows for an answer given directly as well as for a promise. If it fails, the last
    // result stays and the caller gets the failure.
    const result = await this._evaluate(context);
    this.setResult(result);
    return result;
  }

  /** Subclasses decide; records of element JSON are evaluated by the static operations. */
  protected _evaluate(_context?: unknown): Promise<boolean> | boolean {
    throw new Error('Method not implemented.');
  }
}

export class Condition extends ConditionBase {
  leftOperand: unknown;
  rightOperand: unknown;

  constructor(
    readonly configuration: ConditionConfiguration,
    /** Whether bound operands follow their sources. */
    readonly autoEvaluate = false,
  ) {
    super();
    for (const operand of ['leftOperand', 'rightOperand'] as const) {
      const value = configuration[operand];
      // Without autoEvaluate the operand holds the binding itself, not the value that it leads to.
      if (autoEvaluate && BindingService.isBinding(value)) {
        BindingService.createBinding(value, this, operand);
      } else {
        this[operand] = value;
      }
    }
  }

  static async evaluate(
    { leftOperand, rightOperand, operator }: ConditionConfiguration,
    element?: BindingContextHolder | null,
    properties?: TriggerProperties | null,
    triggerName?: string | null,
  ): Promise<boolean> {
    // Both operands are read side by side, but keep their order for operators such as LessThan. If
    // either binding fails, the whole evaluation does.
    const [left, right] = await Promise.all(
      [leftOperand, rightOperand].map((operand) =>
        BindingService.isBinding(operand)
          ? BindingService.evaluateBinding(operand, element, properties, triggerName)
          : operand,
      ),
    );
    return compareValues(left, right, operator);
  }

  override dispose(): void {
    // The bindings made in the constructor write into this object, so they have to end with it.
    BindingService.clearBindingsForElement(this);
    super.dispose();
  }
}

export class ConditionList extends ConditionBase {
  readonly conditions: (Condition | ConditionList)[] = [];

  constructor(readonly configuration: ConditionListConfiguration) {
    super();
    // Nested lists are built recursively. What is neither a condition nor a list is left out, so
    // `conditions` can be shorter than the configured list.
    for (const entry of configuration.conditions) {
      if (isCondition(entry)) {
        this.conditions.push(new Condition(entry));
      } else if (isConditionList(entry)) {
        this.conditions.push(new ConditionList(entry));
      }
    }
  }

  /** Entries after the one that decides are not evaluated. */
  static async evaluate(
    { operator, conditions }: ConditionListConfiguration,
    element?: BindingContextHolder | null,
    properties?: TriggerProperties | null,
    triggerName?: string | null,
  ): Promise<boolean> {
    let isAnyTrue = false;
    for (const entry of conditions) {
      // Awaited one after the other, since a later entry may not be read once the result is
      // certain. A value that is no condition counts as false: it ends an And, but changes nothing
      // for Or and Xor.
      const isTrue = (await evaluateCondition(entry, element, properties, triggerName)) ?? false;
      if (operator === ELogicalOperator.And && !isTrue) {
        return false;
      }
      if (operator === ELogicalOperator.Or && isTrue) {
        return true;
      }
      if (operator === ELogicalOperator.Xor && isTrue && isAnyTrue) {
        return false;
      }
      // Updated after the Xor check, which must see only the entries before this one. With yes,
      // no, yes the third entry finds it true and ends the list.
      isAnyTrue ||= isTrue;
    }
    // At this point an And has met no false entry, an Or no true one, and an Xor at most one. So
    // And gives true and Or gives false, except that an empty list is true for each operator.
    const isExactlyOneTrue = operator === ELogicalOperator.Xor && isAnyTrue;
    return conditions.length === 0 || operator === ELogicalOperator.And || isExactlyOneTrue;
  }
}

/** Gives nothing for a value that is no condition. */
export async function evaluateCondition(
  record: unknown,
  element?: BindingContextHolder | null,
  properties?: TriggerProperties | null,
  triggerName?: string | null,
): Promise<boolean | undefined> {
  // The undefined at the end lets callers tell a value that is no condition from a condition that
  // is false.
  if (isCondition(record)) {
    return Condition.evaluate(record, element, properties, triggerName);
  }
  return isConditionList(record)
    ? ConditionList.evaluate(record, element, properties, triggerName)
    : undefined;
}
