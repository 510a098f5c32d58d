/** The player in an asset's view, as the asset uses it. Times are in seconds. */
export interface PlayableElement {
  /** Whether the view itself tells of each new run of a looping medium. */
  readonly handlesLoopedTrigger: boolean;
  getCurrentTime(): number;
  setCurrentTime(seconds: number): void;
  getDuration(): number;
  isPaused(): boolean;
  /** Fails, or calls the error listeners later, when the medium can't be played. */
  play(): void;
  pause(): void;
  stop(): void;
  setVolume?(level: number): void;
  setSpeed?(rate: number): void;
  /** The listener hears once the length of the medium is known. */
  listenIsReadyEvent(listener: () => void): void;
  unlistenIsReadyEvent(listener: () => void): void;
  listenToEndedEvent?(listener: () => void): void;
  unlistenToEndedEvent?(listener: () => void): void;
  listenToErrorEvent?(listener: () => void): void;
  unlistenToErrorEvent?(listener: () => void): void;
  listenToSeekedEvent?(listener: () => void): void;
  unlistenToSeekedEvent?(listener: () => void): void;
}

/** What refreshes a view at once. */
export interface ChangeDetector {
  detectChanges(): void;
}

/** A player with a volume of its own. */
export interface VolumeElement {
  /** That of the player's view. */
  readonly changeDetector: ChangeDetector;
  /** From 0 to 1. */
  setVolume(level: number): void;
}
