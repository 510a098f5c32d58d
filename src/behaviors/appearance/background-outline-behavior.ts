/*
 * Declares the look of an element as properties, and three actions that change some of them. The
 * actions do no work of their own: they pass the name of a member, its target and the optional
 * animation to shared helpers, and return the promise of the helper so that callers can wait for
 * the change. Default colours depend on the kind of element.
 */
import {
  type AnimationConfiguration,
  AnimationParameter,
} from '../../core/animation/animation-configuration';
import { Action } from '../../core/declaration/action';
import { isKorvelCollection } from '../../core/declaration/brands';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { EBackgroundType } from '../../core/element-json/enumerations';
import { Resource } from '../../core/resources/resource';
import { Color, SolidColor } from '../../core/values/color';
import { changeColor, changeMember } from '../shared/animated-change';

/** An element with a background, an outline, round corners and a shadow. */
export class BackgroundOutlineBehavior {
  static readonly className = 'BackgroundOutlineBehavior';

  /**
   * Colour, image and video each have a property of their own; this one only tells which kind is
   * meant.
   */
  @Property({
    displayName: 'Background type',
    description: 'Background type (color, image, video).',
    type: EBackgroundType,
    defaultValue: EBackgroundType.Color,
  })
  backgroundType!: EBackgroundType;

  /**
   * The default is a function because it has to look at the element: a collection starts
   * transparent, anything else black.
   */
  @Property({
    displayName: 'BackgroundColor',
    description: 'Indicates the color of the background.',
    type: Color,
    defaultValue: getDefaultColor,
  })
  backgroundColor!: Color;

  @Property({
    displayName: 'BackgroundImage',
    description: 'Indicates the image of the background.',
    type: Resource,
    defaultValue: 'assets/defaultAssets/DefaultImage.png',
  })
  backgroundImage!: Resource;

  @Property({
    displayName: 'BackgroundVideo',
    description: 'Indicates the video of the background.',
    type: Resource,
    defaultValue: 'assets/defaultAssets/DefaultVideo.mp4',
  })
  backgroundVideo!: Resource;

  @Property({
    displayName: 'Outline color',
    description: 'Indicates the outline color of the element.',
    type: Color,
    defaultValue: getDefaultColor,
  })
  outlineColor!: Color;

  /**
   * The lower limit also holds for the action below: a thickness of -3 ends as 0.
   */
  @Property({
    displayName: 'Outline thickness',
    description: 'Indicates the thickness of the border.',
    type: Number,
    defaultValue: 0,
    minValue: 0,
  })
  outlineThickness!: number;

  @Property({
    displayName: 'Radius',
    description: 'Radius',
    type: Number,
    defaultValue: 0,
    minValue: 0,
  })
  radius!: number;

  @Property({
    displayName: 'Shadow',
    description: 'Display the shadow of the element.',
    type: Boolean,
    defaultValue: false,
  })
  displayShadow!: boolean;

  /**
   * A gradient as the target is shown at once, even with an animation. A fade that starts from a
   * gradient begins with its first colour, and a later call wins over a fade that is still
   * running.
   */
  @Action({ displayName: 'Set background color' })
  changeBackgroundColor(
    @Parameter({
      name: 'backgroundColor',
      displayName: 'Color',
      description: 'Desired color of the background',
      type: Color,
    })
    backgroundColor: Color,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    // The member is named by a text, which has to stay equal to the name of the property.
    return changeColor(this, 'backgroundColor', backgroundColor, configuration);
  }

  @Action({ displayName: 'Set outline color' })
  changeOutlineColor(
    @Parameter({
      name: 'outlineColor',
      displayName: 'Outline Color',
      description: 'Desired outline color of the element',
      type: Color,
    })
    outlineColor: Color,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    return changeColor(this, 'outlineColor', outlineColor, configuration);
  }

  @Action({ displayName: 'Set outline thickness' })
  changeOutlineThickness(
    @Parameter({
      name: 'thickness',
      displayName: 'Thickness',
      description: 'Desired thickness of the element',
      type: Number,
    })
    thickness: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    // The parameter is named `thickness` but the member `outlineThickness`, unlike in the colour
    // actions, where both names are the same.
    return changeMember(this, 'outlineThickness', thickness, configuration);
  }
}

/** Collections let what is below them shine through. */
function getDefaultColor(element: object): Color {
  // The outline shares this default, so a collection starts with a transparent outline too.
  return isKorvelCollection(element) ? SolidColor.TransparentBlack : SolidColor.Black;
}
