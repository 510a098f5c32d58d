/*
 * Keeps an image transparent until the browser reports that it has loaded, and puts an error
 * placeholder beside it when the loading state is `Failed`. The image's own `load` and `error`
 * events drive the state, and both handlers pass through one method that stores it and refreshes
 * the view. A `LateFile` is told of both outcomes, so a picture that failed can still turn up
 * later.
 */
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  Input,
  inject,
} from '@angular/core';
import { ELoadingState } from '../../../behaviors/shared/enumerations';
import type { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { getFailedLoadingState } from '../../../behaviors/media/source-behavior';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { LateFile } from '../../../views/shared/late-file';
import { MediaErrorComponent } from '../../../views/shared/media-error-component';
import { SafePipe } from '../../../views/shared/safe-pipe';

/** A picture that shows once it has loaded, or a placeholder when it cannot be found. */
@Component({
  selector: 'korvel-picture',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaErrorComponent, SafePipe],
  template: `
    <img
      #picture
      class="image"
      alt="Not Found"
      draggable="false"
      [src]="address | safe: 'resourceUrl'"
      [class.shown]="loadingState === states.Loaded && element.container"
      [style.object-fit]="element.getObjectFit()"
      (load)="onLoaded()"
      (error)="onError(picture)"
    />
    @if (loadingState === states.Failed) {
      <media-error class="error-container" [assetName]="element.name" />
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      height: 100%;
    }

    .image {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
      border-radius: inherit;
      opacity: 0;
    }

    .shown {
      opacity: 1;
    }
  `,
})
export class PictureComponent {
  @Input({ required: true }) element!: KorvelElement & FillBehavior;
  @Input({ required: true }) address!: string;

  /**
   * A template reads only members of its component, so the enumeration needs a field here.
   */
  protected readonly states = ELoadingState;
  /** Another address leaves it as it is: the former picture stays until the next one is there. */
  protected loadingState = ELoadingState.Unloaded;

  readonly #changeDetector = inject(ChangeDetectorRef);
  readonly #lateFile = new LateFile();

  protected onLoaded(): void {
    this.#lateFile.stopWaiting();
    this.#show(ELoadingState.Loaded);
  }

  /**
   * The image element stays in the template after a failure, so a later `load` event on it still
   * leads to `onLoaded`, which replaces the failed state.
   */
  protected onError(picture: HTMLImageElement): void {
    this.#lateFile.waitFor(picture);
    // The address decides which state a failure gives, and the placeholder appears for `Failed`
    // alone.
    this.#show(getFailedLoadingState(this.address));
  }

  #show(state: ELoadingState): void {
    this.loadingState = state;
    // Checks the view at once, so the state has to be stored before it.
    this.#changeDetector.detectChanges();
  }
}
