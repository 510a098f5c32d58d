/** Where a binding or a converted value stands. */
export enum EBindingState {
  Initializing = 0,
  /** Its source does not exist yet, or cannot be read yet. */
  WaitingSource = 1,
  Active = 2,
  Paused = 3,
  Disposed = 4,
}
