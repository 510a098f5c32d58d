import OlMap from 'ol/Map.js';
import View from 'ol/View.js';
import Attribution from 'ol/control/Attribution.js';
import DoubleClickZoom from 'ol/interaction/DoubleClickZoom.js';
import DragPan from 'ol/interaction/DragPan.js';
import MouseWheelZoom from 'ol/interaction/MouseWheelZoom.js';
import PinchZoom from 'ol/interaction/PinchZoom.js';
import TileLayer from 'ol/layer/Tile.js';
import { fromLonLat, toLonLat, transformExtent } from 'ol/proj.js';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { LoggerService } from '../../../core/logging/logger-service';
import type { Boundary } from './map-collection';
import type { Tiles } from './tile-sources';

/** In degrees. */
export type Place = [longitude: number, latitude: number];

export interface ViewLimits {
  minZoom: number;
  maxZoom: number;
  /** The whole viewport stays inside. */
  extent?: Boundary;
}

/** What the library keeps to itself. */
interface PointerTracker {
  activePointers_: PointerEvent[];
  updateActivePointers_(event: PointerEvent): void;
}

const interactionsOfGestures = {
  pan: [DragPan],
  zoom: [PinchZoom, MouseWheelZoom],
  doubleTap: [DoubleClickZoom],
};

/** The map library, in degrees and zoom levels. */
export class RendererMap {
  readonly #map: OlMap;
  #hasMoved = false;
  #isDisposed = false;

  constructor(target: HTMLElement) {
    const map = new OlMap({
      interactions: [],
      controls: [new Attribution({ collapsible: false })],
    });
    this.#map = map;
    map.getEventPixel = (event) => toOwnPixel(target, event as MouseEvent);
    map.on('error', (event) => logFailure((event as { error?: unknown }).error));
    // The first move comes with the second frame, which nothing asks for while there are no tiles.
    map.once('movestart', () => (this.#hasMoved = true));
    this.onDrawn(() => this.#hasMoved || map.render());
    // While a view is first drawn, the boxes around it have no size yet.
    queueMicrotask(() => {
      if (!this.#isDisposed) {
        this.#attach(target);
      }
    });
  }

  /** None unless both coordinates are numbers. */
  get center(): Place | undefined {
    const center = this.#view.getCenter();
    return center?.every(Number.isFinite) ? (toLonLat(center) as Place) : undefined;
  }

  set center(place: Place) {
    this.#view.setCenter(fromLonLat(place));
  }

  get zoom(): number {
    return this.#view.getZoom() ?? NaN;
  }

  set zoom(zoom: number) {
    this.#view.setZoom(zoom);
  }

  /** Whether a gesture, or the animation that follows one, is under way. */
  get isManipulated(): boolean {
    return this.#view.getInteracting() || this.#view.getAnimating();
  }

  get #view(): View {
    return this.#map.getView();
  }

  onMove(start: () => void, end: () => void): void {
    this.#map.on('movestart', start);
    this.#map.on('moveend', end);
  }

  onDrawn(listener: () => unknown): void {
    this.#map.on('postrender', ({ frameState }) => void (frameState && listener()));
  }

  setView(center: Place, zoom: number, { minZoom, maxZoom, extent }: ViewLimits): void {
    this.#map.setView(
      new View({
        center: fromLonLat(center),
        zoom,
        minZoom,
        // The library rounds the range down to whole levels: from just above 1 to 10 would end at 9.
        maxZoom: maxZoom + 1e-9,
        extent: extent && project(extent),
      }),
    );
  }

  setTiles({ source, preload }: Tiles): void {
    this.#removeTiles();
    source.on('change', () => {
      if (source.getState() === 'error') {
        logFailure('The tile service has refused the request.');
      }
    });
    this.#map.addLayer(new TileLayer({ source, preload }));
  }

  allow(gesture: keyof typeof interactionsOfGestures, isAllowed: boolean): void {
    const interactions = this.#map.getInteractions();
    for (const Kind of interactionsOfGestures[gesture]) {
      const held = interactions.getArray().find((interaction) => interaction instanceof Kind);
      if (isAllowed && !held) {
        interactions.push(new Kind());
      } else if (!isAllowed && held) {
        interactions.remove(held);
        held.dispose();
        // It would never tell of the end of a gesture that it is in.
        this.#view.endInteraction();
      }
    }
  }

  /** In the map's own axes; none while it is not drawn. */
  getPixel(place: Place): number[] | null {
    return this.#map.getPixelFromCoordinate(fromLonLat(place), { wrapX: true });
  }

  /** None while the map has no size. */
  getZoomToFit(boundary: Boundary): number | undefined {
    const size = this.#map.getSize();
    return size?.every(Boolean)
      ? this.#view.getZoomForResolution(this.#view.getResolutionForExtent(project(boundary), size))
      : undefined;
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#view.cancelAnimations();
    this.#removeTiles();
    this.#map.dispose();
  }

  #attach(target: HTMLElement): void {
    this.#map.setTarget(target);
    if (EnvironmentService.traits.reportsFingersTwice) {
      trackOnePointerType(this.#map);
    }
  }

  #removeTiles(): void {
    for (const layer of this.#map.getAllLayers()) {
      this.#map.removeLayer(layer);
      layer.getSource()?.dispose();
      layer.dispose();
    }
  }
}

function project(boundary: Boundary): number[] {
  return transformExtent(boundary, 'EPSG:4326', 'EPSG:3857');
}

/** The addresses of tiles carry the token in their query. */
function logFailure(failure: unknown): void {
  LoggerService.error('player', 'Map renderer: ', String(failure).replace(/\?\S+/g, ''));
}

/** The library measures against the upright box around the map, which is wrong once that is turned. */
function toOwnPixel(target: HTMLElement, { clientX, clientY }: MouseEvent): number[] {
  let toPage = new DOMMatrix();
  for (let node: Element | null = target; node; node = node.parentElement) {
    toPage = new DOMMatrix(getComputedStyle(node).transform).multiply(toPage);
  }
  const { left, top, width, height } = target.getBoundingClientRect();
  const fromMiddle = new DOMMatrix([toPage.a, toPage.b, toPage.c, toPage.d, 0, 0])
    .inverse()
    .transformPoint({ x: clientX - left - width / 2, y: clientY - top - height / 2 });
  return [fromMiddle.x + target.offsetWidth / 2, fromMiddle.y + target.offsetHeight / 2];
}

/** The mouse as which a finger is reported too would count as a second finger. */
function trackOnePointerType(map: OlMap): void {
  const tracker = (map as unknown as { mapBrowserEventHandler_: PointerTracker })
    .mapBrowserEventHandler_;
  const track = tracker.updateActivePointers_.bind(tracker);
  tracker.updateActivePointers_ = (event) => {
    if ((tracker.activePointers_.at(0) ?? event).pointerType === event.pointerType) {
      track(event);
    }
  };
}
