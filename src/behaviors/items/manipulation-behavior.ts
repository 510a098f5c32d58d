/*
 * Turns the separate flags for moving, turning and resizing into one manipulation with a start and
 * an end. A change of a flag leads to cleanUpManipulation, which sets isBeingManipulated, and that
 * setter raises the matching trigger with the position, the orientation and the last contact. The
 * coordinates of the contact therefore have to be in place before the setter runs.
 */
import { Computor } from '../../core/declaration/computor';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { ETranslateDirection } from '../../core/element-json/enumerations';
import type { ManipulationCoordinates } from '../../core/experience/experience-service';
import {
  ParameterList,
  type PointerArguments,
  numberParameter,
  pointerParameters,
  toPointerArguments,
} from '../shared/pointer-parameters';
import type { TransformBehavior } from '../appearance/transform-behavior';

type ManipulationArguments = [x: number, y: number, orientation: number, ...PointerArguments];

/**
 * The names follow the order of ManipulationArguments, so a change to one needs the same change in
 * the other.
 */
const ManipulationParameters = ParameterList([
  numberParameter('x', 'X', 'X'),
  numberParameter('y', 'Y', 'Y'),
  numberParameter('orientation', 'Orientation', 'Orientation'),
  ...pointerParameters,
]);

/**
 * This adds types only. An element needs another behavior that supplies the three members, or the
 * setter below fails when it reads the orientation.
 */
export interface ManipulationBehavior extends Pick<TransformBehavior, 'x' | 'y' | 'orientation'> {}

/** A container that visitors move, turn and resize. Its view says which gestures are under way. */
export class ManipulationBehavior {
  static readonly className = 'ManipulationBehavior';

  /**
   * The permissions and the direction are not consulted when the flags below change, so whoever
   * sets a flag has to respect them first.
   */
  @Permission('Translate') allowTranslate!: boolean;
  @Property({
    displayName: 'Translate direction',
    description: 'A constraint to limit the translate direction',
    type: ETranslateDirection,
    defaultValue: ETranslateDirection.Both,
  })
  translateDirection!: ETranslateDirection;
  @Permission('Rotate') allowRotate!: boolean;
  @Permission('Resize') allowResize!: boolean;

  @InternalProperty() isBeingTranslated?: boolean;
  @InternalProperty() isBeingRotated?: boolean;
  @InternalProperty() isBeingResized?: boolean;
  @InternalProperty() _isBeingManipulated?: boolean;
  /** Where the last gesture touched. */
  contactCoordinates?: ManipulationCoordinates;

  /**
   * The stored field is undefined until it is first set, which readers see as false.
   */
  get isBeingManipulated(): boolean {
    return this._isBeingManipulated ?? false;
  }

  set isBeingManipulated(isBeingManipulated: boolean) {
    // When a rotation joins a drag, true is set a second time; returning here keeps that from
    // raising another start.
    if (isBeingManipulated === this._isBeingManipulated) {
      return;
    }
    // Stored before the trigger is raised, so that whatever runs in answer to it already reads the
    // new state.
    this._isBeingManipulated = isBeingManipulated;
    // The position is rounded to whole numbers, so an x of 10.6 is reported as 11, while the
    // orientation is passed on as it is.
    const values: ManipulationArguments = [
      Math.round(this.x),
      Math.round(this.y),
      this.orientation.localValue,
      ...toPointerArguments(this.contactCoordinates),
    ];
    if (isBeingManipulated) {
      this.raiseManipulationStarted(...values);
    } else {
      this.raiseManipulationEnded(...values);
    }
  }

  /** A frame late, so that a drag which turns into a rotation is one manipulation. */
  @Computor({ inputs: ['isBeingTranslated', 'isBeingRotated', 'isBeingResized'] })
  cleanUpManipulation(isTranslated?: boolean, isRotated?: boolean, isResized?: boolean): void {
    // One true flag is enough, and undefined counts as not under way. When a drag ends as a
    // rotation begins, the flags are false, true and undefined, and the manipulation goes on.
    this.isBeingManipulated = [isTranslated, isRotated, isResized].includes(true);
  }

  @Trigger({
    name: 'ManipulationStarted',
    displayName: 'Starts to be manipulated',
    description: 'Raised the moment this asset is touched.',
  })
  @ManipulationParameters
  raiseManipulationStarted(..._values: ManipulationArguments): void {}

  @Trigger({
    name: 'ManipulationEnded',
    displayName: 'Is manipulated',
    description: 'Raised after manipulation of this asset is completed.',
  })
  @ManipulationParameters
  raiseManipulationEnded(..._values: ManipulationArguments): void {}
}

/**
 * For "Rotate" the title is "Allow Rotate" and the description has it in lower case. Each gesture
 * is allowed unless configured otherwise.
 */
function Permission(gesture: 'Translate' | 'Rotate' | 'Resize'): PropertyDecorator {
  return Property({
    displayName: `Allow ${gesture}`,
    description: `Boolean to allow ${gesture.toLowerCase()} the element`,
    type: Boolean,
    defaultValue: true,
  });
}
