/*
 * Models a map element: its provider and credentials, its view (latitude, longitude and zoom), the
 * limits of that view, and the actions and triggers around it. Underscored properties hold the
 * values, while accessors convert, compare and limit what is written to them. A change through one
 * accessor is reported when the map is at rest, whereas setMapViewport writes the three values
 * together and reports once. The state of the map's moves, the requested boundary and the record
 * of the last zoom fit live here and not in a view, so they outlast a view that is made anew.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { CollectionBehavior } from '../../../behaviors/collections/collection-behavior';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import { Action } from '../../../core/declaration/action';
import { Collection } from '../../../core/declaration/asset';
import { InternalProperty, Property } from '../../../core/declaration/property';
import { Trigger } from '../../../core/declaration/trigger';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { LoggerService } from '../../../core/logging/logger-service';
import { clamp, isNumber } from '../../../core/utils/numbers';
import { Latitude, Longitude } from '../../../core/values/coordinates';
import { TypeConversionService } from '../../../core/values/type-conversion-service';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import {
  LatitudeParameter,
  LongitudeParameter,
  MapParameter,
  latitudeRange,
  longitudeRange,
  named,
} from './map-declarations';
import { EMapDisplayMode, EMapLanguage, EMapProvider } from './map-enumerations';
import { MapItemContainer } from './map-item-container';

/** In degrees. */
export type Boundary = [west: number, south: number, east: number, north: number];

/** How a zoom was adjusted to the display scale. */
interface ZoomFit {
  /**
   * The display scale that the fit was made for. Its base-2 logarithm is the step between the
   * design zoom and the shown one, limits aside.
   */
  scale: number;
  /** As it was shown. */
  zoom: number;
  /** The zoom for the size of the design, before any limit. */
  designZoom: number;
}

/**
 * Shared by the three zoom properties and the zoom parameter of setMapViewport. The lower bound
 * lies above 0, which #limitZoom takes to mean "keep the present zoom".
 */
const zoomRange = { minValue: 1.00000000000001, maxValue: 30 };

/**
 * Merges with the class of the same name, so that the members of these behaviours are known on its
 * type. An interface adds no code, so this list has to match the behaviors in the decorator below.
 */
export interface MapCollection
  extends
    CollectionBehavior,
    CollectionInteractivityBehavior,
    OpeningCollectionBehavior,
    BackgroundOutlineBehavior,
    TapBehavior {}

/** A geographic map, on which its items are pinned. */
@Collection({
  name: 'Map',
  container: MapItemContainer,
  detachContainerType: EPinboardContainerType.Pin,
  behaviors: [
    CollectionBehavior,
    CollectionInteractivityBehavior,
    OpeningCollectionBehavior,
    BackgroundOutlineBehavior,
    TapBehavior,
  ],
})
export class MapCollection extends KorvelCollection {
  static override readonly className: string = 'MapCollection';
  static readonly DEFAULT_ZOOM_VALUE = 2.2;
  static readonly MIN_ZOOM_VALUE = zoomRange.minValue;
  static readonly MAX_ZOOM_VALUE = zoomRange.maxValue;

  @Property({
    displayName: 'Map provider',
    description: 'Indicates map provider',
    type: EMapProvider,
    defaultValue: EMapProvider.Mapbox,
  })
  mapProvider!: EMapProvider;

  @Property({ ...named('Display mode', EMapDisplayMode), defaultValue: EMapDisplayMode.Map })
  _displayMode!: EMapDisplayMode;

  @Property({ displayName: 'Access token', description: 'Mapbox access token', type: String })
  mapboxToken?: string | null;

  @Property({ displayName: 'Style URL', description: 'Mapbox style Url to use', type: String })
  mapboxStyleUrl?: string | null;

  @Property(named('Bing Maps key', String)) bingMapsKey?: string | null;

  @Property({
    displayName: 'Language',
    description: 'Indicates the language of the map',
    type: EMapLanguage,
    defaultValue: EMapLanguage.English,
  })
  language!: EMapLanguage;

