/*
 * Draws the state of a PlayerUpdate over the whole screen: a dialog with progress and a "Cancel"
 * button during a download, and the loading box otherwise. That box also appears when nothing is
 * going on, so the parent has to decide when this component is there at all.
 */
import { A11yModule } from '@angular/cdk/a11y';
import { Component, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressBar } from '@angular/material/progress-bar';
import { LoadingBoxComponent } from '../../../app/loading-box-component';
import type { PlayerUpdate } from './player-update';

/** Covers the screen while an update is looked for or downloaded. */
@Component({
  selector: 'korvel-update-pop-up',
  imports: [A11yModule, LoadingBoxComponent, MatButton, MatProgressBar],
  template: `
    @if (update().isDownloadingUpdate()) {
      <section
        class="screen-sheet"
        role="dialog"
        aria-label="Downloading update"
        cdkTrapFocus
        cdkTrapFocusAutoCapture
      >
        <h2>Downloading update</h2>
        <mat-progress-bar [value]="update().percentage()" />
        <button matButton="outlined" (click)="update().cancelPlayerUpdate()">Cancel</button>
      </section>
    } @else {
      <korvel-loading-box text="Checking for update" />
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      z-index: 900;
      display: grid;
      place-items: center;
      background: rgb(4 11 22 / 65%);
    }
    section {
      display: grid;
      justify-items: center;
      gap: 24px;
      width: min(440px, 90vw);
      padding: 28px 32px;
    }
    h2 {
      margin: 0;
      font-size: 23px;
    }
  `,
})
export class UpdatePopUpComponent {
  /**
   * The template reads the signals of this object directly, so the progress moves without any code
   * here, and "Cancel" calls back into it.
   */
  readonly update = input.required<PlayerUpdate>();
}
