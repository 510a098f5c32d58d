import type { ElementLike } from '../../core/declaration/brands';
import { TreeEvent } from '../../core/declaration/tree-event';
import type { TriggerConfiguration } from '../../core/element-json/records';

/** What the trigger-and-action engine reads of an element. */
export interface TriggeringElement extends ElementLike {
  parent?: TriggeringElement | null;
  configuration?: { triggers?: TriggerConfiguration[] } | null;
  /** Trigger records that the element's own code adds; they follow the configured ones. */
  internalTriggers?: TriggerConfiguration[] | null;
  /** Raises the element's own tap, measured in its own view, for a tap that climbs up from a child. */
  bubbleTapCallback?: ((tapEvent: unknown) => void) | null;
  /** Closes the experience. */
  exit?(): void;
}

let experiences = 0;

/** A trigger on its way up the element tree. It acts only in the experience in which it was raised. */
export class RaisedEvent extends TreeEvent<TriggeringElement> {
  private readonly experience = experiences;

  /** Ends all events raised so far, also those whose handling still waits for something. */
  static endAll(): void {
    experiences++;
  }

  get isOver(): boolean {
    return this.experience !== experiences;
  }
}
