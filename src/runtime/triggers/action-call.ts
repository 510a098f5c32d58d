/*
 * Turns a configured action into a call on its target. The target is found first; if it names an
 * owner for the action, the arguments are resolved for a method of that owner, otherwise an
 * assignment to a property is prepared. Either way the outcome is a function that runs only after
 * the event and the element have been checked, because both can change while bindings are awaited.
 * The delay is merely read here, not waited for.
 */
import { isActionTarget } from '../../core/binding/action-target';
import { BindingService } from '../../core/binding/binding-service';
import { type ElementLike, isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import type { AnyFunction } from '../../core/declaration/parameters';
import type { ActionConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import { noteUse } from '../collections/item-use';
import { resolveArguments } from './action-arguments';
import { prepareAssignment } from './property-assignment';
import type { RaisedEvent } from './raised-event';

/**
 * Starts an action. Nobody waits for its end: an animation takes longer than a frame. While the action's
 * target is being created nothing is called, and the target is given back.
 */
export async function startAction(
  action: ActionConfiguration,
  event: RaisedEvent,
): Promise<ElementLike | undefined> {
  // Serves both failures while the call is prepared and those of an action that is already
  // running.
  const logFailure = (failure: unknown) => {
    LoggerService.error('player', `Action '${action.name}' throws an error:`, failure, action);
  };
  try {
    const element = await findElement(action, event);
    const owner = isActionTarget(element) ? element.getTargetFromAction(action.name) : null;
    const call = owner
      ? await prepareCall(owner, action, event)
      : await prepareAssignment(element, action, event);
    // Asked only after the last await, since the event may have ended while the target and the
    // arguments were resolved.
    if (event.isOver) {
      return undefined;
    }
    // Stays undefined for an assignment, which therefore goes ahead whatever the state of the
    // element is.
    const state = owner && isElement(element) ? element.state : undefined;
    // The arguments resolved so far are dropped, so starting the action again reads its bindings
    // anew.
    if (state === EElementState.Created) {
      return element as ElementLike;
    }
    if (state === EElementState.Disposed) {
      logDisposedTarget(action);
    } else if (!owner || event.source.state !== EElementState.Disposed) {
      noteUse(element);
      // A call that throws at once ends in the catch below, and one that rejects later is logged
      // here. Without this handler the later failure would be an unhandled rejection.
      Promise.resolve(call?.()).catch(logFailure);
    }
  } catch (failure) {
    logFailure(failure);
  }
  return undefined;
}

export function logDisposedTarget({ name }: ActionConfiguration): void {
  LoggerService.log('player', `Action '${name}' can't be called on disposed element.`);
}

/** The seconds after which an action is due. */
export async function readDelay(
  { name, delay }: ActionConfiguration,
  event: RaisedEvent,
): Promise<number> {
  if (!delay) {
    return 0;
  }
  // A binding that fails gives no number either.
  const value = BindingService.isBinding(delay)
    ? await BindingService.evaluateBinding(delay, event.source, event.properties, event.name).catch(
        (failure: unknown) => failure,
      )
    : delay;
  // Number(null) is 0 and would pass for a valid delay, so a conversion that gives nothing is made
  // NaN. Infinity is refused as well, while a negative number is returned as it is.
  const seconds = Number(TypeConversionService.convert(value, Number) ?? NaN);
  if (Number.isFinite(seconds)) {
    return seconds;
  }
  LoggerService.warn('player', `The delay of the action '${name}' is no number of seconds:`, value);
  return 0;
}

/** Targets are named by a binding, or by the identifier of an object or of its configuration. */
async function findElement(
  { name, target }: ActionConfiguration,
  { source, properties, name: trigger }: RaisedEvent,
): Promise<unknown> {
  if (BindingService.isBinding(target)) {
    return BindingService.evaluateBinding(target, source, properties, trigger, name);
  }
  // A living object takes precedence; the configuration is given only where no object has the
  // identifier.
  const identifier = target as number;
  return (
    IdentifiableService.findIdentifiable(identifier) ??
    IdentifiableService.getConfigurable(identifier)
  );
}

async function prepareCall(
  owner: object,
  action: ActionConfiguration,
  event: RaisedEvent,
): Promise<() => unknown> {
  const values = await resolveArguments(action, event, owner);
  // The method is looked up on the owner at the moment of the call, which also makes the owner its
  // `this`; the values were fixed before.
  return () => (owner as Record<string, AnyFunction>)[action.name](...values);
}
