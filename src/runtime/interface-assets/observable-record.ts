import { Watchable } from '../../core/observation/watchable';
import { storeDeclaredDefaults } from '../element/declared-defaults';

/** A few declared fields that bindings can reach. Nobody initialises it: it is built with its defaults. */
export class ObservableRecord extends Watchable {
  constructor() {
    super();
    storeDeclaredDefaults(this, this, () => false);
  }
}