  @Property({
    ...named('Longitude', Longitude),
    ...longitudeRange,
    defaultValue: Longitude.DEFAULT_LONGITUDE_VALUE,
  })
  _longitude!: Longitude;

  @Property({
    ...named('Latitude', Latitude),
    ...latitudeRange,
    defaultValue: Latitude.DEFAULT_LATITUDE_VALUE,
  })
  _latitude!: Latitude;

  @Property({
    ...named('Zoom', Number),
    ...zoomRange,
    defaultValue: MapCollection.DEFAULT_ZOOM_VALUE,
  })
  _zoom!: number;

  /**
   * These four defaults span the full range of both axes, so the map is not narrowed until a
   * corner is set.
   */
  @BoundaryProperty('Top left', 'longitude', -180) longitudeTopLeftBoundary!: number;
  @BoundaryProperty('Top left', 'latitude', 90) latitudeTopLeftBoundary!: number;
  @BoundaryProperty('Bottom right', 'longitude', 180) longitudeBottomRightBoundary!: number;
  @BoundaryProperty('Bottom right', 'latitude', -90) latitudeBottomRightBoundary!: number;

  @Property({ ...named('Allow zoom', Boolean), defaultValue: true }) allowZoom!: boolean;

  @Property({
    ...named('Min zoom', Number),
    ...zoomRange,
    defaultValue: MapCollection.MIN_ZOOM_VALUE,
  })
  minZoom!: number;

  @Property({
    ...named('Max zoom', Number),
    ...zoomRange,
    defaultValue: MapCollection.MAX_ZOOM_VALUE,
  })
  maxZoom!: number;

  @Property({
    displayName: 'Double tap to zoom',
    description: 'Indicates if double tap in map to zoom is enabled',
    type: Boolean,
    defaultValue: true,
  })
  doubleTapToZoom!: boolean;

  /** What the view is to fit the map to. It takes it away when it has done so. */
  @InternalProperty() viewportBoundary?: Boundary;
  /** Until the first move of a view's map has ended. */
  isMapInitializing = true;
  /**
   * While this is true, a change through one of the viewport accessors is stored without a
   * trigger.
   */
  isMapMoving = false;
  /** The zoom that a view showed last: it is adjusted to the display scale already. */
  shownZoom?: number;
  /**
   * Undefined until the first fit. As it stays with the element, a second view at the same scale
   * does not adjust again: zoom 10 at scale 0.5 becomes 9 and stays 9.
   */
  zoomFit?: ZoomFit;

  get displayMode(): EMapDisplayMode {
    return this._displayMode;
  }

  set displayMode(given: EMapDisplayMode) {
    // Converted before it is checked, since the value given need not be a plain string. A mode
    // outside the enumeration's values, such as 'Moon', is dropped and the present one stays.
    const mode = TypeConversionService.convert(given, String) as EMapDisplayMode;
    if (mode !== this._displayMode && Object.values(EMapDisplayMode).includes(mode)) {
      if (!this.isMapInitializing) {
        // Has to come before the assignment below, as _displayMode still holds the old mode here.
        this.raiseDisplayModeIsChanged(mode, this._displayMode);
      }
      this._displayMode = mode;
    }
  }

  get longitude(): Longitude {
    return this._longitude;
  }

  set longitude(value: unknown) {
    const longitude = new Longitude(value);
    // Compares the numbers, because the Longitude just made is a new object and would differ from
    // the stored one even for the same value. The stored one may still be unset.
    if (longitude.value !== this._longitude?.value) {
      this._longitude = longitude;
      this.#reportViewportAtRest();
    }
  }

  get latitude(): Latitude {
    return this._latitude;
  }

  set latitude(value: unknown) {
    const latitude = new Latitude(value);
    if (latitude.value !== this._latitude?.value) {
      this._latitude = latitude;
      this.#reportViewportAtRest();
    }
  }

