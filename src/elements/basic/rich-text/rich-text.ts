/*
 * Declares the RichText element, whose HTML is held in one string property, with behaviours for
 * text, taps and gestures.
 */
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { TextBehavior } from '../../../behaviors/text/text-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { defineInitialValues } from '../../../runtime/element/initial-values';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Types the members that the behaviours bring to the class of the same name; the decorator lists
 * the same three.
 */
export interface RichText extends TextBehavior, TapBehavior, GestureDetectedBehavior {}

/** Text that brings its styles with it, as HTML. */
@Asset({ name: 'RichText', behaviors: [TextBehavior, TapBehavior, GestureDetectedBehavior] })
export class RichText extends KorvelElement {
  static override readonly className: string = 'RichText';

  @Property({ displayName: 'Text', description: 'HTML Text', type: String })
  text!: string;
}

// The property declares no default, so the empty starting text is set here.
defineInitialValues(RichText, { text: '' });
