/** How far a raised trigger travels up the element tree. */
export enum EPropagationMode {
  /** Handled at the raising element only. */
  None = 0,
  /** Raised again at each parent in turn, up to the root. */
  Standard = 1,
  /** As `Standard`, until an element on the way uses the event. */
  UntilUsed = 2,
  /** Handled at the raising element and at its parent. */
  Once = 3,
  /** As `Once`, but stops at the raising element when that one used the event. */
  UsedOrOnce = 4,
}

/** The arguments of a raised trigger, keyed by its parameter names. */
export type TriggerProperties = Record<string, unknown>;

/** One raised trigger on its way up the element tree. */
export class TreeEvent<Source = unknown> {
  constructor(
    /** The element at which the event is being handled. */
    public source: Source,
    /** The object that raised the event first. */
    public originalSource: unknown,
    /** The element from which the event was raised again; absent at the first element. */
    public bubblingSource: unknown,
    public name: string,
    public properties: TriggerProperties | undefined,
    public propagationMode: EPropagationMode = EPropagationMode.None,
    public propagationDirection = 0,
  ) {
    if (properties) {
      // Bindings to the trigger read both under these names.
      properties['originalSource'] = originalSource;
      properties['bubblingSource'] = bubblingSource;
    }
  }
}

/** The part of the trigger-and-action engine that declared triggers call, found by its service name. */
export interface TriggerReceiver {
  triggerEvent(
    source: unknown,
    originalSource: unknown,
    bubblingSource: unknown,
    name: string,
    properties: TriggerProperties | undefined,
    propagationMode: EPropagationMode,
    propagationDirection: number,
  ): void;
}