  get zoom(): number {
    return this._zoom;
  }

  set zoom(value: number) {
    // Limited before it is compared: with zoom at its maximum of 12, a request for 40 becomes 12
    // again and raises nothing.
    const zoom = this.#limitZoom(value);
    if (zoom !== this._zoom) {
      this._zoom = zoom;
      this.#reportViewportAtRest();
    }
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    // Set after the base class has initialised, so that these two values stand whatever it did
    // with them.
    this._requestedStartIndex = 0;
    this._requestedItemsCount = -1;
  }

  @Trigger({
    name: 'DisplayModeChanged',
    displayName: 'Display mode is changed',
    description: 'Raised when the display mode is changed',
  })
  raiseDisplayModeIsChanged(
    @MapParameter('newDisplayMode', 'New display mode', EMapDisplayMode) _new: EMapDisplayMode,
    @MapParameter('oldDisplayMode', 'Old display mode', EMapDisplayMode) _old: EMapDisplayMode,
  ): void {}

  @Trigger({
    name: 'MapViewportChanged',
    displayName: 'Viewport is changed',
    description: "Raised when this map's viewport is changed",
  })
  raiseViewportIsChanged(
    @MapParameter('latitude', 'Latitude', Number) _latitude: number,
    @MapParameter('longitude', 'Longitude', Number) _longitude: number,
    @MapParameter('zoom', 'Zoom', Number) _zoom: number,
  ): void {}

  /**
   * Takes the first visible item of that name and keeps the present zoom. An unknown name, or an
   * item that lacks a coordinate, leaves the view as it is.
   */
  @Action({ displayName: 'Center on item', description: 'Center on item using its Name property' })
  centerOnItem(@MapParameter('itemName', 'Item name', String) itemName: string): void {
    const item = this.visibleItems.find(({ name }) => name === itemName);
    const place = item?.container as MapItemContainer | null | undefined;
    // Tests the coordinate objects and not their numbers, so an item at latitude or longitude 0
    // can be centred too.
    if (place?.latitude && place.longitude) {
      this.setMapViewport(place.latitude.value, place.longitude.value, this.zoom);
    }
  }

  @Action({ displayName: 'Set display mode', description: 'Set the display mode of this map.' })
  setDisplayMode(
    @MapParameter('displayMode', 'Display mode', EMapDisplayMode) mode: EMapDisplayMode,
  ): void {
    this.displayMode = mode;
  }

  @Action({ displayName: 'Set viewport', description: 'Set current map viewport.' })
  setMapViewport(
    @LatitudeParameter latitude: number,
    @LongitudeParameter longitude: number,
    @MapParameter('zoom', 'Zoom', Number, zoomRange) zoom: number,
  ): void {
    // Taken before the fields are written, to tell below whether anything changed once the values
    // were limited.
    const before = this.getViewport();
    // Writes the fields and not the accessors. Those would raise the trigger up to three times,
    // twice with a viewport that is half old and half new. Unlike them, this action also reports
    // while the map is initialising or moving.
    this._latitude = new Latitude(latitude);
    this._longitude = new Longitude(longitude);
    this._zoom = this.#limitZoom(zoom);
    if (this.getViewport().some((value, index) => value !== before[index])) {
      this.raiseViewportIsChanged(...this.getViewport());
    }
  }

  @Action({ displayName: 'Set viewport boundary', description: 'Set current viewport boundary.' })
  setViewportBoundary(
    @MapParameter('latitudeTopLeft', 'Top left latitude', Number, latitudeRange) north: number,
    @MapParameter('longitudeTopLeft', 'Top left longitude', Number, longitudeRange) west: number,
    @MapParameter('latitudeBottomRight', 'Bottom right latitude', Number, latitudeRange)
    south: number,
    @MapParameter('longitudeBottomRight', 'Bottom right longitude', Number, longitudeRange)
    east: number,
  ): void {
    // The parameters come as north, west, south, east, but a Boundary starts in the west: (50,
    // -10, 40, 10) is stored as [-10, 40, 10, 50].
    const boundary: Boundary = [west, south, east, north];
    // West has to be less than east, so an area across the 180th meridian is refused. So is a side
    // of exactly 0: (50, 0, 40, 10) logs a warning and leaves the former boundary in place.
    if (boundary.every((side) => isNumber(side) && side !== 0) && north > south && west < east) {
      this.viewportBoundary = boundary;
    } else {
      LoggerService.warn(
        'player',
        'map collection: ',
        'bad parameters for set viewport boundary action',
      );
    }
  }

