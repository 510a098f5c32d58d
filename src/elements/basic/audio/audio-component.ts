/*
 * Shows an Audio element as a hidden native tag with a control bar of its own. The template hands
 * autoplay, loop and volume from the model to the tag, and the tag's events call the handlers of
 * the component. The loading state decides what stands beside the tag: the bar once the sound is
 * loaded, the error placeholder after a failure, and nothing before that.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ELoadingState } from '../../../behaviors/shared/enumerations';
import { RegisterComponent } from '../../../views/base/component-registry';
import { MediaControlsComponent } from '../../../views/controls/media-controls-component';
import { MediaErrorComponent } from '../../../views/shared/media-error-component';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { MediaComponentBase } from '../shared/media-component-base';
import { Audio } from './audio';

/**
 * The bar is lifted by a third of the container's height: a height of 300 sends -100 through the
 * scale pipe.
 */
@RegisterComponent({ model: Audio })
@Component({
  selector: 'korvel-audio',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaControlsComponent, MediaErrorComponent, ScalePipe],
  template: `
    <audio
      #media
      class="medium"
      controls="true"
      crossorigin="anonymous"
      [class.loaded]="loadingState === states.Loaded"
      [autoplay]="element.canAutoplay"
      [loop]="element.isLoop"
      [volume]="element.volume"
      [muted]="element.volume === 0"
      (play)="onPlay()"
      (loadeddata)="onLoaded()"
      (error)="onError()"
    >
      Your browser does not support the <code>audio</code> element.
    </audio>
    @if (loadingState === states.Loaded) {
      @let height = element.container?.appliedHeight ?? 0;
      <div
        class="controls-container"
        [style.top]="-height / 3 | scale: 'px' : experienceService.scale"
      >
        <korvel-media-controls
          forceDisplayControls="true"
          [component]="this"
          (rewind)="onRewindClicked()"
          (togglePlay)="onTogglePlayClicked()"
        />
      </div>
    } @else if (loadingState === states.Failed) {
      <media-error [assetName]="element.name" />
    }
  `,
  styleUrl: '../shared/media.css',
  styles: `
    /* Its own buttons would work past the model, by the Tab key too. */
    audio {
      visibility: hidden;
    }
  `,
})
export class AudioComponent extends MediaComponentBase<Audio> {
  protected onLoaded(): void {
    this.loadingState = ELoadingState.Loaded;
    // Renders at once, so that the bar is already in place when the sound starts in the next step.
    this.changeDetector.detectChanges();
    this.startLoadedMedium(this.element.isAutoplay);
  }
}
