import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ButtonStyleComponent } from '../../../views/controls/button-style-component';

/** The large button on a video at rest. The video's view takes the click. */
@Component({
  selector: 'korvel-play-button',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (buttonsDisplayed) {
      <img #buttonDiv src="assets/images/play-icon.svg" alt="play" draggable="false" />
    }
  `,
  styles: `
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: contain;
    }
  `,
})
export class PlayButtonComponent extends ButtonStyleComponent {
  /** A press neither brings the controls back nor counts as activity. */
  protected override onPointerDown(): void {}
}
