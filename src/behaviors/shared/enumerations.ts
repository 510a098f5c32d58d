/** How far the medium of an asset has been loaded. */
export enum ELoadingState {
  Unloaded = 'Unloaded',
  Loaded = 'Loaded',
  Failed = 'Failed',
  /** There is no source to load. */
  Empty = 'Empty',
}

export enum EPlayableState {
  STOPPED = 'Stopped',
  PAUSED = 'Paused',
  PLAYING = 'Playing',
  ERROR = 'Error',
}
