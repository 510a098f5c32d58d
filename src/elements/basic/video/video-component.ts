/*
 * Shows a Video model in a media element and decides what that element displays at rest: a poster,
 * a frame of the film or its last image. followElement ties the view to the model; from then on,
 * changes of state, position or idle image can lead to _showPoster, which may load the medium
 * again and so bring onLoaded back. loadingState tells the first load of a source from such
 * repeats, and isDisplayingLastFrame holds off the idle image after an end. Separately, a press
 * that reveals temporary controls swallows its own tap.
 */
import { ChangeDetectionStrategy, Component, ViewChild } from '@angular/core';
import { EShowControlsBehavior } from '../../../behaviors/media/playable-behavior';
import { ELoadingState, EPlayableState } from '../../../behaviors/shared/enumerations';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { Platform } from '../../../core/platform/platform';
import { Time } from '../../../core/values/time';
import { RegisterComponent } from '../../../views/base/component-registry';
import { MediaControlsComponent } from '../../../views/controls/media-controls-component';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import { MediaErrorComponent } from '../../../views/shared/media-error-component';
import { MediaComponentBase } from '../shared/media-component-base';
import { PlayButtonComponent } from './play-button-component';
import { EBehaviorWhenEnded, Video } from './video';

/** The cause for showing or hiding the controls. */
enum ELocationForControlVisibility {
  Bar,
  Touch,
  PlayableState,
  ShowControlsBehavior,
}

const defaultVideo = 'assets/defaultAssets/DefaultVideo.mp4';
/** Milliseconds from a press that reveals the controls, in which its tap does nothing else. */
const revealDuration = 250;

@RegisterComponent({ model: Video })
@Component({
  selector: 'korvel-video',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaControlsComponent, MediaErrorComponent, PlayButtonComponent],
  templateUrl: './video-component.html',
  styleUrl: '../shared/media.css',
  styles: `
    .play-button-container {
      position: absolute;
      inset: 0;
      width: min(35%, 300px);
      height: min(35%, 300px);
      margin: auto;
      -webkit-tap-highlight-color: transparent;
    }
  `,
})
export class VideoComponent extends MediaComponentBase<Video> {
  @ViewChild('mediaControls') private mediaControls?: MediaControlsComponent;

  /**
   * Set by a press while the controls are hidden; cleared by the tap it swallows, by the timer or
   * by the teardown.
   */
  private ignoreNextTap = false;
  private isDisplayingLastFrame = false;
  private revealTimer: ReturnType<typeof setTimeout> | undefined;

  override onPointerDown(): void {
    // The strict comparison with false matters: without a controls component the value is
    // undefined, and the tap must then go through.
    if (this.isPlaying && this.hidesControls && this.mediaControls?.buttonsDisplayed === false) {
      this.ignoreNextTap = true;
      clearTimeout(this.revealTimer);
      // A tap 100 ms after the press is swallowed. After 400 ms the flag is down again, so a long
      // press can't cost the visitor a later tap.
      this.revealTimer = setTimeout(() => (this.ignoreNextTap = false), revealDuration);
    }
  }

  override onTap(event: GestureEvent, bubbling?: boolean): void {
    if (this.isPlaying && this.ignoreNextTap) {
      this.ignoreNextTap = false;
      event.stopPropagation();
    } else {
      super.onTap(event, bubbling);
    }
  }

  protected override needsTapHandler(): boolean {
    // Temporary controls need the handler even where the base class sees no use for one, because
    // onTap has to catch the revealing tap.
    return super.needsTapHandler() || this.hidesControls;
  }

  protected override followElement(video: Video): void {
    const { subscriptions } = this;
    // Before the model listens: it may start the video again, and the idle image would cut that off.
    subscriptions.listen(this.media, 'ended', () => this.onEnded());
    super.followElement(video);
    subscriptions.watch(video, 'playableState', () => {
      this._changeVisibilityControls(ELocationForControlVisibility.PlayableState);
      // At an end with the last image the flag is already set and the state turns to STOPPED, so
      // it stays and the next line does nothing. Another state drops it, and the following stop
      // brings the idle image.
      this.isDisplayingLastFrame &&= this.isStopped;
      this.showPosterWhenIdle();
    });
    for (const name of ['showControls', 'showControlsBehavior']) {
      subscriptions.watch(video, name, () => this.needsGestureChangedCallback());
    }
    subscriptions.watch(video, 'showControlsBehavior', () => {
      this._changeVisibilityControls(ELocationForControlVisibility.ShowControlsBehavior);
    });
    for (const name of ['idleImageType', 'initialView', 'generatedPosterFrameUri']) {
      subscriptions.watch(video, name, () => this.showPosterWhenIdle());
    }
    // After an end the state can already be STOPPED, so a further stop shows itself by the
    // position going back to zero. That is the sign to give up the last frame.
    subscriptions.watch(video, 'currentTime', () => {
      if (this.isAtStart && this.isDisplayingLastFrame && this.isStopped) {
        this.isDisplayingLastFrame = false;
        this._showPoster();
      }
    });
    // The teardown stops the timer and resets both flags, so that nothing from this element
    // carries over to the next one.
    subscriptions.add(() => {
      clearTimeout(this.revealTimer);
      this.ignoreNextTap = this.isDisplayingLastFrame = false;
    });
    this._showPoster();
  }

