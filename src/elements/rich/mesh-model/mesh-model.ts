/*
 * Declares the 3D model element: its stored properties, the triggers it raises and the actions
 * that change it. Members with an underscore hold the stored values, and the accessors without it
 * add the comparison and the trigger. Actions that change several values at once write the stored
 * members themselves and then report once, so that one call raises at most one trigger. The model
 * does not draw anything; the camera link and the component watch it by property name and pass its
 * values to the viewer.
 */
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { MediaControlsStyleBehavior } from '../../../behaviors/media/media-controls-style-behavior';
import { MeshModelPlayerAdapter } from '../../../behaviors/media/mesh-model-player-adapter';
import { PlayableBehavior } from '../../../behaviors/media/playable-behavior';
import { SourceBehavior } from '../../../behaviors/media/source-behavior';
import { ShareableBehavior } from '../../../behaviors/sharing/shareable-behavior';
import { Action } from '../../../core/declaration/action';
import { Asset } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { Property, type PropertyOptions } from '../../../core/declaration/property';
import { Trigger } from '../../../core/declaration/trigger';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import { isPresent } from '../../../core/utils/is-present';
import { isNumber } from '../../../core/utils/numbers';
import { TypeConversionService } from '../../../core/values/type-conversion-service';
import type { ValueType } from '../../../core/values/value-type';
import { KorvelElement } from '../../../runtime/element/korvel-element';

export enum EMeshInteractionMode {
  None = 'None',
  Orbit = 'Orbit',
  TrackBall = 'TrackBall',
  Pan = 'Pan',
}

/**
 * The ranges serve the property declarations, the action parameters and the constants of the class
 * alike, so a change here reaches all three.
 */
const xRange = { minValue: -90, maxValue: 90 };
const yRange = { minValue: -180, maxValue: 180 };
/**
 * The lower end is above 0 because the camera link divides the distance by the zoom.
 */
const zoomRange = { minValue: 0.1, maxValue: 10 };
const speedRange = { minValue: 0, maxValue: 360 };
const softMoveRange = { minValue: 0, maxValue: 1 };
const names = { type: Array, itemType: String, readOnly: true };

/**
 * Placed ahead of the class because its decorators are evaluated while the class is being defined,
 * when these constants must already have their values.
 */
const CameraProperty = declareIn('Camera');
const InteractionProperty = declareIn('Interaction mode');
const AnimationProperty = declareIn('Animation');
const MaterialProperty = declareIn('Material');

/**
 * Merges with the class below and gives it the members of the behaviors for type checking only.
 * The behaviors listed in the decorator have to match, as an interface leaves nothing behind at
 * run time.
 */
export interface MeshModel
  extends
    SourceBehavior,
    PlayableBehavior,
    TapBehavior,
    ShareableBehavior,
    MediaControlsStyleBehavior {}

/** A 3D model. Angles are in degrees; at zoom 1 the camera is as far away as the viewer chose for the file. */
@Asset({
  name: 'MeshModel',
  detachContainerType: EPinboardContainerType.Pin,
  behaviors: [
    SourceBehavior,
    PlayableBehavior,
    TapBehavior,
    ShareableBehavior,
    MediaControlsStyleBehavior,
  ],
})
export class MeshModel extends KorvelElement {
  static override readonly className: string = 'MeshModel';
  static readonly DEFAULT_ROTATION = 0;
  static readonly MIN_X_ROTATION = xRange.minValue;
  static readonly MAX_X_ROTATION = xRange.maxValue;
  /**
   * A Y limit left at this value or at its counterpart means no limit to the camera link, which
   * lets the camera circle the model freely instead of stopping at half a turn.
   */
  static readonly MIN_Y_ROTATION = yRange.minValue;
  static readonly MAX_Y_ROTATION = yRange.maxValue;
  /**
   * Degrees per second. The component also gives it to the viewer before any file is loaded.
   */
  static readonly DEFAULT_AUTO_ROTATE_SPEED = 180;
  static readonly DEFAULT_ZOOM = 1;
  static readonly MIN_ZOOM = zoomRange.minValue;
  static readonly MAX_ZOOM = zoomRange.maxValue;
  static readonly DEFAULT_SOFT_MOVE_SPEED = 0.25;

