import { Directive, type ElementRef, ViewChild } from '@angular/core';
import { MediaElementPlayerAdapter } from '../../../behaviors/media/media-element-player-adapter';
import type { PlayableBehavior } from '../../../behaviors/media/playable-behavior';
import {
  type SourceBehavior,
  getFailedLoadingState,
} from '../../../behaviors/media/source-behavior';
import type { TimelineBehavior } from '../../../behaviors/media/timeline-behavior';
import type { VolumeBehavior } from '../../../behaviors/media/volume-behavior';
import { ELoadingState, EPlayableState } from '../../../behaviors/shared/enumerations';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { LateFile } from '../../../views/shared/late-file';

type Medium = SourceBehavior & PlayableBehavior & VolumeBehavior & TimelineBehavior;

/** The view of a video or a sound. It lends the element marked `#media` to the model as its player. */
@Directive()
export abstract class MediaComponentBase<Model extends Medium> extends AssetComponentBase<Model> {
  protected readonly states = ELoadingState;
  protected loadingState = ELoadingState.Unloaded;

  @ViewChild('media', { static: true }) private mediaReference!: ElementRef<HTMLMediaElement>;

  /** Not bound in the template: the source reads differently after each renewal of its signature. */
  #address: string | undefined;
  /** Whether the model's position is still one in the former medium. */
  #isSourceNew = false;
  readonly #lateFile = new LateFile();

  protected get media(): HTMLMediaElement {
    return this.mediaReference.nativeElement;
  }

  protected get isPlaying(): boolean {
    return this.element.playableState === EPlayableState.PLAYING;
  }

  protected override followElement(element: Model): void {
    const player = new MediaElementPlayerAdapter(this.media, this.changeDetector);
    this.#loadFrom(element.playedUrl ?? element.source);
    element.playableElement = element.mediaVolumeElement = element.mediaTimelineElement = player;
    let source = element.getSourceRelativePath();
    this.subscriptions.watch(element, 'source', () => {
      // The view may be younger than the change that it hears of.
      this.#isSourceNew ||= source !== element.getSourceRelativePath();
      source = element.getSourceRelativePath();
      this.#loadFrom(element.playedUrl ?? element.source);
      this.onSourceChanged();
    });
    this.subscriptions.watch(element, 'playedUrl', () => this.#loadFrom(element.playedUrl));
    this.subscriptions.listen(this.media, 'loadeddata', () => this.#lateFile.stopWaiting());
    this.subscriptions.add(() => {
      this.#lateFile.stopWaiting();
      // An element that has moved already plays in its next view.
      if (element.playableElement === player) {
        element.stop();
        element.playableElement = null;
      }
      element.releaseVolumeElement(player);
      element.releaseTimelineElement(player);
      player.release();
      this.loadingState = ELoadingState.Unloaded;
      this.#address = undefined;
    });
  }

  protected onSourceChanged(): void {}

  /** The event comes later than the start, which may have been taken back since. */
  protected onPlay(): void {
    if (!this.media.paused) {
      this.onPlayed(null);
    }
  }

  protected onPlayed(fromUserActivity: boolean | null): void {
    if (!this.isPlaying) {
      this.element.play(fromUserActivity);
    }
  }

  protected onRewindClicked(): void {
    this.element.rewind(true);
  }

  protected onTogglePlayClicked(): void {
    this.element.togglePlayPause(true);
  }

  protected onError(): void {
    const { element } = this;
    this.loadingState = this.getStateAfterError();
    this.changeDetector.detectChanges();
    if (this.loadingState === ELoadingState.Failed) {
      this.#lateFile.waitFor(this.media);
      element.logMediaError(element.name, String(element.type), this.media.error);
    }
  }

  protected getStateAfterError(): ELoadingState {
    return getFailedLoadingState(this.element.source);
  }

  /** Starts a medium that has just been loaded, if it is meant to play. Tells whether it did. */
  protected startLoadedMedium(isAutoplay: boolean): boolean {
    const { element, isPlaying, media } = this;
    if (isPlaying && media.paused) {
      media.currentTime = this.#isSourceNew ? 0 : element.currentTime.totalSeconds;
    }
    this.#isSourceNew = false;
    const mayPlay = !element.pauseWhenHidden || element.container?.isShown.resultingValue === true;
    const starts = (isAutoplay || isPlaying) && mayPlay;
    if (starts) {
      element.play(null);
    }
    return starts;
  }

  #loadFrom(address: string | undefined): void {
    if (address !== undefined && address !== this.#address) {
      this.media.src = this.#address = address;
    }
  }
}