  protected override onSourceChanged(): void {
    // Must come before the new load ends, or onLoaded would take it for a repeat and skip the
    // automatic start.
    this.loadingState = ELoadingState.Unloaded;
    this.isDisplayingLastFrame = false;
    // _showPoster returns early when there is no source, and would then leave the poster of the
    // former one in place.
    this.media.removeAttribute('poster');
    this._showPoster();
  }

  /** Every idle image and every new address loads the video again. */
  protected onLoaded(): void {
    if (this.loadingState !== ELoadingState.Loaded) {
      this.loadingState = ELoadingState.Loaded;
      if (!this.startLoadedMedium(this.element.canAutoplay)) {
        // This loads the medium a second time. The state is Loaded by now, so the next onLoaded
        // takes the other branch and the two don't call each other forever.
        this._showPoster();
      }
      this.changeDetector.detectChanges();
    } else if (this.isPlaying && this.media.paused) {
      // Loading again pauses a media element. If the model went on to play in the meantime,
      // playback has to be resumed here.
      this.startLoadedMedium(false);
    }
  }

  protected override getStateAfterError(): ELoadingState {
    return this.element.source === defaultVideo ? ELoadingState.Loaded : super.getStateAfterError();
  }

  private get isStopped(): boolean {
    return this.element.playableState === EPlayableState.STOPPED;
  }

  private get isAtStart(): boolean {
    // Compares whole seconds, so a position of 0.2 still counts as the start.
    return this.element.currentTime.totalIntegerSeconds === 0;
  }

  private get hidesControls(): boolean {
    const { showControls, showControlsBehavior } = this.element;
    return showControls && showControlsBehavior === EShowControlsBehavior.Temporary;
  }

  private onEnded(): void {
    const video = this.element;
    // A loop goes on by itself, and at position zero there is nothing to set back.
    if (this.isAtStart || video.isLoop) {
      return;
    }
    if (video.behaviorWhenEnded === EBehaviorWhenEnded.ShowLastImage) {
      this.isDisplayingLastFrame = true;
    } else {
      video.currentTime = Time.Zero;
      // The model hears of the end after this view and may not be STOPPED yet, so
      // showPosterWhenIdle could refuse; the poster is asked for directly.
      this._showPoster();
    }
  }

  private _changeVisibilityControls(location: ELocationForControlVisibility): void {
    if (location !== ELocationForControlVisibility.Bar) {
      // Hiding takes a change of state to playing with temporary controls. A change of
      // showControlsBehavior reports them as visible, even during playback.
      const hides =
        location === ELocationForControlVisibility.PlayableState &&
        this.isPlaying &&
        this.hidesControls;
      this.element.raiseControlsVisibilityChangedEvent(!hides);
    }
  }

  private showPosterWhenIdle(): void {
    if (this.isStopped && !this.isDisplayingLastFrame) {
      this._showPoster();
    }
  }

  /** A video element shows its poster, or the frame that its address names, only after a load. */
  private _showPoster(): void {
    const { source, poster, startupVideoPosition } = this.element;
    if (!source) {
      return;
    }
    const { platform, osVersion } = EnvironmentService;
    /* eslint-disable no-restricted-syntax -- Two web views that can't load a film a second time for a picture. */
    const canReload = !(platform === Platform.BrightSign && osVersion.startsWith('9'));
    // This rules out the frame alone: with a poster, a local file on Tizen is still loaded again.
    const canNameFrame = !(platform === Platform.Tizen && source.startsWith('file:///'));
    /* eslint-enable no-restricted-syntax */
    if (poster) {
      this.media.setAttribute('poster', poster);
    } else {
      this.media.removeAttribute('poster');
    }
    // With source 'film.mp4', position 2 and no poster, the address becomes 'film.mp4#t=2', and
    // the browser rests on that frame. With a poster the plain address is loaded. Where neither is
    // possible, the attribute set above is the sole change.
    if (canReload && (poster || canNameFrame)) {
      // Looking for a frame would take the poster away.
      this.media.src = poster ? source : `${source}#t=${startupVideoPosition}`;
      this.media.load();
    }
  }
}
