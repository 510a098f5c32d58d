/*
 * Gives a container its position, orientation and size, and the actions that change them. Each
 * action turns its arguments into absolute targets and hands them to `change`, which animates them
 * or assigns them at once. Assigned sizes pass through the setters of `width` and `height`, which
 * read the value, store it, remember the first one and recompute the applied size. Relative
 * actions start from the values at the time of the call, even in the middle of an animation.
 */
import {
  type AnimationConfiguration,
  AnimationParameter,
} from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { type ElementContainer, isNewSize } from '../../runtime/element/element-container';
import { defaultSize, readSize } from '../../runtime/element/sizes';

type Animation = AnimationConfiguration | null;

/**
 * Merged with the class of the same name, so that `this` has the members of a container, such as
 * `computeAppliedWidth`, without a base class.
 */
export interface TransformBehavior extends ElementContainer {}

/** A container with a position, which can be moved, turned and resized over time. */
export class TransformBehavior {
  static readonly className = 'TransformBehavior';

  @PositionProperty('X') x!: number;
  @PositionProperty('Y') y!: number;
  @PositionProperty('Z') z!: number;

  @Property({
    displayName: 'Orientation',
    description: 'Orientation of the element.',
    type: Number,
    defaultValue: 0,
    // A local 350 in a parent turned by 45 gives 395 % 360 = 35. A negative sum stays negative:
    // -30 remains -30.
    propagatingMethod: (local: number, inherited: number) => (local + inherited) % 360,
  })
  orientation!: PropagatingProperty<number>;

  /**
   * The stored sizes behind `width` and `height`. Writing to them directly would bypass the
   * setters and leave the applied size as it was.
   */
  @SizeProperty('Width') _width!: number;
  @SizeProperty('Height') _height!: number;
  /** The first size that was set, which "Scale to" refers to. */
  originalWidth?: number;
  originalHeight?: number;

  get width(): number {
    return this._width;
  }

  set width(given: number) {
    // Bound data may bring a text or nothing: '80' is read as 80, a missing value as the default
    // size.
    const width = readSize(given);
    // A size that is turned down here changes neither the stored, nor the first, nor the applied
    // size.
    if (isNewSize(width, this._width)) {
      this._width = width;
      // Set once: later sizes leave it alone, and a first size of 0 counts too, as only null and
      // undefined are replaced.
      this.originalWidth ??= this._width;
      // Takes no argument, so the new width has to be stored before this call.
      this.computeAppliedWidth();
    }
  }

  get height(): number {
    return this._height;
  }

  /**
   * Works like the setter of `width`, but height has its own first size, so the two may be fixed
   * at different times.
   */
  set height(given: number) {
    const height = readSize(given);
    if (isNewSize(height, this._height)) {
      this._height = height;
      this.originalHeight ??= this._height;
      this.computeAppliedHeight();
    }
  }

  @Action({ displayName: 'Translate by' })
  translateBy(
    @NumberParameter('x', 'X', 'The translation on X axis') x: number,
    @NumberParameter('y', 'Y', 'The translation on Y axis') y: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    change(this, configuration, { x: this.x + x, y: this.y + y });
  }

  @Action({ displayName: 'Translate to' })
  translateTo(
    @NumberParameter('x', 'X', 'The translation on X axis') x: number,
    @NumberParameter('y', 'Y', 'The translation on Y axis') y: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    change(this, configuration, { x, y });
  }

  @Action({ displayName: 'Rotate by' })
  rotateBy(
    @NumberParameter('orientation', 'Orientation', 'The orientation to add') orientation: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    // Adds to the local value, since the inherited turn would otherwise be counted twice. The sum
    // isn't wrapped: 350 + 370 is 720, so an animation makes the whole turn.
    change(this, configuration, { orientation: this.orientation.localValue + orientation });
  }

  @Action({ displayName: 'Rotate to' })
  rotateTo(
    @NumberParameter('orientation', 'Orientation', 'The new orientation') orientation: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    // A plain number is assigned, though reading the member gives an object; the number becomes
    // its local value.
    change(this, configuration, { orientation });
  }

  @Action({ displayName: 'Resize by' })
  resizeBy(
    @NumberParameter('width', 'Width', 'The width to add') width: number,
    @NumberParameter('height', 'Height', 'The height to add') height: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    change(this, configuration, { width: this.width + width, height: this.height + height });
  }

  @Action({ displayName: 'Resize to' })
  resizeTo(
    @NumberParameter('width', 'Width', 'The width to apply') width: number,
    @NumberParameter('height', 'Height', 'The height to apply') height: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    change(this, configuration, { width, height });
  }

  @Action({ displayName: 'Scale by' })
  scaleBy(
    @NumberParameter('factor', 'Scale Factor', 'The scale factor to apply') factor: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    // Builds on the current size, so repeated calls add up: by 2, a width of 400 becomes 800 and
    // then 1600.
    change(this, configuration, { width: this.width * factor, height: this.height * factor });
  }

  @Action({ displayName: 'Scale to' })
  scaleTo(
    @NumberParameter('factor', 'Scale Factor', 'The scale factor to apply') factor: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    // Builds on the first size, so repeating the call changes nothing. Until a size has been
    // accepted by the setter, the current one stands in.
    change(this, configuration, {
      width: (this.originalWidth ?? this.width) * factor,
      height: (this.originalHeight ?? this.height) * factor,
    });
  }

  @Action({ displayName: 'Translate Rotate Resize to' })
  translateRotateResizeTo(
    @NumberParameter('x', 'X', 'The translation on X axis') x: number,
    @NumberParameter('y', 'Y', 'The translation on Y axis') y: number,
    @NumberParameter('width', 'Width', 'The width to apply') width: number,
    @NumberParameter('height', 'Height', 'The height to apply') height: number,
    @NumberParameter('orientation', 'Orientation', 'The new orientation') orientation: number,
    @AnimationParameter configuration?: Animation,
  ): void {
    // All targets go into one call, so that they share one animation.
    change(this, configuration, { x, y, width, height, orientation });
  }
}

/** Nobody waits for the end. An animation of the same members that is still running gives way. */
function change(
  container: object,
  configuration: Animation | undefined,
  targets: Readonly<Record<string, number>>,
): void {
  if (configuration) {
    void AnimationService.animate(container, configuration, targets);
  } else {
    // Has to come before the assignment, or the next step of a running animation would overwrite
    // the new values.
    AnimationService.deleteConflictingAnimations(container, targets);
    // `Object.assign` writes through the setters, so the sizes are checked and applied as in any
    // other assignment.
    Object.assign(container, targets);
  }
}

function PositionProperty(axis: 'X' | 'Y' | 'Z'): PropertyDecorator {
  return Property({
    displayName: axis,
    description: `Position on ${axis} axis of the element.`,
    type: Number,
    defaultValue: 0,
  });
}

/**
 * Both sizes share a default and a lower limit of zero, unlike positions, which may be negative.
 */
function SizeProperty(displayName: 'Width' | 'Height'): PropertyDecorator {
  return Property({
    displayName,
    description: `${displayName} of the element.`,
    type: Number,
    defaultValue: defaultSize,
    minValue: 0,
  });
}

function NumberParameter(
  name: string,
  displayName: string,
  description: string,
): ParameterDecorator {
  return Parameter({ name, displayName, description, type: Number });
}
