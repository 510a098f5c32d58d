/*
 * Gives bindings the state of the connection and the IP address; a new record counts as offline
 * until `isOnline` is assigned.
 */
import { Property } from '../../core/declaration/property';
import { ObservableRecord } from './observable-record';

/** How the device is connected. */
export class NetworkInfo extends ObservableRecord {
  static readonly className: string = 'NetworkInfo';

  @Property({ displayName: 'Is online', type: Boolean, defaultValue: false, readOnly: true })
  isOnline!: boolean;

  @Property({ displayName: 'IP Address', type: String, defaultValue: '', readOnly: true })
  ipAddress!: string;
}
