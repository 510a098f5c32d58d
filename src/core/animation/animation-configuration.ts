import { Parameter } from '../declaration/parameters';
import { Property } from '../declaration/property';
import { type ERepeatBehavior, type ETweeningTypes, VisibilityAnimationType } from './enumerations';

/** How an animation runs. Actions receive it as a parameter. */
export class AnimationConfiguration {
  static readonly className = 'AnimationConfiguration';

  /** Each field may be given as a binding of its own. */
  static readonly isBindable = true;

  /** Seconds of one run; 0 sets the end values at once. */
  @Property({ displayName: 'duration', type: Number, onlyMetadatas: true })
  duration!: number;

  @Property({ displayName: 'tweeningTypes', type: String, onlyMetadatas: true })
  tweeningTypes!: ETweeningTypes;

  /** A count above the safe integers means endless. */
  @Property({ displayName: 'runningCount', type: Number, onlyMetadatas: true })
  runningCount!: number;

  @Property({ displayName: 'repeatBehavior', type: String, onlyMetadatas: true })
  repeatBehavior!: ERepeatBehavior;

  /** Seconds between two runs. */
  @Property({ displayName: 'delayBeforeRepeat', type: Number, onlyMetadatas: true })
  delayBeforeRepeat!: number;

  @Property({ displayName: 'resetAtEnd', type: Boolean, onlyMetadatas: true })
  resetAtEnd!: boolean;
}

/** The parameter of the actions that may be animated. */
export const AnimationParameter = Parameter({
  name: 'configuration',
  displayName: 'Configuration',
  description: 'Configuration of the animation',
  type: AnimationConfiguration,
});

/** The parameter of the actions that show or hide. */
export const AnimationTypeParameter = Parameter({
  name: 'animationType',
  displayName: 'Animation type',
  description: 'Animation type',
  type: VisibilityAnimationType,
});
