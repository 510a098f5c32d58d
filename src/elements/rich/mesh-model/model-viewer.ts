import '@google/model-viewer';
import type { ModelViewerElement } from '@google/model-viewer';
import { $controls } from '@google/model-viewer/lib/features/controls.js';

/** The library's types lack a member. */
export type Viewer = ModelViewerElement & { rotationPerSecond: string };

/** What the library keeps to itself. */
interface OrbitControls {
  goalSpherical: { radius: number };
  setRadius(radius: number): void;
  adjustOrbit(deltaTheta: number, deltaPhi: number, deltaZoom: number): void;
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

export function prepareViewer(viewer: Viewer): void {
  viewer.inputSensitivity = INPUT_SENSITIVITY;
  const style = document.createElement('style');
  style.textContent = '* { outline: none !important; }';
  viewer.shadowRoot?.append(style);
  zoomByDistanceOnly(viewer);
}

/**
 * The library zooms by distance and field of view together. Limits can't hold the field of view still:
 * it widens the upper one by the shape of the box, and divides by the gap between the two.
 */
function zoomByDistanceOnly(viewer: Viewer): void {
  const controls = (viewer as unknown as Record<symbol, OrbitControls>)[$controls];
  const adjustOrbit = controls.adjustOrbit.bind(controls);
  controls.adjustOrbit = (deltaTheta, deltaPhi, deltaZoom) => {
    adjustOrbit(deltaTheta, deltaPhi, 0);
    controls.setRadius(controls.goalSpherical.radius * Math.exp(deltaZoom * zoomRate));
  };
}

/** How often each address has been given up. */
const failures = new Map<string, number>();

/** The library remembers a failed address for the life of the page; with a new fragment it asks again. */
export function toFreshAddress(address: string): string {
  const count = failures.get(address);
  return count ? `${address}#${count}` : address;
}

export function giveUpAddress(address: string): void {
  failures.set(address, (failures.get(address) ?? 0) + 1);
}
