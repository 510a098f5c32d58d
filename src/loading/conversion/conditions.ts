/*
 * Converts the stored conditions of triggers, which form a tree: lists joined by "And" or "Or"
 * with comparisons of two operands as leaves. convertCondition calls itself for the entries of a
 * list and gives null for what is neither a list nor a complete comparison. findDropTarget then
 * walks the converted tree, not the stored one, since it recognises operands by their new binding
 * text.
 */
import { ELogicalOperator } from '../../core/element-json/enumerations';
import { isConditionListConfiguration } from '../../core/element-json/guards';
import type {
  ConditionConfiguration,
  ConditionListConfiguration,
} from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { convertBoundValue, convertConvertedValue, getArgumentBinding } from './bound-values';
import type { Conversion, NamedConfiguration } from './conversion';
import type { StoredCondition, StoredOperand } from './stored-experience';

export type AnyCondition = ConditionConfiguration | ConditionListConfiguration;

export function convertCondition(
  stored: StoredCondition,
  holder: NamedConfiguration,
  conversion: Conversion,
): AnyCondition | null {
  const { operator, conditions, comparisonCondition, leftOperand, rightOperand } = stored;
  // Either kind of entry makes this a list, and operands stored beside them are ignored.
  if (conditions || comparisonCondition) {
    // Any operator but "And", even a missing one, counts as "Or".
    return {
      operator: operator === 'And' ? ELogicalOperator.And : ELogicalOperator.Or,
      conditions: [...(conditions ?? []), ...(comparisonCondition ?? [])].flatMap((entry) => {
        const condition = convertCondition(entry, holder, conversion);
        if (!condition) {
          LoggerService.warn('converter', 'Fail to convert condition.', entry);
        }
        // flatMap drops the empty array, so a failed entry vanishes from the list and the others
        // stay; the list may end up empty.
        return condition ?? [];
      }),
    };
  }
  return leftOperand && rightOperand
    ? {
        operator: operator as ConditionConfiguration['operator'],
        leftOperand: convertOperand(leftOperand, holder, conversion),
        rightOperand: convertOperand(rightOperand, holder, conversion),
      }
    : null;
}

function convertOperand(
  { valueParameter, argumentParameter }: StoredOperand,
  holder: NamedConfiguration,
  conversion: Conversion,
): unknown {
  // A converted value takes precedence over a plain value stored in the same parameter.
  if (valueParameter?.convertedValue) {
    return convertConvertedValue(valueParameter.convertedValue, holder, conversion);
  }
  if (valueParameter) {
    // An operand without a value becomes null, so that it is never undefined.
    return convertBoundValue(valueParameter.value, holder, conversion) ?? null;
  }
  return argumentParameter ? getArgumentBinding(argumentParameter.argumentName) : null;
}

/** What the conditions of a drag-and-drop trigger compare the drop target with. */
export function findDropTarget(condition: AnyCondition | null): string | null {
  if (!condition) {
    return null;
  }
  if (isConditionListConfiguration(condition)) {
    // Nested lists give their own last target first; of all targets found, the last one wins.
    return condition.conditions.map(findDropTarget).filter(isPresent).at(-1) ?? null;
  }
  const { leftOperand, rightOperand } = condition;
  // The argument may stand on either side, and the opposite operand is the target. With the
  // argument on neither side this is false, which the check for a string turns into null.
  const target = isDropTargetArgument(leftOperand)
    ? rightOperand
    : isDropTargetArgument(rightOperand) && leftOperand;
  return typeof target === 'string' ? target : null;
}

function isDropTargetArgument(operand: unknown): boolean {
  // Comparing only the start also accepts texts that go on after "dropTarget".
  return typeof operand === 'string' && operand.startsWith(getArgumentBinding('dropTarget'));
}
