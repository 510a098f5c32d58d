/*
 * Lets the animation of a 3D model be driven through the same player interface as other media.
 * Commands and positions go straight to the viewer, and its load, finished and error events come
 * back to the listeners. Two lists of listeners stand beside the viewer's own events: one lets the
 * end of a looping model be held back, the other lets a model without animations be told as an
 * error.
 */
import { ListenerList } from '../../core/observation/listener-list';
import type { PlayableElement } from './playable-element';

/** What is used of the element that shows a 3D model. */
export interface ModelViewer extends Pick<EventTarget, 'addEventListener' | 'removeEventListener'> {
  readonly availableAnimations: readonly string[];
  readonly duration: number;
  readonly paused: boolean;
  currentTime: number;
  cameraTarget: string;
  play(options: { repetitions: number; pingpong: boolean }): void;
  pause(): void;
}

/** Plays the animation of a 3D model. */
export class MeshModelPlayerAdapter implements PlayableElement {
  readonly handlesLoopedTrigger = true;
  /** While the file is on its way, playing is no error: the view starts it when it has come. */
  isLoading = false;
  private readonly endedListeners = new ListenerList<[]>();
  private readonly errorListeners = new ListenerList<[]>();

  constructor(
    private readonly viewer: ModelViewer,
    private readonly model: { isLoop: boolean },
  ) {}

  getCurrentTime(): number {
    return this.viewer.currentTime;
  }

  setCurrentTime(seconds: number): void {
    this.viewer.currentTime = seconds;
  }

  getDuration(): number {
    return this.viewer.duration;
  }

  isPaused(): boolean {
    return this.viewer.paused;
  }

  play(): void {
    if (this.viewer.availableAnimations.length > 0) {
      // One forward run is asked for, whether or not the model loops.
      this.viewer.play({ repetitions: 1, pingpong: false });
    } else if (!this.isLoading) {
      this.errorListeners.deliver();
    }
  }

  pause(): void {
    this.viewer.pause();
  }

  stop(): void {
    this.setCurrentTime(0);
    this.pause();
  }

  setCameraTarget(target: string): void {
    this.viewer.cameraTarget = target;
  }

  listenIsReadyEvent(listener: () => void): void {
    this.viewer.addEventListener('load', listener);
  }

  unlistenIsReadyEvent(listener: () => void): void {
    this.viewer.removeEventListener('load', listener);
  }

  listenToEndedEvent(listener: () => void): void {
    this.endedListeners.add(listener);
    // An event target keeps one registration of the same function, so with two listeners each
    // still hears an end once.
    this.viewer.addEventListener('finished', this.onFinished);
  }

  unlistenToEndedEvent(listener: () => void): void {
    this.endedListeners.removeAll(listener);
    // The viewer's event is given up with the last listener; sooner, the remaining ones would miss
    // the end.
    if (this.endedListeners.size === 0) {
      this.viewer.removeEventListener('finished', this.onFinished);
    }
  }

  listenToErrorEvent(listener: () => void): void {
    this.viewer.addEventListener('error', listener);
    // Kept in both places: the viewer tells of its own failures, and play() delivers to the list
    // when there is no animation to play.
    this.errorListeners.add(listener);
  }

  unlistenToErrorEvent(listener: () => void): void {
    this.viewer.removeEventListener('error', listener);
    this.errorListeners.removeAll(listener);
  }

  private readonly onFinished = (): void => {
    // Passed on, the end of a run would put a looping model's element into the Stopped state.
    if (!this.model.isLoop) {
      this.endedListeners.deliver();
    }
  };
}
