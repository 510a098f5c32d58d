/*
 * Couples the viewport of the map model with the renderer in both directions. Changes of the model
 * go to the renderer through #followModel, and the end of a move brings the renderer's centre and
 * zoom back through #writeBack. The zoom and centre last exchanged are remembered, which tells
 * whether the model has since been given something newer that a finished move must not overwrite.
 * Moves that end shortly after a resize of the window are not written back.
 */
import { LoggerService } from '../../../core/logging/logger-service';
import { Latitude } from '../../../core/values/coordinates';
import type { Subscriptions } from '../../../views/base/subscriptions';
import { type Boundary, MapCollection } from './map-collection';
import type { Place, RendererMap, ViewLimits } from './renderer-map';

/** Degrees; less is rounding. */
const COORDINATE_CHANGE_VALUE_THRESHOLD = 0.00001;
/** Milliseconds after a resize of the window in which moves are not the visitor's. */
const RESIZED_WINDOW_TIMEOUT_DURATION = 1000;

const limitNames = [
  'minZoom',
  'maxZoom',
  'longitudeTopLeftBoundary',
  'latitudeTopLeftBoundary',
  'longitudeBottomRightBoundary',
  'latitudeBottomRightBoundary',
];

/** Keeps what the renderer shows and the viewport of the model in step, until the subscriptions end. */
export class ViewportLink {
  readonly #model: MapCollection;
  readonly #renderer: RendererMap;
  /** The last limits that made sense. */
  #zooms = { minZoom: MapCollection.MIN_ZOOM_VALUE, maxZoom: MapCollection.MAX_ZOOM_VALUE };
  /**
   * Both pairs stay undefined until the model has once had boundaries in the right order; after
   * that they keep the last such pair.
   */
  #latitudes: { south: number; north: number } | undefined;
  #longitudes: { west: number; east: number } | undefined;
  /** The model's centre when it was last exchanged with the renderer. */
  #shownCenter: Place;
  #isMovedByVisitor = false;
  /**
   * Set when a move ended while the resize timer was running, so that the timer knows it has to
   * finish that move.
   */
  #isMoveEndIgnored = false;
  #resizeTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    model: MapCollection,
    renderer: RendererMap,
    subscriptions: Subscriptions,
    private readonly experience: { readonly scale: number },
  ) {
    this.#model = model;
    this.#renderer = renderer;
    // Holds back the viewport trigger until the first move has ended, as drawing the initial view
    // is no change to tell of.
    model.isMapInitializing = true;
    model.isMapMoving = false;
    // Has to come before setView, which reads the zoom that this may have adjusted.
    model.fitZoomTo(experience.scale);
    this.#shownCenter = this.#center;
    renderer.setView(this.#center, model.zoom, this.#computeLimits());
    renderer.onMove(
      () => this.#onMoveStart(),
      () => this.#onMoveEnd(),
    );
    renderer.onDrawn(() => this.#fitViewportBoundary());

    for (const name of ['latitude', 'longitude', 'zoom']) {
      subscriptions.watch(model, name, () => this.#followModel());
    }
    for (const name of limitNames) {
      subscriptions.watch(model, name, () => {
        // The limits are handed over only together with a whole view, so the present centre and
        // zoom are passed along to keep the picture where it is.
        renderer.setView(renderer.center ?? this.#center, renderer.zoom, this.#computeLimits());
      });
    }
    subscriptions.watch(model, 'viewportBoundary', () => this.#fitViewportBoundary());
    subscriptions.listen(window, 'resize', () => this.#onWindowResized());
    subscriptions.add(() => {
      clearTimeout(this.#resizeTimer);
      model.isMapMoving = false;
    });
  }

  get #center(): Place {
    return [this.#model.longitude.value, this.#model.latitude.value];
  }

  /** Whether the model has been given a viewport that the renderer has not heard of yet. */
  get #isModelAhead(): boolean {
    const { zoom, shownZoom } = this.#model;
    return zoom !== shownZoom || !isSamePlace(this.#center, this.#shownCenter);
  }

  #followModel(): void {
    const [model, renderer] = [this.#model, this.#renderer];
    // A new zoom is passed on even during a move, whereas a new centre waits until the map rests;
    // #comeToRest calls this method again for it.
    if (model.zoom !== model.shownZoom) {
      renderer.zoom = model.shownZoom = model.zoom;
    }
    if (!model.isMapMoving) {
      this.#shownCenter = this.#center;
      if (!renderer.center || !isSamePlace(renderer.center, this.#center)) {
        renderer.center = this.#center;
      }
    }
  }

  #onMoveStart(): void {
    this.#model.isMapMoving = true;
    // Asked at the start, because by the end of the move the gesture may be over and would no
    // longer be reported.
    this.#isMovedByVisitor = this.#renderer.isManipulated;
    this.#isMoveEndIgnored = false;
  }

  #onMoveEnd(): void {
    if (this.#resizeTimer !== undefined) {
      this.#isMoveEndIgnored = true;
      return;
    }
    // The end of one action's move must not undo the next action.
    if (this.#isMovedByVisitor || !this.#isModelAhead) {
      this.#writeBack();
    }
    this.#comeToRest();
  }

  #writeBack(): void {
    const [model, renderer] = [this.#model, this.#renderer];
    // Without a usable centre, the renderer is given the model's, and the same value is used
    // below.
    const [longitude, latitude] = renderer.center ?? (renderer.center = this.#center);
    // Projecting to the map's plane and back leaves tiny differences. A longitude of 5 that
    // returns as 5.000001 is left alone, so rounding does not count as a change.
    if (!isSameDegree(longitude, model.longitude.value)) {
      model.longitude = longitude;
    }
    if (!isSameDegree(latitude, model.latitude.value)) {
      model.latitude = latitude;
    }
    // NaN, which stands for a view without a zoom, fails this test; the renderer then gets the
    // model's zoom instead.
    if (renderer.zoom) {
      model.zoom = renderer.zoom;
    } else {
      renderer.zoom = model.zoom;
    }
    // Read back from the model rather than the renderer, so that #isModelAhead compares like with
    // like even if the model holds another value than it was given.
    model.shownZoom = model.zoom;
    this.#shownCenter = this.#center;
    if (!model.isMapInitializing) {
      model.raiseViewportIsChanged(...model.getViewport());
    }
  }

  #comeToRest(): void {
    this.#isMoveEndIgnored = false;
    this.#model.isMapInitializing = false;
    // Must precede #followModel, which leaves the centre alone while the map is moving.
    this.#model.isMapMoving = false;
    if (this.#isModelAhead) {
      this.#followModel();
    }
  }

  #onWindowResized(): void {
    this.#followModel();
    this.#model.fitZoomTo(this.experience.scale);
    this.#renderer.zoom = this.#model.zoom;
    // Each further resize starts the waiting time anew, so it counts from the last one.
    clearTimeout(this.#resizeTimer);
    this.#resizeTimer = setTimeout(() => {
      this.#resizeTimer = undefined;
      // Only a move that ended during the wait is finished here, without writing its result into
      // the model.
      if (this.#isMoveEndIgnored) {
        this.#comeToRest();
      }
    }, RESIZED_WINDOW_TIMEOUT_DURATION);
  }

  /** A boundary waits until the map has a size. */
  #fitViewportBoundary(): void {
    const boundary = this.#model.viewportBoundary;
    const zoom = boundary && this.#renderer.getZoomToFit(boundary);
    if (boundary && zoom !== undefined) {
      const [west, south, east, north] = boundary;
      // Cleared first, so that the next drawn frame does not apply the same boundary again.
      this.#model.viewportBoundary = undefined;
      // The centre is the middle in degrees: south 50 and north 54 give latitude 52.
      this.#model.setMapViewport((north + south) / 2, (west + east) / 2, zoom);
    }
  }

  #computeLimits(): ViewLimits {
    const { minZoom, maxZoom } = this.#model;
    // A minimum of 8 with a maximum of 5 is ignored, and the last sound pair stays in force.
    if (minZoom > 0 && minZoom <= maxZoom) {
      this.#zooms = { minZoom, maxZoom };
    }
    return { ...this.#zooms, extent: this.#computeViewExtent() };
  }

  #computeViewExtent(): Boundary | undefined {
    const { latitudeTopLeftBoundary, latitudeBottomRightBoundary } = this.#model;
    const { longitudeTopLeftBoundary: west, longitudeBottomRightBoundary: east } = this.#model;
    const north = Math.min(latitudeTopLeftBoundary, Latitude.LATITUDE_BOUNDARY);
    const south = Math.max(latitudeBottomRightBoundary, -Latitude.LATITUDE_BOUNDARY);
    if (north > south) {
      this.#latitudes = { south, north };
    } else {
      LoggerService.warn('player', 'Map renderer: ', 'latitude boundaries not correct');
    }
    // A range across the date line, such as 170 to -170, fails this test and leaves the former
    // pair in place.
    if (west < east) {
      this.#longitudes = { west, east };
    } else {
      LoggerService.warn('player', 'Map renderer: ', 'longitude boundaries not correct');
    }
    const [across, upright] = [this.#longitudes, this.#latitudes];
    // Without a sound pair for both axes there is no extent, and the view is not confined.
    return across && upright && [across.west, upright.south, across.east, upright.north];
  }
}

function isSameDegree(first: number, second: number): boolean {
  // A difference of 0.000005 counts as the same degree, one of 0.00002 does not.
  return Math.abs(first - second) <= COORDINATE_CHANGE_VALUE_THRESHOLD;
}

function isSamePlace(first: Place, second: Place): boolean {
  return first.every((degree, axis) => isSameDegree(degree, second[axis]));
}
