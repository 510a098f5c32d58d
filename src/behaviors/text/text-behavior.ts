/*
 * Declares the properties that describe a text and its style, and the actions that change them.
 * The changes of colour and size are handed to shared helpers, which can spread them over time and
 * return a promise, while the other actions assign their values directly. A new font is merged
 * with the current one, so that callers may name just the parts they want to change. The adapted
 * size and the height that goes with it are only declared here, not computed.
 */
import {
  type AnimationConfiguration,
  AnimationParameter,
} from '../../core/animation/animation-configuration';
import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Color, SolidColor } from '../../core/values/color';
import { Font } from '../../core/values/font';
import { changeColor, changeMember } from '../shared/animated-change';

/**
 * The string values are what the properties hold: a new label has 'Left' as its horizontal
 * alignment.
 */
export enum EHorizontalAlignment {
  LEFT = 'Left',
  CENTER = 'Center',
  RIGHT = 'Right',
}

export enum EVerticalAlignment {
  TOP = 'Top',
  CENTER = 'Center',
  BOTTOM = 'Bottom',
}

/** What happens to text that does not fit its box. */
export enum ETextOverflow {
  CLIP = 'Clip',
  ELLIPSIS = 'Ellipsis',
  /**
   * The value is plural while the member's name is singular, so a record has to say 'Scrollbars'.
   */
  SCROLLBAR = 'Scrollbars',
}

/** An element that shows text in one style. Sizes are in pixels of the experience. */
export class TextBehavior {
  static readonly className = 'TextBehavior';

  /**
   * The declared type also converts: a record that gives the number 2026 yields the text '2026'.
   */
  @Property({
    displayName: 'Text',
    description: 'Indicates the text to display.',
    type: String,
    defaultValue: 'Text',
  })
  text!: string;

  @Property({
    displayName: 'Font color',
    description: 'Indicates the color of the font.',
    type: Color,
    defaultValue: SolidColor.DefaultBlackFont,
  })
  fontColor!: Color;

  @Property({
    displayName: 'Font size',
    description: 'Indicates the size of the font.',
    type: Number,
    defaultValue: 25,
  })
  fontSize!: number;

  /**
   * Code that reads the font has to cope with both null and undefined: a new label reports
   * undefined although the default is null.
   */
  @Property({
    displayName: 'Font',
    description: 'Indicates the font.',
    type: Font,
    defaultValue: null,
  })
  font?: Font | null;

  @Property({
    displayName: 'Minimum Font size',
    description: 'Indicates the minimum size of the font.',
    type: Number,
    defaultValue: 5,
  })
  minFontSize!: number;

  @Property({
    displayName: 'Bold',
    description: 'Indicates the text is bold.',
    type: Boolean,
    defaultValue: false,
  })
  isBold!: boolean;

  @Property({
    displayName: 'Italic',
    description: 'Indicates the text is italic.',
    type: Boolean,
    defaultValue: false,
  })
  isItalic!: boolean;

  @Property({
    displayName: 'Underline',
    description: 'Indicates the text is underline.',
    type: Boolean,
    defaultValue: false,
  })
  isUnderline!: boolean;

  @Property({
    displayName: 'Horizontal alignment',
    description: 'Indicates the horizontal alignment of the text.',
    type: EHorizontalAlignment,
    defaultValue: EHorizontalAlignment.LEFT,
  })
  horizontalAlignment!: EHorizontalAlignment;

  @Property({
    displayName: 'Vertical alignment',
    description: 'Indicates the vertical alignment of the text.',
    type: EVerticalAlignment,
    defaultValue: EVerticalAlignment.CENTER,
  })
  verticalAlignment!: EVerticalAlignment;

  /**
   * `TextInputBehavior` declares this property again with a default of false, so a change of the
   * default here does not reach text fields.
   */
  @Property({
    displayName: 'Line wrap',
    description: 'Indicates line is wrap.',
    type: Boolean,
    defaultValue: true,
  })
  isLineWrap!: boolean;

