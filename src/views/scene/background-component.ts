/*
 * Fills the box of its owner with a colour, a picture or a looping, muted video, and puts the
 * projected content after it. Everything is derived from the owner each time it is drawn; the only
 * state kept is which source has failed and which film is being tried again. Load and error events
 * change that state and draw anew. A failed picture is reported at once, a failed film after a
 * second try.
 */
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  Input,
} from '@angular/core';
import type { BackgroundOutlineBehavior } from '../../behaviors/appearance/background-outline-behavior';
import { ELoadingState } from '../../behaviors/shared/enumerations';
import type { FillBehavior } from '../../behaviors/appearance/fill-behavior';
import type { VisualEffectsBehavior } from '../../behaviors/appearance/visual-effects-behavior';
import { EBackgroundType } from '../../core/element-json/enumerations';
import { LateFile } from '../shared/late-file';
import { MediaErrorComponent } from '../shared/media-error-component';

type Owner = BackgroundOutlineBehavior & FillBehavior & VisualEffectsBehavior & { name: string };

/** The box of a scene or of the experience: its colour, picture or video, behind what it holds. */
@Component({
  selector: 'korvel-background',
  imports: [MediaErrorComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[style.background]': 'color' },
  template: `
    @if (owner.backgroundType === 'Image') {
      <img
        #picture
        class="background"
        alt=""
        draggable="false"
        [attr.src]="source || null"
        [style]="mediumStyle"
        (load)="onBackgroundLoaded()"
        (error)="onBackgroundError(picture)"
      />
    } @else if (owner.backgroundType === 'Video' && source) {
      <video
        #video
        class="background"
        autoplay
        loop
        playsinline
        [muted]="true"
        [attr.crossorigin]="source === retriedFilm ? 'anonymous' : null"
        [attr.src]="source"
        [style]="mediumStyle"
        (loadeddata)="onBackgroundLoaded()"
        (error)="onFilmError(video)"
      ></video>
    }
    <ng-content />
    @if (backgroundLoadingState === ELoadingState.Failed) {
      <media-error [assetName]="owner.name" />
    }
  `,
  styles: `
    :host,
    .background {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
    }
  `,
})
export class BackgroundComponent {
  @Input({ required: true }) owner!: Owner;

  /**
   * Templates see only members of their component, so the enumeration has to be one.
   */
  protected readonly ELoadingState = ELoadingState;
  /**
   * The address of the film on its second try. While it equals the source, the video carries the
   * crossorigin attribute.
   */
  protected retriedFilm: string | undefined;
  readonly #changeDetector = inject(ChangeDetectorRef);
  readonly #lateFile = new LateFile();
  #failedSource: string | undefined;

  /**
   * Undefined for a picture or video, so that a colour the owner still holds isn't drawn behind
   * it.
   */
  protected get color(): string | undefined {
    const { backgroundType, backgroundColor } = this.owner;
    return backgroundType === EBackgroundType.Color ? backgroundColor?.toString() : undefined;
  }

  /** The address of the picture or video; empty when there is none. */
  protected get source(): string {
    const { backgroundType, backgroundImage, backgroundVideo } = this.owner;
    if (backgroundType === EBackgroundType.Image) {
      return backgroundImage?.toString() ?? '';
    }
    return backgroundType === EBackgroundType.Video ? (backgroundVideo?.toString() ?? '') : '';
  }

  /** A failure holds only for the source that failed. */
  protected get backgroundLoadingState(): ELoadingState {
    // Reading this also forgets a failure that no longer applies. When A has failed and B was
    // shown since, going back to A counts as a new attempt and not as a failure.
    const { source } = this;
    if (source !== this.#failedSource) {
      this.#failedSource = undefined;
      return source ? ELoadingState.Unloaded : ELoadingState.Empty;
    }
    return ELoadingState.Failed;
  }

  /**
   * Only a medium that has a source and hasn't failed is opaque. There is no separate state for a
   * loaded one: it stays Unloaded, and so visible.
   */
  protected get mediumStyle(): Record<string, unknown> {
    return {
      'object-fit': this.owner.getObjectFit(),
      filter: this.owner.filter,
      opacity: this.backgroundLoadingState === ELoadingState.Unloaded ? 1 : 0,
    };
  }

  /**
   * A load can follow a failure, as the late file is still being waited for. Then the error
   * message has to go and the medium to reappear.
   */
  protected onBackgroundLoaded(): void {
    this.#lateFile.stopWaiting();
    if (this.#failedSource !== undefined) {
      this.#failedSource = undefined;
      this.#changeDetector.detectChanges();
    }
  }

  /**
   * Firefox asks the service worker for a film of another host only on the second try, which packaged players
   * and some hosts refuse.
   */
  protected onFilmError(film: HTMLVideoElement): void {
    // The first error of a film stores its address and loads it again; the second finds that
    // address and is reported. Clearing it lets a later error start over with a new try. A film
    // already replaced isn't tried again.
    if (this.retriedFilm === this.source || this.isReplaced(film)) {
      this.retriedFilm = undefined;
      this.onBackgroundError(film);
    } else {
      this.retriedFilm = this.source;
      // Has to run before the loading, as it puts the crossorigin attribute on the element that
      // the second request needs.
      this.#changeDetector.detectChanges();
      film.load();
      this.#lateFile.waitFor(film);
    }
  }

  protected onBackgroundError(medium: HTMLElement): void {
    // An error of a replaced medium says nothing about the present source, so it isn't recorded.
    // Having no source is never stored as a failure either.
    if (!this.isReplaced(medium)) {
      this.#lateFile.waitFor(medium);
      this.#failedSource = this.source || undefined;
    }
    this.#changeDetector.detectChanges();
  }

  /** Whether another one takes its place in this very frame. */
  private isReplaced(medium: HTMLElement): boolean {
    // Reads the attribute as it was written; the src property would give the resolved address,
    // which can differ from the source.
    return medium.getAttribute('src') !== this.source;
  }
}
