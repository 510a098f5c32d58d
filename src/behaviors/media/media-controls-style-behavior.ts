/*
 * Declares the optional colours, shapes and icons of the controls over an element's content. The
 * class has no logic and sets no values itself; each decorator registers its member under a title
 * and with the type of its value, and a reader has to be ready for undefined and null.
 */
import { Resource } from '../../core/resources/resource';
import { Color } from '../../core/values/color';
import { StyleOption } from '../shared/style-option';

/** An element that says how the controls over its content look. */
export class MediaControlsStyleBehavior {
  static readonly className = 'MediaControlsStyleBehavior';

  @StyleOption('Controls fill color', Color) controlsFillColor?: Color | null;
  @StyleOption('Controls outline color', Color) controlsOutlineColor?: Color | null;
  @StyleOption('Controls radius', Number) controlsRadius?: number | null;
  @StyleOption('Controls flat', Boolean) controlsFlat?: boolean | null;
  @StyleOption('Controls shadow', Boolean) controlsShadow?: boolean | null;
  /**
   * The title speaks of the timeline and the member of the tracking bar, so a search for one does
   * not find the other.
   */
  @StyleOption('Timeline font color', Color) trackingBarFontColor?: Color | null;
  @StyleOption('Navigation Icon', Resource) navigationIcon?: Resource | null;
  @StyleOption('Rewind Button Icon', Resource) rewindButtonIcon?: Resource | null;
  @StyleOption('Play Button Icon', Resource) playButtonIcon?: Resource | null;
  @StyleOption('Pause Button Icon', Resource) pauseButtonIcon?: Resource | null;
  @StyleOption('Mute Icon', Resource) muteIcon?: Resource | null;
  /**
   * The ranges in these three titles share their limits, 33% and 66%, and nothing here settles
   * which icon a limit belongs to.
   */
  @StyleOption('Volume Level 1 (0%-33%) Icon', Resource) volumeLevel1Icon?: Resource | null;
  @StyleOption('Volume Level 2 (33%-66%) Icon', Resource) volumeLevel2Icon?: Resource | null;
  @StyleOption('Volume Level 3 (66%-100%) Icon', Resource) volumeLevel3Icon?: Resource | null;
  @StyleOption('Reset Button Icon', Resource) resetButtonIcon?: Resource | null;
  @StyleOption('Refresh Button Icon', Resource) refreshButtonIcon?: Resource | null;
  @StyleOption('Stop Loading Button Icon', Resource) stopLoadingButtonIcon?: Resource | null;
  @StyleOption('Keyboard Button Icon', Resource) keyboardButtonIcon?: Resource | null;
}