  /**
   * Writing this member directly raises no trigger; resetCamera relies on that. Other code should
   * go through xRotation.
   */
  @CameraProperty(
    'X rotation',
    'The initial camera angle around the X-axis.',
    MeshModel.DEFAULT_ROTATION,
    xRange,
  )
  _xRotation!: number;

  /**
   * Has no range, unlike the X rotation: 540 is kept as it is and not folded back to 180, so a
   * turn of more than a full circle remains possible.
   */
  @CameraProperty(
    'Y rotation',
    'The initial camera angle around the Y-axis.',
    MeshModel.DEFAULT_ROTATION,
  )
  _yRotation!: number;

  @CameraProperty('Auto-rotation', 'Automatically rotates the camera around the Y-axis.', false)
  _autoRotate!: boolean;

  @CameraProperty(
    'Auto-rotation speed',
    'Speed of the automatic rotation in degrees per second.',
    MeshModel.DEFAULT_AUTO_ROTATE_SPEED,
    speedRange,
  )
  _autoRotateSpeed!: number;

  /**
   * A factor on closeness, not on distance: zoom 2 halves the distance that the viewer chose for
   * the file, and zoom 0.5 doubles it.
   */
  @InteractionProperty(
    'Zoom level',
    'The initial zoom for the 3D model.',
    MeshModel.DEFAULT_ZOOM,
    zoomRange,
  )
  _zoom!: number;

  /**
   * The type is given, since the one derived from the default would not be the enumeration.
   */
  @InteractionProperty(
    'Interaction mode',
    'Defines the interaction mode when the user touches the 3D model.',
    EMeshInteractionMode.Orbit,
    { type: EMeshInteractionMode },
  )
  _interactionMode!: EMeshInteractionMode;

  /** Stored experiences have it; nothing reads it. */
  @InteractionProperty('Keep model in viewport', 'Keep model in viewport', true)
  keepInViewport!: boolean;

  /**
   * The camera link brings the camera within these limits as soon as a file is framed or a limit
   * changes. If a minimum exceeds its maximum, it applies none of them and also stops passing on
   * the camera until they are in order.
   */
  @InteractionProperty(
    'Min X rotation',
    'Defines the minimum angle for the camera angle around the X-axis.',
    MeshModel.MIN_X_ROTATION,
    xRange,
  )
  minXRotation!: number;

  @InteractionProperty(
    'Max X rotation',
    'Defines the maximum angle for the camera angle around the X-axis.',
    MeshModel.MAX_X_ROTATION,
    xRange,
  )
  maxXRotation!: number;

  /**
   * Only a value above -180 restricts the azimuth; at -180 that side is open.
   */
  @InteractionProperty(
    'Min Y rotation',
    'Defines the minimum angle for the camera angle around the Y-axis.',
    MeshModel.MIN_Y_ROTATION,
    yRange,
  )
  minYRotation!: number;

  @InteractionProperty(
    'Max Y rotation',
    'Defines the maximum angle for the camera angle around the Y-axis.',
    MeshModel.MAX_Y_ROTATION,
    yRange,
  )
  maxYRotation!: number;

  /**
   * The component multiplies it by a constant to get the orbit sensitivity, so 0 gives a
   * sensitivity of 0.
   */
  @InteractionProperty(
    'Soft move speed',
    'Defines the soft move speed when the model is manipulated.',
    MeshModel.DEFAULT_SOFT_MOVE_SPEED,
    softMoveRange,
  )
  softMoveSpeed!: number;

  @InteractionProperty('Allow zoom', 'Lets users zoom the 3D model.', true)
  allowZoom!: boolean;

  /**
   * Decides how far away the camera may go: at 0.1 that is ten times the initial distance.
   */
  @InteractionProperty(
    'Min zoom',
    'The minimum zoom for the 3D model.',
    MeshModel.MIN_ZOOM,
    zoomRange,
  )
  minZoom!: number;

  /**
   * Decides how near the camera may come: at 10 that is a tenth of the initial distance.
   */
  @InteractionProperty(
    'Max zoom',
    'The maximum zoom for the 3D model.',
    MeshModel.MAX_ZOOM,
    zoomRange,
  )
  maxZoom!: number;