  @Property({
    displayName: 'Overflow',
    description: 'Indicates text overflow.',
    type: ETextOverflow,
    defaultValue: ETextOverflow.CLIP,
  })
  overflow!: ETextOverflow;

  @Property({
    displayName: 'Adapt font size',
    description: 'Indicates text adapt font size.',
    type: Boolean,
    defaultValue: false,
  })
  isAdaptFontSize!: boolean;

  /**
   * Text fields have a default of their own, 4, in `TextInputBehavior`.
   */
  @Property({ displayName: 'Margin', description: 'Margin', type: Number, defaultValue: 0 })
  textMargin!: number;

  /** The size at which the text fits its box; null while the size is not adapted. */
  @InternalProperty({ affectRendering: true }) adaptedFontSize?: number | null;
  /** The height of the text at that size. */
  @InternalProperty() heightAfterAdaptFontSize?: number | null;

  /**
   * A current colour that is a gradient blends from its first colour. From a gradient that starts
   * with black to plain red, a linear animation has a red channel of about 127 at its middle.
   */
  @Action({ displayName: 'Set font color' })
  changeFontColor(
    @Parameter({
      name: 'color',
      displayName: 'Font Color',
      description: 'The font color to apply.',
      type: Color,
    })
    color: Color,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    // The property goes by name, so that the helper can both read the starting colour and write to
    // this element. The promise is passed on, and callers can wait for the end of the change.
    return changeColor(this, 'fontColor', color, configuration);
  }

  /**
   * With a configuration the size moves gradually: from 25 to 45 it passes 35 at the middle of a
   * linear animation. Without one the new size is applied at once. The body does not check
   * `minValue`, so a call from code with -3 stores -3.
   */
  @Action({ displayName: 'Set font size' })
  changeFontSize(
    @Parameter({
      name: 'size',
      displayName: 'Font Size',
      description: 'The font size to apply.',
      type: Number,
      minValue: 0,
    })
    size: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    return changeMember(this, 'fontSize', size, configuration);
  }

  @Action({ displayName: 'Set text' })
  changeText(
    @Parameter({
      name: 'text',
      displayName: 'Text',
      description: 'The text to set.',
      type: String,
    })
    text: string,
  ): void {
    this.text = text;
  }

  /**
   * Sets all four properties together. To change one of them, pass the current values of the other
   * three, since whatever is passed replaces what was there.
   */
  @Action({ displayName: 'Set text font style' })
  changeFontStyle(
    @Parameter({
      name: 'isBold',
      displayName: 'Bold',
      description: 'Bold the text.',
      type: Boolean,
    })
    isBold: boolean,
    @Parameter({
      name: 'isItalic',
      displayName: 'Italic',
      description: 'Italicize the text.',
      type: Boolean,
    })
    isItalic: boolean,
    @Parameter({
      name: 'isUnderline',
      displayName: 'Underline',
      description: 'Underline the text.',
      type: Boolean,
    })
    isUnderline: boolean,
    @Parameter({
      name: 'isLineWrap',
      displayName: 'Line wrap',
      description: 'Break a line of text into a new line.',
      type: Boolean,
    })
    isLineWrap: boolean,
  ): void {
    this.isBold = isBold;
    this.isItalic = isItalic;
    this.isUnderline = isUnderline;
    this.isLineWrap = isLineWrap;
  }

  /** What the new font leaves open stays as it is. */
  @Action({ displayName: 'Set font' })
  changeFont(
    @Parameter({
      name: 'value',
      displayName: 'The new font',
      description: 'The font to apply.',
      type: Font,
    })
    value: Partial<Font> | null,
  ): void {
    const { font } = this;
    // Builds a new font and leaves the former object untouched. Because of `||`, an empty string
    // counts as left open just like undefined, so a part can be replaced but not cleared, and a
    // null value keeps every part. For example, 'Arial', then italic with weight 300, then the
    // family 'Open Sans' gives 'Open Sans italic 300'. The constructor takes family, stretch,
    // weight and style in this order.
    this.font = new Font(
      value?.family || font?.family,
      value?.stretch || font?.stretch,
      value?.weight || font?.weight,
      value?.style || font?.style,
    );
  }
}
