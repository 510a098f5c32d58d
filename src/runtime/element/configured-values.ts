import type { BindingContextHolder } from '../../core/binding/binding';
import { BindingService } from '../../core/binding/binding-service';
import type { ConfigurationValues } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';

/**
 * Gives a member its configured value. Answers the first value of a binding while it is still to come.
 */
export function applyConfiguredValue(
  target: object,
  member: string,
  value: unknown,
  holder: BindingContextHolder,
  skipBindings: boolean,
): Promise<unknown> | undefined {
  if (!isAssignable(target, member)) {
    return undefined;
  }
  if (BindingService.isBinding(value)) {
    const binding = skipBindings
      ? undefined
      : BindingService.createBinding(value, target, member, holder);
    return binding && !binding.isResolved ? Promise.resolve(binding.evaluatedValue) : undefined;
  }
  try {
    (target as ConfigurationValues)[member] = value;
  } catch (failure) {
    LoggerService.error('player', `Fail to apply the configured value of '${member}'.`, failure);
  }
  return undefined;
}

/** The names come from files: one that means an operation, or the prototype, must not replace it. */
function isAssignable(target: object, member: string): boolean {
  return member !== '__proto__' && typeof (target as ConfigurationValues)[member] !== 'function';
}
