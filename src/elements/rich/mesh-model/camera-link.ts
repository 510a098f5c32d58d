import { clamp, isNumber, radToDeg } from '../../../core/utils/numbers';
import type { Subscriptions } from '../../../views/base/subscriptions';
import { MeshModel } from './mesh-model';
import type { Viewer } from './model-viewer';

type Camera = [xRotation: number, yRotation: number, zoom: number];

/** The polar angle of a level view. */
const X_PHI_ANGLE = 90;
const automatic = 'auto auto auto';
const limitNames = [
  'minXRotation',
  'maxXRotation',
  'minYRotation',
  'maxYRotation',
  'minZoom',
  'maxZoom',
] as const;

/** Keeps the cameras of model and viewer in step, until the subscriptions end. */
export class CameraLink {
  readonly #model: MeshModel;
  readonly #viewer: Viewer;
  /** Metres at zoom 1; none while no file is loaded. */
  #initialRadius: number | undefined;
  /** The model's camera when it was last exchanged with the viewer. */
  #shown: Camera | undefined;

  constructor(model: MeshModel, viewer: Viewer, subscriptions: Subscriptions) {
    this.#model = model;
    this.#viewer = viewer;
    for (const name of ['xRotation', 'yRotation', 'zoom']) {
      subscriptions.watch(model, name, () => this.#followModel());
    }
    for (const name of limitNames) {
      subscriptions.watch(model, name, () => this.#applyLimits());
    }
    subscriptions.listen<CustomEvent<{ source: string }>>(viewer, 'camera-change', ({ detail }) => {
      if (detail.source === 'user-interaction') {
        this.#followVisitor();
      }
    });
    subscriptions.add(() => (this.#initialRadius = undefined));
  }

  /** Before a file is loaded: what was written for the last one would keep the viewer from framing it. */
  release(): void {
    this.#initialRadius = this.#shown = undefined;
    const viewer = this.#viewer;
    viewer.minCameraOrbit = viewer.maxCameraOrbit = automatic;
    viewer.cameraOrbit = viewer.cameraTarget = automatic;
  }

  /** When the viewer has framed a file. */
  takeOver(): void {
    const viewer = this.#viewer;
    this.#initialRadius = viewer.getCameraOrbit().radius;
    this.#model.initialCameraTarget = viewer.getCameraTarget().toString();
    this.#applyLimits();
    void viewer.updateComplete.then(() => viewer.jumpCameraToGoal());
  }

  get #camera(): Camera {
    return [this.#model.xRotation, this.#model.yRotation, this.#model.zoom];
  }

  get #isModelAhead(): boolean {
    return this.#camera.some((value, index) => value !== this.#shown?.[index]);
  }

  /** None without a file, or when the limits make no sense. At its widest, the azimuth is free. */
  get #limits(): { min: Camera; max: Camera } | undefined {
    const { minXRotation, maxXRotation, minYRotation, maxYRotation, minZoom, maxZoom } =
      this.#model;
    const isSound =
      [...this.#camera, ...limitNames.map((name) => this.#model[name])].every(isNumber) &&
      minXRotation <= maxXRotation &&
      minYRotation <= maxYRotation &&
      minZoom <= maxZoom;
    if (!isSound || !this.#initialRadius) {
      return undefined;
    }
    return {
      min: [
        minXRotation,
        minYRotation > MeshModel.MIN_Y_ROTATION ? minYRotation : -Infinity,
        minZoom,
      ],
      max: [
        maxXRotation,
        maxYRotation < MeshModel.MAX_Y_ROTATION ? maxYRotation : Infinity,
        maxZoom,
      ],
    };
  }

  /** What came from the viewer is not written back: the drag would stick, and lose its glide. */
  #followModel(): void {
    const limits = this.#limits;
    if (limits && this.#isModelAhead) {
      this.#shown = this.#camera;
      this.#viewer.cameraOrbit = this.#toOrbit(limit(this.#camera, limits));
    }
  }

  #followVisitor(): void {
    if (this.#limits && this.#isModelAhead) {
      // An action during the glide, which is told only in the next frame.
      this.#followModel();
    } else if (this.#initialRadius) {
      const { phi, theta, radius } = this.#viewer.getCameraOrbit();
      const moved = [radToDeg(phi) - X_PHI_ANGLE, radToDeg(theta), this.#initialRadius / radius];
      // Rounding is no change that a trigger should tell of.
      const held = this.#camera;
      this.#write(
        moved.map((value, index) =>
          Math.abs(value - held[index]) < 1e-9 ? held[index] : value,
        ) as Camera,
      );
      this.#shown = this.#camera;
    }
  }

  #applyLimits(): void {
    const limits = this.#limits;
    if (limits) {
      const { min, max } = limits;
      // The nearest camera belongs to the largest zoom.
      this.#viewer.minCameraOrbit = this.#toOrbit([min[0], min[1], max[2]]);
      this.#viewer.maxCameraOrbit = this.#toOrbit([max[0], max[1], min[2]]);
      this.#write(limit(this.#camera, limits));
      // An orbit that came together with the limits would still be held to the former ones.
      this.#shown = undefined;
      void this.#viewer.updateComplete.then(() => this.#followModel());
    }
  }

  #write(camera: Camera): void {
    [this.#model.xRotation, this.#model.yRotation, this.#model.zoom] = camera;
  }

  #toOrbit([xRotation, yRotation, zoom]: Camera): string {
    const azimuth = Number.isFinite(yRotation) ? `${yRotation}deg` : yRotation;
    return `${azimuth} ${xRotation + X_PHI_ANGLE}deg ${Number(this.#initialRadius) / zoom}m`;
  }
}

function limit(camera: Camera, { min, max }: { min: Camera; max: Camera }): Camera {
  return camera.map((value, index) => clamp(value, min[index], max[index])) as Camera;
}
