/*
 * Gives tests two elements that need time but no view: a collection that scrolls by itself and a
 * medium that plays. The collection requests its items when it is initialized, and each change of
 * `_currentPointedIndex` updates its current autoscroll item. The clip gets a `ClockPlayer` when
 * its container changes. The player reads length, loop and `isBroken` from the clip whenever it
 * needs them, derives its position from `Date.now()` and keeps one timer for the end.
 */
import { AutoscrollBehavior } from '../../behaviors/autoscroll/autoscroll-behavior';
import { AutoscrollScopeProperty } from '../../behaviors/autoscroll/scope';
import { IndexableBehavior } from '../../behaviors/collections/indexable-behavior';
import { PlayableBehavior } from '../../behaviors/media/playable-behavior';
import type { PlayableElement } from '../../behaviors/media/playable-element';
import { Asset, Collection } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import type { ElementConfiguration } from '../../core/element-json/records';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { VisualAssetContainer } from '../../runtime/containers/visual-asset-container';
import { KorvelElement } from '../../runtime/element/korvel-element';

class SlideContainer extends VisualAssetContainer {
  static override readonly className: string = 'SlideContainer';

  @AutoscrollScopeProperty autoscrollScope!: PropagatingProperty<string>;
}

/**
 * Merges with the class of the same name, so that the compiler knows the members that the
 * behaviors bring.
 */
export interface TestSlideShow extends IndexableBehavior, AutoscrollBehavior {}

/** A collection that scrolls by itself. Each of its moves ends in the next frame. */
@Collection({
  name: 'TestSlideShow',
  container: SlideContainer,
  behaviors: [IndexableBehavior, AutoscrollBehavior],
})
export class TestSlideShow extends KorvelCollection {
  static override readonly className: string = 'TestSlideShow';

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.subscribeToPropertyChanged('_currentPointedIndex', this.onMoved);
    void this.requestItems(0, -1);
  }

  override dispose(): void {
    this.unsubscribeFromPropertyChanged('_currentPointedIndex', this.onMoved);
    super.dispose();
  }

  /**
   * An arrow function in a field, so `this` is bound and `dispose` removes the very function that
   * `initialize` subscribed.
   */
  private readonly onMoved = () => {
    this.updateAutoscrollCurrentItem();
  };
}

export interface TestClip extends PlayableBehavior {}

/** A medium that brings a player of its own, as its view would. */
@Asset({ name: 'TestClip', behaviors: [PlayableBehavior] })
export class TestClip extends KorvelElement {
  static override readonly className: string = 'TestClip';

  @Property({ type: Number, defaultValue: 8 }) seconds!: number;
  @Property({ type: Boolean, defaultValue: false }) isBroken!: boolean;

  override handleContainerChanged(...change: Parameters<KorvelElement['handleContainerChanged']>) {
    super.handleContainerChanged(...change);
    if (change[1]) {
      this.playableElement = new ClockPlayer(this);
    }
  }

  override dispose(): void {
    this.playableElement?.stop();
    super.dispose();
  }
}

/** Plays as the test's clock goes. */
class ClockPlayer implements PlayableElement {
  readonly handlesLoopedTrigger = false;
  private position = 0;
  private playingSince: number | undefined;
  private endTimer: ReturnType<typeof setTimeout> | undefined;
  private onEnded: (() => void) | undefined;

  constructor(private readonly clip: TestClip) {}

  getCurrentTime(): number {
    // While paused, the fallback makes this 0. Played for 3 seconds from position 6, a clip of 8
    // seconds is at 9, or at 1 if it loops.
    const played = (Date.now() - (this.playingSince ?? Date.now())) / 1000;
    const time = this.position + played;
    return this.clip.isLoop ? time % this.clip.seconds : time;
  }

  setCurrentTime(seconds: number): void {
    const wasPlaying = !this.isPaused();
    // `pause` writes the position, so it has to come before the new one is set; playing again then
    // times the end from there.
    this.pause();
    this.position = seconds;
    if (wasPlaying) {
      this.play();
    }
  }

  getDuration(): number {
    return this.clip.seconds;
  }

  isPaused(): boolean {
    return this.playingSince === undefined;
  }

  play(): void {
    if (this.clip.isBroken) {
      throw new Error('The medium is broken.');
    }
    // Banks the time played so far and clears the old timer, so a second `play` neither loses time
    // nor ends twice.
    this.pause();
    this.playingSince = Date.now();
    if (!this.clip.isLoop) {
      // From position 3 in a clip of 8 seconds, 5000 milliseconds remain.
      const remaining = (this.clip.seconds - this.position) * 1000;
      this.endTimer = setTimeout(() => {
        this.pause();
        this.onEnded?.();
      }, remaining);
    }
  }

  pause(): void {
    // The time has to be read while `playingSince` is still set, or the stretch just played would
    // be lost.
    this.position = this.getCurrentTime();
    this.playingSince = undefined;
    clearTimeout(this.endTimer);
  }

  stop(): void {
    this.pause();
    this.position = 0;
  }

  listenIsReadyEvent(listener: () => void): void {
    listener();
  }

  unlistenIsReadyEvent(): void {}

  listenToEndedEvent(listener: () => void): void {
    this.onEnded = listener;
  }

  unlistenToEndedEvent(): void {
    this.onEnded = undefined;
  }
}