  /**
   * Replaced by the component with the names found in each file it loads. The default is a
   * function, so that models need not share one array.
   */
  @AnimationProperty('Animations', 'Animation list.', () => [], names)
  animations!: string[];

  @AnimationProperty('Current Animation', 'Current animation', '')
  _currentAnimation!: string | null;

  /** Seconds. */
  @AnimationProperty('Crossfade Animation Duration', 'Crossfade Animation Duration.', 0.3)
  crossfadeAnimationDuration!: number;

  @Property({
    displayName: 'Autoplay',
    description: 'If true, the media is played automatically.',
    category: 'PlayableBehavior',
    type: Boolean,
    defaultValue: true,
  })
  isAutoplay!: boolean;

  /**
   * When an animation has finished, the component reads this, reports the loop and plays again if
   * the model is still in the playing state.
   */
  @Property({
    displayName: 'Play loop',
    description: 'If true, when the media is ended, reset current time and play again.',
    type: Boolean,
    defaultValue: true,
  })
  isLoop!: boolean;

  @MaterialProperty('Material variants', 'Material variant list.', () => [], names)
  materialVariants!: string[];

  @MaterialProperty('Current material variant', 'Current material variant.', '')
  _currentMaterialVariant!: string | null;

  /** What the viewer looked at when the file had loaded, in its own notation. */
  initialCameraTarget: string | null = null;

  get xRotation(): number {
    return this._xRotation;
  }

  /**
   * The trigger tells the value as it was stored: assigning 120 stores 90, and 90 is reported.
   */
  set xRotation(degrees: number) {
    if (this.#store('_xRotation', degrees)) {
      this.#reportCamera();
    }
  }

  get yRotation(): number {
    return this._yRotation;
  }

  set yRotation(degrees: number) {
    if (this.#store('_yRotation', degrees)) {
      this.#reportCamera();
    }
  }

  get zoom(): number {
    return this._zoom;
  }

  /**
   * The camera link assigns all three camera values one after another, so a movement that changes
   * several of them raises a trigger for each.
   */
  set zoom(zoom: number) {
    if (this.#store('_zoom', zoom)) {
      this.#reportCamera();
    }
  }

  get autoRotate(): boolean {
    return this._autoRotate;
  }

  set autoRotate(isOn: boolean) {
    if (this.#store('_autoRotate', isOn)) {
      this.#reportAutoRotation();
    }
  }

  get autoRotateSpeed(): number {
    return this._autoRotateSpeed;
  }

  set autoRotateSpeed(speed: number) {
    if (this.#store('_autoRotateSpeed', speed)) {
      this.#reportAutoRotation();
    }
  }

  get interactionMode(): EMeshInteractionMode {
    return this._interactionMode;
  }

  set interactionMode(mode: EMeshInteractionMode) {
    // Null and undefined are ignored, so the element keeps a mode at all times. The trigger comes
    // before the assignment because the old mode is read from the member itself.
    if (isPresent(mode) && mode !== this._interactionMode) {
      this.raiseInteractionModeIsChanged(mode, this._interactionMode);
      this._interactionMode = mode;
    }
  }

  get currentAnimation(): string | null {
    return this._currentAnimation;
  }

  set currentAnimation(value: unknown) {
    const previous = this._currentAnimation;
    // Converted before the comparison, so that the number 2 and the text '2' name the same
    // animation and the second assignment raises nothing.
    const name = TypeConversionService.convert(value, String) as string | null;
    if (name !== previous) {
      this._currentAnimation = name;
      this.raiseAnimationIsChanged(name, previous);
    }
  }

  get currentMaterialVariant(): string | null {
    return this._currentMaterialVariant;
  }

  set currentMaterialVariant(name: string | null) {
    const previous = this._currentMaterialVariant;
    // Null is accepted here and counts as a change if a variant was set before.
    if (name !== previous) {
      this._currentMaterialVariant = name;
      this.raiseMaterialVariantIsChanged(name, previous);
    }
  }

  /**
   * The body is empty, as it is the decorator that turns a call into a trigger. Callers pass the
   * arguments in the order of the parameters, and Told gives each the name under which it is known
   * outside.
   */
  @Trigger({
    name: 'AutoRotateChanged',
    displayName: 'Auto-rotation is changed',
    description: 'Raised when the auto-rotation is changed.',
  })
  raiseAutoRotationIsChanged(
    @Told('autoRotate', 'Auto-rotate', Boolean) _autoRotate: boolean,
    @Told('autoRotateSpeed', 'Auto-rotate speed', Number) _speed: number,
  ): void {}

