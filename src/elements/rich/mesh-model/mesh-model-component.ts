/*
 * Shows a 3D model in a viewer element and carries its loading, animation and rotation between
 * that viewer and the model. #load hands over an address, and the viewer answers with an event: a
 * load leads to #onLoaded, which fills the lists of the model, lets the camera link take over and
 * may start playing, while an error leads to waiting for a late file and trying again. #address
 * holds what is currently wanted; repeated requests and overtaken retries are recognized by
 * comparing with it. followElement has to set up the player and camera link before the first
 * #load, since loading uses both.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  ViewChild,
} from '@angular/core';
import { MeshModelPlayerAdapter } from '../../../behaviors/media/mesh-model-player-adapter';
import { getFailedLoadingState } from '../../../behaviors/media/source-behavior';
import { ELoadingState, EPlayableState } from '../../../behaviors/shared/enumerations';
import { provideSnapshotPicture } from '../../../runtime/snapshots/snapshot-pictures';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { MeshModelControlsComponent } from '../../../views/controls/mesh-model-controls-component';
import { NonPannableDirective } from '../../../views/gestures/non-pannable-directive';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { LateFile } from '../../../views/shared/late-file';
import { MediaErrorComponent } from '../../../views/shared/media-error-component';
import { CameraLink } from './camera-link';
import { MeshModel } from './mesh-model';
import { type Viewer, prepareViewer } from './model-viewer';

const ORBIT_SENSITIVITY_MULTIPLIER = 40;

@RegisterComponent({ model: MeshModel })
@Component({
  selector: 'korvel-mesh-model',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    InteractiveComponentDirective,
    MediaErrorComponent,
    MeshModelControlsComponent,
    NonPannableDirective,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mesh-model-component.html',
  styles: `
    :host {
      position: relative;
    }

    model-viewer {
      width: 100%;
      height: 100%;
    }

    model-viewer:not(.loaded) {
      position: absolute;
      opacity: 0;
    }
  `,
})
export class MeshModelComponent extends AssetComponentBase<MeshModel> {
  isContentInteractive = true;
  loadingState = ELoadingState.Unloaded;

  #viewer!: Viewer;
  #player!: MeshModelPlayerAdapter;
  #camera!: CameraLink;
  /** Of the file that is shown or on its way. */
  #address: string | undefined;
  readonly #lateFile = new LateFile();

  protected get orbitSensitivity(): number {
    // The default soft move speed of 0.25 gives a sensitivity of 10.
    return this.element.softMoveSpeed * ORBIT_SENSITIVITY_MULTIPLIER;
  }

  /**
   * As a static query it is resolved before change detection first runs. The orientation is passed
   * as a function, so it can be read at the time it is needed instead of being fixed here.
   */
  @ViewChild('viewer', { static: true })
  protected set viewerReference({ nativeElement }: ElementRef<Viewer>) {
    this.#viewer = nativeElement;
    prepareViewer(
      nativeElement,
      () =>
        (this.element.container?.orientation.resultingValue ?? 0) +
        this.experienceService.orientation,
    );
  }

  protected onResetCameraClicked(): void {
    this.element.resetCamera();
  }

  protected override followElement(model: MeshModel): void {
    const { subscriptions } = this;
    const viewer = this.#viewer;
    // The viewer also tells of a load that another has overtaken, and of an animation that has faded out.
    subscriptions.listen<CustomEvent<{ url: string }>>(viewer, 'load', (event) =>
      event.detail.url === viewer.src ? this.#onLoaded() : event.stopImmediatePropagation(),
    );
    subscriptions.listen(viewer, 'finished', (event) =>
      viewer.currentTime < viewer.duration
        ? event.stopImmediatePropagation()
        : this.#onAnimationFinished(),
    );
    subscriptions.listen(viewer, 'error', () => this.#onError());

    // Made after the listeners above, because stopImmediatePropagation withholds an event only
    // from listeners that were added later.
    const player = new MeshModelPlayerAdapter(viewer, model);
    this.#player = model.playableElement = player;
    this.#camera = new CameraLink(model, viewer, subscriptions);
    subscriptions.watch(model, 'source', () => this.#load());
    subscriptions.watch(model, 'playedUrl', () => this.#load());
    subscriptions.watch(model, 'speed', () => this.#applySpeeds());
    subscriptions.watch(model, 'autoRotateSpeed', () => this.#applySpeeds());
    // Offers a picture only once the file is loaded; before that there is nothing worth capturing.
    subscriptions.add(
      provideSnapshotPicture(viewer, () =>
        this.loadingState === ELoadingState.Loaded ? viewer.toDataURL() : undefined,
      ),
    );
    subscriptions.add(() => {
      this.#lateFile.stopWaiting();
      // With the address cleared, a retry still waiting in #loadAgain finds that it is no longer
      // wanted.
      this.#address = undefined;
      // The next view of an element that has moved is there before this one goes.
      if (model.playableElement === player) {
        model.playableElement = null;
      }
    });
    // Gives the viewer a defined speed from the start, as #applySpeeds writes none when the
    // model's is 0.
    viewer.rotationPerSecond = `${MeshModel.DEFAULT_AUTO_ROTATE_SPEED}deg`;
    this.#load();
  }

  #load(): void {
    const address = this.element.playedUrl || this.element.source;
    // Both source and playedUrl are watched, and a change of one need not change the address that
    // results. Loading the same file again would throw away the camera.
    if (address === this.#address) {
      return;
    }
    this.#address = address;
    this.#lateFile.stopWaiting();
    // Has to happen before the new address is set, so that the viewer frames the file without the
    // former orbit and limits.
    this.#camera.release();
    this.#viewer.src = address || null;
    // Without an address nothing is on its way, so the state is Empty and the player does not
    // count as loading.
    this.#show(address ? ELoadingState.Unloaded : ELoadingState.Empty);
  }

  #onLoaded(): void {
    const model = this.element;
    // Filled before the decision about autoplay below, which depends on whether the file has
    // animations.
    model.animations = this.#viewer.availableAnimations;
    model.materialVariants = this.#viewer.availableVariants;
    this.#camera.takeOver();
    this.#applySpeeds();
    this.#show(ELoadingState.Loaded);
    // Plays a file that has animations if autoplay is possible, and also carries on when the model
    // was already in the playing state as the file arrived.
    const isToPlay =
      (model.canAutoplay && model.animations.length > 0) ||
      model.playableState === EPlayableState.PLAYING;
    // A model that pauses when hidden starts only if its container is shown.
    if (isToPlay && (!model.pauseWhenHidden || model.container?.isShown.resultingValue)) {
      model.play(null);
    }
  }

  /** The adapter tells the model, and the viewer logs the cause. */
  #onError(): void {
    const address = this.#address;
    this.#show(getFailedLoadingState(address));
    if (address) {
      // The address is captured, so the retry can tell whether the model has moved on to another
      // file meanwhile.
      this.#lateFile.await(address, () => void this.#loadAgain(address));
    }
  }

  /** The viewer looks only at an address that differs from the last one. */
  async #loadAgain(address: string): Promise<void> {
    this.#viewer.src = null;
    // The viewer has to process the null first; otherwise both assignments would merge into one
    // update without a change.
    await this.#viewer.updateComplete;
    // If #load has set another address during the wait, that one must not be replaced.
    if (address === this.#address) {
      this.#viewer.src = address;
    }
  }

  #onAnimationFinished(): void {
    const model = this.element;
    if (model.isLoop) {
      model.raiseLooped();
      model.notifyAutoscroll('looped');
      // Checked after the two notifications, since what reacts to them may have paused or stopped
      // the model.
      if (model.playableState === EPlayableState.PLAYING) {
        this.#player.play();
      }
    }
  }

  /** A rotation speed of 0 leaves the last one in place. */
  #applySpeeds(): void {
    const { speed, autoRotateSpeed } = this.element;
    // A speed of 0 is treated like a missing one and plays at normal rate.
    this.#viewer.timeScale = speed || 1;
    if (autoRotateSpeed) {
      this.#viewer.rotationPerSecond = `${autoRotateSpeed}deg`;
    }
  }

  #show(state: ELoadingState): void {
    this.loadingState = state;
    // Only Unloaded counts as loading. The player is told before the view is refreshed, so the
    // template is drawn with both in agreement.
    this.#player.isLoading = state === ELoadingState.Unloaded;
    this.changeDetector.detectChanges();
  }
}