  getViewport(): [latitude: number, longitude: number, zoom: number] {
    return [this.latitude.value, this.longitude.value, this.zoom];
  }

  /** Shows the same area at this display scale. For the visitor nothing has changed, so nothing is told. */
  fitZoomTo(scale: number): void {
    const { zoomFit } = this;
    // A zoom that differs from the one shown last was set by an action or a property since. It
    // counts as meant for the design size and is used as it is.
    let designZoom = this.zoom;
    if (zoomFit && this.zoom === this.shownZoom) {
      // If the shown zoom is still the fitted one, within rounding, the stored design zoom is
      // reused, since limits may have cut the fitted one. Otherwise the map was zoomed since, and
      // the old scale is taken out: 11 shown at scale 0.5 gives 11 + 1 = 12.
      const isUnchanged = Math.abs(this.zoom - zoomFit.zoom) < 1e-6;
      designZoom = isUnchanged ? zoomFit.designZoom : this.zoom - Math.log2(zoomFit.scale);
    }
    if (!zoomFit || this.zoom !== this.shownZoom || scale !== zoomFit.scale) {
      // Doubling the scale adds one zoom level. With minZoom 9.5, a design zoom of 10 at scale
      // 0.25 gives 8 and is shown as 9.5, yet a later scale of 1 leads back to 10. The lower bound
      // matters for sums like 2 - 2 = 0, which #limitZoom would read as no new zoom.
      const zoom = Math.max(designZoom + Math.log2(scale), MapCollection.MIN_ZOOM_VALUE);
      this._zoom = this.#limitZoom(zoom);
    }
    // Recorded even when the zoom was left alone, so that the next call compares with what is in
    // force now.
    this.shownZoom = this.zoom;
    this.zoomFit = { scale, zoom: this.zoom, designZoom };
  }

  /** The click on an item opens it. A record for "Tapped" would open it once more. */
  updateInternalTrigger(isEnabled: boolean, triggerName: 'Tapped' | 'DroppedOver'): void {
    // This method hides the behaviour's own one of the same name, which is therefore called
    // through its prototype for 'DroppedOver'.
    if (triggerName !== 'Tapped') {
      OpeningCollectionBehavior.prototype.updateInternalTrigger.call(this, isEnabled, triggerName);
    }
  }

  /** 0, or what is no number, stands for the present zoom. */
  #limitZoom(zoom: unknown): number {
    // Number() turns null and '' into 0 and other text into NaN; both are falsy and keep the
    // present zoom. A text such as '9' counts as 9.
    return Number(zoom) ? clamp(Number(zoom), this.minZoom, this.maxZoom) : this._zoom;
  }

  #reportViewportAtRest(): void {
    if (!this.isMapInitializing && !this.isMapMoving) {
      this.raiseViewportIsChanged(...this.getViewport());
    }
  }
}

/**
 * A function declaration is hoisted, so the decorators in the class above can call it although it
 * stands below them.
 */
function BoundaryProperty(
  corner: string,
  axis: 'latitude' | 'longitude',
  defaultValue: number,
): PropertyDecorator {
  return Property({
    displayName: `${corner} ${axis}`,
    description: `Indicates the ${axis} (${corner.toLowerCase()}).`,
    type: Number,
    defaultValue,
    ...(axis === 'latitude' ? latitudeRange : longitudeRange),
  });
}
