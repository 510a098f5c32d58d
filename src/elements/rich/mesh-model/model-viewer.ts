import '@google/model-viewer';
import type { ModelViewerElement } from '@google/model-viewer';
import { $controls } from '@google/model-viewer/lib/features/controls.js';
import { CachingGLTFLoader } from '@google/model-viewer/lib/three-components/CachingGLTFLoader.js';
import { turnVector } from '../../../core/utils/turn-vector';

/** The library's types lack a member. */
export type Viewer = ModelViewerElement & { rotationPerSecond: string };

/** What the library keeps to itself. */
interface OrbitControls {
  goalSpherical: { radius: number };
  setRadius(radius: number): void;
  adjustOrbit(deltaTheta: number, deltaPhi: number, deltaZoom: number): void;
  /** Of one pointer, in page pixels. */
  handleSinglePointerMove(deltaX: number, deltaY: number): void;
}

const INPUT_SENSITIVITY = 0.1;
/** A notch of the wheel changes the distance by about a quarter. */
const zoomRate = 20;

// Every new viewer reads this, and would else fetch the decoders from the internet.
Object.assign(self, {
  ModelViewerElement: {
    dracoDecoderLocation: new URL('assets/decoders/', document.baseURI).href,
    ktx2TranscoderLocation: new URL('assets/decoders/', document.baseURI).href,
    // This decoder is in the bundle, but off until a script is named.
    meshoptDecoderLocation: 'data:text/javascript,',
  },
});

// The library's cache lasts as long as the page. It would keep a failure, and so never ask again; and it
// would count a model that comes after its viewer has gone as in use, and so never drop it.
const { load } = CachingGLTFLoader.prototype;
CachingGLTFLoader.prototype.load = async function (address, viewer, onProgress) {
  try {
    const model = await load.call(this, address, viewer, onProgress);
    if (!viewer.isConnected) {
      model.dispose();
      model.dispose = () => undefined;
    }
    return model;
  } catch (failure) {
    CachingGLTFLoader.cache.delete(address);
    throw failure;
  }
};

/** @param readOrientation gives the degrees by which the viewer is turned on the page */
export function prepareViewer(viewer: Viewer, readOrientation: () => number): void {
  viewer.inputSensitivity = INPUT_SENSITIVITY;
  const style = document.createElement('style');
  style.textContent = '* { outline: none !important; }';
  viewer.shadowRoot?.append(style);
  const controls = (viewer as unknown as Record<symbol, OrbitControls>)[$controls];
  zoomByDistanceOnly(controls);
  followTurnedPointers(controls, readOrientation);
}

/**
 * The library zooms by distance and field of view together. Limits can't hold the field of view still:
 * it widens the upper one by the shape of the box, and divides by the gap between the two.
 */
function zoomByDistanceOnly(controls: OrbitControls): void {
  const adjustOrbit = controls.adjustOrbit.bind(controls);
  controls.adjustOrbit = (deltaTheta, deltaPhi, deltaZoom) => {
    adjustOrbit(deltaTheta, deltaPhi, 0);
    controls.setRadius(controls.goalSpherical.radius * Math.exp(deltaZoom * zoomRate));
  };
}

/** The library measures along the page, so that a turned model would go another way than the finger. */
function followTurnedPointers(controls: OrbitControls, readOrientation: () => number): void {
  const follow = controls.handleSinglePointerMove.bind(controls);
  controls.handleSinglePointerMove = (deltaX, deltaY) => {
    const { x, y } = turnVector(deltaX, deltaY, -readOrientation());
    follow(x, y);
  };
}
