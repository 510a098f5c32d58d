/*
 * Declares the settings for the buttons of a container's bar: three switches for which of them
 * appear, and optional colours, shapes and icons for how they look. The class holds no logic; its
 * decorators register the members under the titles given here.
 */
import { Property } from '../../core/declaration/property';
import { Resource } from '../../core/resources/resource';
import { Color } from '../../core/values/color';
import { StyleOption } from '../shared/style-option';

/** A container that says which buttons its bar has and how they look. */
export class DisplayBarBehavior {
  static readonly className = 'DisplayBarBehavior';

  /**
   * The switches are off unless configured, so a bar shows none of these buttons by default.
   */
  @ButtonOption('Show close button') showCloseButton!: boolean;
  @ButtonOption('Show maximize button') showMaximizeButton!: boolean;
  @ButtonOption('Show minimize button') showMinimizedButton!: boolean;

  /**
   * Unlike the switches, the style options may be undefined or null, and a reader has to cope with
   * both.
   */
  @StyleOption('Display buttons fill color', Color) displayButtonsFillColor?: Color | null;
  @StyleOption('Display buttons outline color', Color) displayButtonsOutlineColor?: Color | null;
  @StyleOption('Display buttons pressed color', Color) displayButtonsPressedColor?: Color | null;
  @StyleOption('Display buttons checked color', Color) displayButtonsCheckedColor?: Color | null;
  @StyleOption('Display buttons radius', Number) displayButtonsRadius?: number | null;
  @StyleOption('Display buttons flat', Boolean) displayButtonsFlat?: boolean | null;
  @StyleOption('Display buttons shadow', Boolean) displayButtonsShadow?: boolean | null;
  @StyleOption('Close Button Icon', Resource) closeButtonIcon?: Resource | null;
  @StyleOption('Minimize Button Icon', Resource) minimizeButtonIcon?: Resource | null;
  @StyleOption('Maximize Button Icon', Resource) maximizeButtonIcon?: Resource | null;
  @StyleOption('Unmaximize Button Icon', Resource) unmaximizeButtonIcon?: Resource | null;
  @StyleOption('Pin Button Icon', Resource) pinButtonIcon?: Resource | null;
  @StyleOption('Unpin Button Icon', Resource) unpinButtonIcon?: Resource | null;
}

/**
 * Has to remain a function declaration: the decorators above call it while the class is being
 * defined, when a constant at this place could not be read yet.
 */
function ButtonOption(displayName: string): PropertyDecorator {
  return Property({ displayName, description: displayName, type: Boolean, defaultValue: false });
}
