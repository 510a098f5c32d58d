/*
 * Declares the gauge's model: a value, the two ends of its range, a fill direction and two
 * pictures. The view turns the value into a share of the range and clips the full picture by it.
 * The action is a guarded way to change the value, while direct assignment skips that guard.
 */
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Action } from '../../../core/declaration/action';
import { Asset } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { Property } from '../../../core/declaration/property';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { PictureProperty } from '../shared/picture-property';

/**
 * Each value equals its name, so a direction can be given as plain text. The view looks up its
 * layout by these values; a new direction needs an entry there too.
 */
export enum EGaugeDirectionMode {
  LeftToRight = 'LeftToRight',
  RightToLeft = 'RightToLeft',
  TopToBottom = 'TopToBottom',
  BottomToTop = 'BottomToTop',
}

export interface LinearGauge extends TapBehavior, GestureDetectedBehavior {}

/** Shows a value as the share of a full picture that covers an empty one. */
@Asset({ name: 'Linear Gauge', behaviors: [TapBehavior, GestureDetectedBehavior] })
export class LinearGauge extends KorvelElement {
  static override readonly className: string = 'LinearGauge';

  /**
   * With the default range, the initial 30 shows a gauge that is 30 percent full.
   */
  @Property({
    displayName: 'Value',
    description:
      "Sets the value to be represented. This value must be between 'Empty Value' and 'Full Value'.",
    type: Number,
    defaultValue: 30,
  })
  value!: number;

  /**
   * May be greater than the full value, which reverses the scale: with 100 here and 0 as full, a
   * value of 30 fills 70 percent.
   */
  @Property({
    displayName: 'Empty value',
    description: 'Sets the value corresponding to the empty gauge.',
    type: Number,
    defaultValue: 0,
  })
  emptyValue!: number;

  /**
   * If it equals the empty value there is no range to measure against, and the view shows the full
   * picture without a cut.
   */
  @Property({
    displayName: 'Full value',
    description: 'Sets the value corresponding to the full gauge.',
    type: Number,
    defaultValue: 100,
  })
  fullValue!: number;

  /**
   * Decides both the edge that is cut and whether the pictures are sized by height or by width.
   */
  @Property({
    displayName: 'GaugeDirectionMode',
    description:
      'Sets the direction used to fill the gauge. You can choose: Left to right, Right to left, Top to bottom, Bottom to top.',
    type: EGaugeDirectionMode,
    defaultValue: EGaugeDirectionMode.LeftToRight,
  })
  direction!: EGaugeDirectionMode;

  /**
   * Lies beneath the full picture and shows wherever that one is cut away.
   */
  @PictureProperty({
    displayName: 'Empty gauge image',
    description: 'Sets the image corresponding to the empty gauge.',
  })
  emptyImage!: string;

  /**
   * Stays at its full size at every value; only its visible part changes, so both pictures should
   * share the same proportions to line up.
   */
  @PictureProperty({
    displayName: 'Full gauge image',
    description: 'Sets the image corresponding to the full gauge.',
  })
  fullImage!: string;

  @Action({ displayName: 'Set value', description: 'Set the value to be represented.' })
  setValue(
    @Parameter({ name: 'value', displayName: 'Value', description: 'Value.', type: Number })
    value: number,
  ): void {
    // Null, undefined, NaN and numeric strings leave the old value in place. The range is not
    // applied: 120 is stored as 120 even when the full value is 100.
    if (typeof value === 'number' && !Number.isNaN(value)) {
      this.value = value;
    }
  }
}
