/*
 * Turns clicks and slider moves into changes of a playing element. Rewinding and playing go out
 * through outputs for the view to carry out, while a new time is written to the element directly
 * and the volume pop-up is state of the bar alone.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output } from '@angular/core';
import type { PlayableBehavior } from '../../behaviors/media/playable-behavior';
import type { TimelineBehavior } from '../../behaviors/media/timeline-behavior';
import type { VolumeBehavior } from '../../behaviors/media/volume-behavior';
import { Time } from '../../core/values/time';
import { ControlsComponent, type StyledElement } from './controls-component';
import { SliderControlsComponent } from './slider-controls-component';

type Medium = StyledElement & PlayableBehavior & TimelineBehavior & VolumeBehavior;

/** The bar of videos and sounds. */
@Component({
  selector: 'korvel-media-controls',
  imports: [SliderControlsComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  templateUrl: 'media-controls-component.html',
  styleUrls: ['controls.css', 'media-controls-component.css'],
})
export class MediaControlsComponent extends ControlsComponent<Medium> {
  @Output() readonly rewind = new EventEmitter<void>();
  @Output() readonly togglePlay = new EventEmitter<void>();

  protected volumeSliderShown = false;

  /** From 0, which is silence, to 3. */
  protected get volumeLevel(): number {
    // Counts the thresholds that are reached: 0.5 passes the first two and gives 2, while 0.32
    // gives 1.
    const { volume } = this.element;
    return [volume > 0, volume >= 0.33, volume >= 0.66].filter(Boolean).length;
  }

  protected override followElement(): void {
    super.followElement();
    this.followStyle(this.element, [
      'rewindButtonIcon',
      'playButtonIcon',
      'pauseButtonIcon',
      'muteIcon',
      'volumeLevel1Icon',
      'volumeLevel2Icon',
      'volumeLevel3Icon',
      'trackingBarFontColor',
    ]);
  }

  protected onTogglePlayClicked(click: Event): void {
    this.emitClick(click, this.togglePlay);
    // The listeners have run by the time emit returns, so this draws the new state at once.
    this.changeDetector.detectChanges();
  }

  protected onVolumeClicked(click: Event): void {
    click.stopImmediatePropagation();
    this.volumeSliderShown = !this.volumeSliderShown;
    this.changeDetector.detectChanges();
  }

  protected onTimelineChanged(seconds: number): void {
    // The time is set first, so that whoever hears of the move reads the new one.
    this.element.currentTime = Time.convertFrom(seconds);
    this.element.raiseTimelineMoved();
  }

  protected getCurrentTimeAndDurationString(): string {
    const { currentTime, duration } = this.element;
    // The duration decides for both times, so they keep the same form: 65 of 200 seconds give
    // 01:05/03:20.
    const start = duration.totalSeconds < 3600 ? 'hh:'.length : 0;
    return [currentTime, duration].map((time) => time.toString(true).slice(start)).join('/');
  }
}
