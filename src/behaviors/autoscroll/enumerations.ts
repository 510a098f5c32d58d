/** What the autoscroll of a collection is doing. */
export enum EAutoscrollState {
  /** Waits for its first delay to pass. */
  Initialize = 'Initialize',
  /** Shows an item for its display time. */
  Playing = 'Playing',
  /** Waits for a medium of the item to end. */
  WaitingMedia = 'WaitingMedia',
  Paused = 'Paused',
  Stopped = 'Stopped',
}

/** What an autoscroll does after the last item. */
export enum EAutoscrollEndBehavior {
  /** Whatever suits the kind of collection. */
  Default = 'Default',
  JumpToStart = 'JumpToStart',
  Reverse = 'Reverse',
  Stop = 'DoNothing',
}

/** How long an autoscroll that an action starts waits before its first move. */
export enum EAutoscrollDelayMode {
  Immediately = 'Immediately',
  AfterDisplayItemDuration = 'AfterDisplayDuration',
  AfterFirstTimeDelay = 'AfterFirstTimeDelay',
  AfterInactivityDelay = 'AfterInactivityDelay',
}
