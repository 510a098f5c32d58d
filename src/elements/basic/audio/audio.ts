/*
 * Declares the Audio element, which adds no logic of its own and is put together from behaviors
 * for source, playback, volume, timeline, taps, gestures and the style of its controls.
 */
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { MediaControlsStyleBehavior } from '../../../behaviors/media/media-controls-style-behavior';
import { PlayableBehavior } from '../../../behaviors/media/playable-behavior';
import { SourceBehavior } from '../../../behaviors/media/source-behavior';
import { TimelineBehavior } from '../../../behaviors/media/timeline-behavior';
import { VolumeBehavior } from '../../../behaviors/media/volume-behavior';
import { Asset } from '../../../core/declaration/asset';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Merges with the class of the same name, which gives the class the members of the behaviors for
 * the type checker only. The list in the decorator names them at run time, so the two lists must
 * be changed together.
 */
export interface Audio
  extends
    SourceBehavior,
    PlayableBehavior,
    VolumeBehavior,
    TimelineBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    MediaControlsStyleBehavior {}

/** A sound. All that is seen of it is its bar. */
@Asset({
  name: 'Audio',
  behaviors: [
    SourceBehavior,
    PlayableBehavior,
    VolumeBehavior,
    TimelineBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    MediaControlsStyleBehavior,
  ],
})
export class Audio extends KorvelElement {
  static override readonly className: string = 'Audio';
}
