import { Property } from '../declaration/property';
import { Time } from '../values/time';

/** How one screen takes the place of another. Actions receive it as a parameter. */
export class TransitionConfiguration {
  static readonly className = 'TransitionConfiguration';

  /** Each field may be given as a binding of its own. */
  static readonly isBindable = true;

  @Property({ displayName: 'name', type: String, onlyMetadatas: true })
  name!: string;

  @Property({ displayName: 'duration', type: Time, onlyMetadatas: true })
  duration!: Time;

  @Property({ displayName: 'direction', type: String, onlyMetadatas: true })
  direction!: string;

  @Property({ displayName: 'isInverted', type: Boolean, onlyMetadatas: true })
  isInverted!: boolean;
}
