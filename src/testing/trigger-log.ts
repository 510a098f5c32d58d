/*
 * Puts a recorder in the place of the trigger engine by replacing `ServiceRegistry.getService`
 * until the test ends; it logs a trigger before the real engine, if there is one, acts on it, so a
 * trigger stands ahead of those that its actions raise.
 */
import { onTestFinished } from 'vitest';
import { isElement } from '../core/declaration/brands';
import { ServiceRegistry } from '../core/declaration/service-registry';
import type { TriggerReceiver } from '../core/declaration/tree-event';

/** The triggers raised until the test ends, as "<element name>: <trigger>". The engine hears of them too. */
export function recordTriggers(): string[] {
  const raised: string[] = [];
  const { getService } = ServiceRegistry;
  ServiceRegistry.getService = (name) => {
    const service = getService.call(ServiceRegistry, name);
    if (name !== 'TriggerActionEngine') {
      return service;
    }
    const engine = service as TriggerReceiver | undefined;
    const receiver: TriggerReceiver = {
      triggerEvent: (source, ...event) => {
        // A source that is no element is logged under its parent, or as "?" if that is none
        // either.
        const element = isElement(source) ? source : (source as { parent?: unknown }).parent;
        raised.push(`${isElement(element) ? element.name : '?'}: ${event[2]}`);
        engine?.triggerEvent(source, ...event);
      },
    };
    return receiver;
  };
  onTestFinished(() => {
    ServiceRegistry.getService = getService;
  });
  return raised;
}
