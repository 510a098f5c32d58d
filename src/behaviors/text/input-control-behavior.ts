import { Property } from '../../core/declaration/property';
import { Color } from '../../core/values/color';

/** An element that says how the on-screen keyboard looks and what visitors may do with it. */
export class InputControlBehavior {
  static readonly className = 'InputControlBehavior';

  @Property({ displayName: 'Background color', type: Color })
  inputBackgroundColor?: Color | null;

  @Property({ displayName: 'Allow move', type: Boolean, defaultValue: false })
  allowMoveInputControl!: boolean;

  @Property({ displayName: 'Allow rotate', type: Boolean, defaultValue: false })
  allowRotateInputControl!: boolean;

  @Property({ displayName: 'Allow close', type: Boolean, defaultValue: false })
  allowCloseInputControl!: boolean;

  @Property({ displayName: 'Show/Hide with animation', type: Boolean, defaultValue: true })
  inputShowHideWithAnimation!: boolean;

  /** The keyboard's centre, in pixels of the experience. The keyboard writes where it was moved to. */
  @Property({ displayName: 'Center, x coordinate', type: Number })
  inputLocationX?: number | null;

  @Property({ displayName: 'Center, y coordinate', type: Number })
  inputLocationY?: number | null;

  @Property({ displayName: 'Scale factor', type: Number, defaultValue: 1 })
  scaleFactorInputControl!: number;
}
