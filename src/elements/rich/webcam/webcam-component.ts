/*
 * Shows a webcam's picture in a video element and lends that element to the model. followElement()
 * hands it over, offers its current frame for snapshots, and registers the clean-up for when the
 * view lets go of the model. The stream isn't attached here.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import { provideSnapshotPicture } from '../../../runtime/snapshots/snapshot-pictures';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { WebcamModel } from './webcam';

@RegisterComponent({ model: WebcamModel })
@Component({
  selector: 'korvel-webcam',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <video
      #video
      autoplay
      playsinline
      [muted]="true"
      [poster]="element.poster"
      [class.mirroring]="element.mirrored"
      [style.object-fit]="element.getObjectFit()"
    ></video>
  `,
  styles: `
    video {
      display: block;
      width: 100%;
      height: 100%;
    }

    .mirroring {
      transform: scaleX(-1);
    }
  `,
})
export class WebcamComponent extends AssetComponentBase<WebcamModel> {
  @ViewChild('video') private video!: ElementRef<HTMLVideoElement>;

  protected override followElement(webcam: WebcamModel): void {
    const video = this.video.nativeElement;
    webcam.videoElement = video;
    this.subscriptions.add(provideSnapshotPicture(video, () => takeFrame(video)));
    // Clears the reference only if it is still this view's own; otherwise a newer view's video
    // would be lost.
    this.subscriptions.add(() => {
      // The next view of an element that has moved is there before this one goes.
      if (webcam.videoElement === video) {
        webcam.videoElement = undefined;
      }
    });
  }
}

function takeFrame(video: HTMLVideoElement): string | undefined {
  const { videoWidth: width, videoHeight: height } = video;
  // The width is 0 until the video knows its size, and there is no frame to draw.
  if (width === 0) {
    return undefined;
  }
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  // Draws the picture as the camera gives it: mirroring and object-fit are styles and don't reach
  // the canvas.
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  return canvas.toDataURL();
}
