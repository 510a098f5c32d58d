/*
 * Gives bindings a place in words and in coordinates. The base constructor stores the declared
 * defaults, so a new record reads latitude 0 and longitude 0 until its fields are assigned.
 */
import { Property } from '../../core/declaration/property';
import { ObservableRecord } from './observable-record';

/** Where the device stands. */
export class LocationInfo extends ObservableRecord {
  static readonly className: string = 'LocationInfo';

  @Property({ displayName: 'Country', type: String, defaultValue: '', readOnly: true })
  country!: string;

  @Property({ displayName: 'City', type: String, defaultValue: '', readOnly: true })
  city!: string;

  @Property({ displayName: 'Latitude', type: Number, defaultValue: 0, readOnly: true })
  latitude!: number;

  @Property({ displayName: 'Longitude', type: Number, defaultValue: 0, readOnly: true })
  longitude!: number;
}