  /**
   * Its outside name differs from that of the method. Stored experiences and the tests refer to
   * the name given here, so renaming the method is harmless while changing this string is not.
   */
  @Trigger({
    name: 'ViewportChanged',
    displayName: 'Camera is changed',
    description: 'Raised when the camera has been changed.',
  })
  raiseCameraIsChanged(
    @Told('x', 'X', Number, 'X axis of the camera.') _x: number,
    @Told('y', 'Y', Number, 'Y axis of the camera.') _y: number,
    @Told('zoom', 'Zoom', Number, 'Zoom of the camera.') _zoom: number,
  ): void {}

  @Trigger({
    name: 'ViewportResetted',
    displayName: 'Camera is reset',
    description: 'Raised when the camera has been reset.',
  })
  raiseCameraIsReset(): void {}

  @Trigger({
    name: 'InteractionModeChanged',
    displayName: 'Interaction mode is changed',
    description: 'Raised when the interaction mode is changed.',
  })
  raiseInteractionModeIsChanged(
    @Told('newInteractionMode', 'New interaction mode', EMeshInteractionMode)
    _new: EMeshInteractionMode,
    @Told('oldInteractionMode', 'Old interaction mode', EMeshInteractionMode)
    _old: EMeshInteractionMode,
  ): void {}

  /**
   * Raised after the new name is stored, so the previous one has to be passed along.
   */
  @Trigger({
    name: 'AnimationChanged',
    displayName: 'Animation is changed',
    description: 'Raised when the animation is changed.',
  })
  raiseAnimationIsChanged(
    @Told('newAnimation', 'New animation', String) _new: string | null,
    @Told('oldAnimation', 'Old animation', String) _old: string | null,
  ): void {}

  @Trigger({
    name: 'MaterialVariantChanged',
    displayName: 'Material variant is changed',
    description: 'Raised when the material variant is changed.',
  })
  raiseMaterialVariantIsChanged(
    @Told('newMaterialVariant', 'New material variant', String) _new: string | null,
    @Told('oldMaterialVariant', 'Old material variant', String) _old: string | null,
  ): void {}

  @Action({ displayName: 'Reset camera', description: 'Reset camera.' })
  resetCamera(): void {
    // The stored members are written directly, so the trigger for the reset is the only one. With
    // the setters, a camera at 30, 45 and zoom 2 would also tell of three changes.
    this._xRotation = MeshModel.DEFAULT_ROTATION;
    this._yRotation = MeshModel.DEFAULT_ROTATION;
    this._zoom = MeshModel.DEFAULT_ZOOM;
    // The target can be restored only while a viewer plays this model and a file has been framed.
    // Otherwise just the angles and the zoom are reset.
    if (this.playableElement instanceof MeshModelPlayerAdapter && this.initialCameraTarget) {
      this.playableElement.setCameraTarget(this.initialCameraTarget);
    }
    this.raiseCameraIsReset();
  }

  @Action({ displayName: 'Set auto-rotation', description: 'Set auto-rotation around the y axis.' })
  setAutoRotation(
    @Given('autoRotate', 'Auto-rotate', Boolean) autoRotate: boolean,
    @Given('speed', 'Speed', Number) speed?: number,
  ): void {
    // Compared before the next line overwrites the old value.
    const isSwitched = autoRotate !== this._autoRotate;
    this._autoRotate = autoRotate;
    // The storing has to stand on the left: after a true isSwitched, the operator would skip it
    // and the new speed would be lost. A missing speed or NaN keeps the former one, so switching
    // on with NaN at 180 stays at 180.
    if (this.#storeNumber('_autoRotateSpeed', speed) || isSwitched) {
      this.#reportAutoRotation();
    }
  }

