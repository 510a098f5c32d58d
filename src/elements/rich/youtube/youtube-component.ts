/*
 * Centres the service's player in the element's container and keeps one Playback at work for the
 * current source. followElement starts it, replaces it when the source changes, and has the last
 * one ended together with the view's subscriptions. Size and scale are worked out apart from that,
 * in the style that the template reads.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import { EFillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { Playback } from './playback';
import { YouTubeModel } from './youtube';

/** The size of a player that is stretched, and the shape of every other. */
const base = { width: 640, height: 360 };

@RegisterComponent({ model: YouTubeModel })
@Component({
  selector: 'korvel-youtube',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InteractiveComponentDirective],
  template: `
    <div class="position-container" interactive-component [element]="element" [component]="this">
      <div #playerBox class="youtube-asset-container" [style]="youtubeContainerCssStyle"></div>
    </div>
    @if (!isContentInteractive) {
      <div class="preventManipulationDiv"></div>
    }
  `,
  styles: `
    .position-container {
      position: relative;
      width: 100%;
      height: 100%;
      overflow: hidden;
    }

    .youtube-asset-container {
      position: absolute;
      top: 50%;
      left: 50%;
    }
  `,
})
export class YoutubeComponent extends AssetComponentBase<YouTubeModel> {
  @ViewChild('playerBox') private playerBox!: ElementRef<HTMLElement>;

  isContentInteractive = true;

  /** The player is laid out at the size of the design and then scaled, so that its controls scale too. */
  protected get youtubeContainerCssStyle(): string {
    const { container, fillBehavior } = this.element;
    const { scale } = this.experienceService;
    const across = (container?.appliedWidth ?? 0) / base.width;
    const down = (container?.appliedHeight ?? 0) / base.height;
    // In a container of 800 by 300, across is 1.25 and down 0.83. Fit takes the smaller, for a
    // player of 533 by 300, and Fill the larger, for 800 by 450, of which the overflow is cut off.
    // Deform keeps 640 by 360 and scales each axis by its own factor.
    const [size, scales] =
      fillBehavior === EFillBehavior.Deform
        ? [1, [across * scale, down * scale]]
        : [(fillBehavior === EFillBehavior.Fill ? Math.max : Math.min)(across, down), [scale]];
    return `width: ${base.width * size}px; height: ${base.height * size}px; transform: translate(-50%, -50%) scale(${scales.join()})`;
  }

  protected override followElement(video: YouTubeModel): void {
    const begin = () => new Playback(video, this.playerBox.nativeElement, this.changeDetector);
    let { source } = video;
    let playback = begin();
    this.subscriptions.watch(video, 'source', () => {
      // A report that leaves the source as it was must not restart the video.
      if (video.source !== source) {
        ({ source } = video);
        // The old one has to end first: its end empties the host, and would take the new player's
        // frame along.
        playback.end();
        playback = begin();
      }
    });
    // Reads the variable only when the view ends, so it reaches the latest playback.
    this.subscriptions.add(() => playback.end());
  }
}
