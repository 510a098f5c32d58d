/*
 * Holds the place of an item on the map as an optional latitude and longitude. Both run through
 * accessors that convert the value and skip writes that change nothing. Actions set the two
 * together or open the item through OpenItemBehavior.
 */
import { OpenItemBehavior } from '../../../behaviors/opening/open-item-behavior';
import {
  OrientationParameter,
  XParameter,
  YParameter,
} from '../../../behaviors/opening/opening-parameters';
import { Action } from '../../../core/declaration/action';
import { Inject } from '../../../core/declaration/behavior-injection';
import { Property } from '../../../core/declaration/property';
import { isPresent } from '../../../core/utils/is-present';
import { Latitude, Longitude } from '../../../core/values/coordinates';
import { VisualAssetContainer } from '../../../runtime/containers/visual-asset-container';
import {
  LatitudeParameter,
  LongitudeParameter,
  latitudeRange,
  longitudeRange,
  named,
} from './map-declarations';

/** Its coordinates are those of the item's centre. */
@Inject({ behaviors: [OpenItemBehavior] })
export class MapItemContainer extends VisualAssetContainer {
  static override readonly className: string = 'MapItemContainer';

  override position = 'absolute';

  /**
   * Without a default, unlike the map's own coordinates: an item may have no place, and
   * centerOnItem then passes it by.
   */
  @Property({ ...named('Longitude', Longitude), ...longitudeRange }) _longitude?: Longitude;
  @Property({ ...named('Latitude', Latitude), ...latitudeRange }) _latitude?: Latitude;

  get longitude(): Longitude | undefined {
    return this._longitude;
  }

  set longitude(value: unknown) {
    // An absent value clears the coordinate, while 0 is present and gives a real one.
    const longitude = isPresent(value) ? new Longitude(value) : undefined;
    // Two absent values are equal here, so clearing twice writes once.
    if (longitude?.value !== this._longitude?.value) {
      this._longitude = longitude;
    }
  }

  get latitude(): Latitude | undefined {
    return this._latitude;
  }

  set latitude(value: unknown) {
    const latitude = isPresent(value) ? new Latitude(value) : undefined;
    if (latitude?.value !== this._latitude?.value) {
      this._latitude = latitude;
    }
  }

  @Action({ displayName: 'Set coordinates', description: 'Set coordinates' })
  setCoordinates(@LatitudeParameter latitude: number, @LongitudeParameter longitude: number): void {
    // Goes through the accessors, so numbers are wrapped and an unchanged coordinate is not
    // written again.
    this.latitude = latitude;
    this.longitude = longitude;
  }

  @Action({
    displayName: 'Open item',
    description:
      'Open copy outside of collection. WARNING: this action only works if the asset is visible.',
  })
  openItem(
    @XParameter x: number,
    @YParameter y: number,
    @OrientationParameter orientation?: number | null,
  ): Promise<void> {
    // The behaviour is injected and not a base class, so super cannot reach its method. It is
    // called on its prototype with this container as its subject.
    return OpenItemBehavior.prototype.openItem.call(this, x, y, orientation);
  }
}