  @Action({
    displayName: 'Set camera',
    description: 'Set camera using x, y rotation angles and zoom factor.',
  })
  setCamera(
    @Given('xRotation', 'X rotation', Number, xRange) xRotation?: number,
    @Given('yRotation', 'Y rotation', Number, yRange) yRotation?: number,
    @Given('zoom', 'Zoom', Number, zoomRange) zoom?: number,
  ): void {
    // All three are stored before the result is looked at; joined by a logical or, the first
    // success would keep the others from being stored. From 30, 45 and 2, setCamera(5) gives true,
    // false, false and raises one trigger with 5, 45 and 2.
    const stored = [
      this.#storeNumber('_xRotation', xRotation),
      this.#storeNumber('_yRotation', yRotation),
      this.#storeNumber('_zoom', zoom),
    ];
    if (stored.includes(true)) {
      this.#reportCamera();
    }
  }

  @Action({ displayName: 'Set interaction mode', description: 'Set interaction mode.' })
  setInteractionMode(
    @Given('interactionMode', 'Interaction mode', EMeshInteractionMode) mode: EMeshInteractionMode,
  ): void {
    this.interactionMode = mode;
  }

  /** Stored experiences call it; it changes nothing. */
  @Action({ displayName: 'Set model rotation', description: 'Set model rotation.' })
  setModelRotation(
    @Given('xRotation', 'X rotation', String) _x: string,
    @Given('yRotation', 'Y rotation', String) _y: string,
    @Given('zRotation', 'Z rotation', String) _z: string,
  ): void {}

  @Action({ displayName: 'Set animation', description: 'Set animation.' })
  setAnimation(@Given('animation', 'Animation', String) animation: string | number): void {
    // Goes through the setter, which converts a number to text and raises the trigger only for a
    // different name.
    this.currentAnimation = animation;
  }

  @Action({ displayName: 'Set material variant', description: 'Set material variant.' })
  setMaterialVariant(@Told('materialVariant', 'Material variant', String) name: string): void {
    this.currentMaterialVariant = name;
  }

  /** Whether the value was a new one. That is judged before it is brought within its limits. */
  #store(member: StoredMember, value: unknown): boolean {
    // With 30 stored, 120 is new and ends up as 90. Assigning 120 once more counts as new again,
    // because 120 is compared with 90.
    const isNew = isPresent(value) && value !== this[member];
    if (isNew) {
      // Object.assign sets the member like an ordinary assignment, so the declared property still
      // takes part and can apply its range.
      Object.assign(this, { [member]: value });
    }
    return isNew;
  }

  #storeNumber(member: StoredMember, value: unknown): boolean {
    // Arguments left out of an action arrive as undefined and are skipped here, which leaves the
    // stored value untouched and counts as no change.
    return isNumber(value) && this.#store(member, value);
  }

  #reportCamera(): void {
    // Read back from the element instead of taken from the caller, so the trigger carries the
    // values after their limits were applied.
    this.raiseCameraIsChanged(this.xRotation, this.yRotation, this.zoom);
  }

  #reportAutoRotation(): void {
    this.raiseAutoRotationIsChanged(this.autoRotate, this.autoRotateSpeed);
  }
}

/**
 * Names the members that #store may write. All of them are reported by one of the two report
 * methods, which the caller has to invoke.
 */
type StoredMember = '_xRotation' | '_yRotation' | '_zoom' | '_autoRotate' | '_autoRotateSpeed';

/** The type is that of the default, unless it is given. */
function declareIn(category: string) {
  // Returns a decorator factory bound to one category. The extra options are spread last, so a
  // type, range or item type given there wins over what was derived from the default.
  return (
    displayName: string,
    description: string,
    defaultValue: unknown,
    more?: PropertyOptions,
  ) =>
    Property({
      category,
      displayName,
      description,
      defaultValue,
      type: TypeConversionService.getType(defaultValue),
      ...more,
    });
}

/**
 * Describes a parameter without a range. If no description is given, the display name with a full
 * stop is used: 'New animation' becomes 'New animation.'.
 */
function Told(
  name: string,
  displayName: string,
  type: ValueType,
  description = `${displayName}.`,
): ParameterDecorator {
  return Parameter({ name, displayName, description, type });
}

function Given(
  name: string,
  displayName: string,
  type: ValueType,
  range?: typeof xRange,
): ParameterDecorator {
  // Spreading the range adds its minimum and maximum to the declaration; without a range, nothing
  // is added.
  return Parameter({ name, displayName, description: displayName, type, ...range });
}
