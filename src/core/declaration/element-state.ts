/** Life-cycle state of an element. */
export enum EElementState {
  Created = 'Created',
  WaitingForBindings = 'WaitingForBindings',
  Loaded = 'Loaded',
  Disposed = 'Disposed',
}
