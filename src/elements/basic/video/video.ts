/*
 * Declares the model of a video: playback, volume, position and controls come from behaviours, and
 * the class adds what concerns the picture at rest and the end. The view reads poster to learn
 * whether a picture or a frame of the film has to serve. For that, initialize keeps a copy of the
 * first source, and hasInitialSource later compares the current one with it, because a generated
 * poster fits no other film.
 */
import { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { ToolsBarBehavior } from '../../../behaviors/items/tools-bar-behavior';
import { MediaControlsStyleBehavior } from '../../../behaviors/media/media-controls-style-behavior';
import {
  EShowControlsBehavior,
  PlayableBehavior,
} from '../../../behaviors/media/playable-behavior';
import { SourceBehavior } from '../../../behaviors/media/source-behavior';
import { TimelineBehavior } from '../../../behaviors/media/timeline-behavior';
import { VolumeBehavior } from '../../../behaviors/media/volume-behavior';
import { EPlayableState } from '../../../behaviors/shared/enumerations';
import { ShareableBehavior } from '../../../behaviors/sharing/shareable-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { Resource } from '../../../core/resources/resource';
import { ResourceService } from '../../../core/resources/resource-service';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { PictureProperty } from '../shared/picture-property';

enum EIdleImageType {
  VideoFrame = 'VideoFrame',
  Image = 'Image',
}

export enum EBehaviorWhenEnded {
  ShowStartupImage = 'ShowStartupImage',
  ShowLastImage = 'ShowLastImage',
}

/**
 * Lends the members of the behaviours to the class for the compiler. Asset gets the same ten at
 * run time, and the two lists must stay alike.
 */
export interface Video
  extends
    SourceBehavior,
    PlayableBehavior,
    VolumeBehavior,
    TimelineBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    ToolsBarBehavior,
    FillBehavior,
    MediaControlsStyleBehavior,
    ShareableBehavior {}

/** A film, with a picture to show while it rests. */
@Asset({
  name: 'Video',
  behaviors: [
    SourceBehavior,
    PlayableBehavior,
    VolumeBehavior,
    TimelineBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    ToolsBarBehavior,
    FillBehavior,
    MediaControlsStyleBehavior,
    ShareableBehavior,
  ],
})
export class Video extends KorvelElement {
  static override readonly className: string = 'Video';

  /** In seconds. */
  @Property({
    displayName: 'Startup Video Position',
    description: 'Indicate the frame poster of video.',
    type: Number,
    defaultValue: 2,
  })
  startupVideoPosition!: number;

  @Property({
    displayName: 'Idle Image Type',
    description: 'Indicate the idle image type.',
    type: EIdleImageType,
    defaultValue: EIdleImageType.VideoFrame,
  })
  idleImageType!: EIdleImageType;

  @PictureProperty({ displayName: 'Initial View', description: 'Source of poster for video.' })
  initialView!: string;

  /** A frame of the source that the author chose. */
  @PictureProperty({ displayName: 'Generated poster' })
  generatedPosterFrameUri!: string;

  @Property({
    displayName: 'Behavior when ended',
    description: 'Indicates the behavior when the video will be ended.',
    type: EBehaviorWhenEnded,
    defaultValue: EBehaviorWhenEnded.ShowStartupImage,
  })
  behaviorWhenEnded!: EBehaviorWhenEnded;

  /** The source that the author chose. */
  initialSource?: unknown;

  /** The address of the idle image; empty when a frame of the video has to serve. */
  get poster(): string {
    if (this.idleImageType === EIdleImageType.Image) {
      return this.initialView;
    }
    // After a change of source the generated poster would show a frame of another film, so an
    // empty string makes the view fall back on startupVideoPosition.
    return this.hasInitialSource() ? this.generatedPosterFrameUri : '';
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    const properties = configuration?.properties;
    if (properties?.['source']) {
      // Writes into the given configuration, before the base class receives it. An initialSource
      // that is already there is kept, so a configuration whose source has changed since still
      // knows the first one.
      properties['initialSource'] ??= properties['source'];
    }
    super.initialize(configuration);
  }

  /**
   * With temporary controls, playing alone is enough to hide them; in other states the base class
   * decides. With another behaviour the answer is false without asking it.
   */
  override areControlsHidden(): boolean {
    return (
      this.showControlsBehavior === EShowControlsBehavior.Temporary &&
      (this.playableState === EPlayableState.PLAYING || super.areControlsHidden())
    );
  }

  private hasInitialSource(): boolean {
    const { _source: source, initialSource } = this;
    // Reads the stored resource itself, because its value and its address are both needed below.
    // The initial source comes untyped from the configuration and can only be compared as a
    // string.
    if (!(source instanceof Resource) || typeof initialSource !== 'string') {
      return false;
    }
    // Takes the number after the last slash: 'files/42' gives 42. Without a slash lastIndexOf
    // gives -1, so the whole string is parsed; 'film.mp4' gives NaN, which fails the test for more
    // than zero.
    const identifier = parseInt(initialSource.slice(initialSource.lastIndexOf('/') + 1), 10);
    // Either the value is still the same string, or the number leads to a resource with the
    // address of the current source. The second way recognises the same film under another
    // notation.
    return (
      source.getValue() === initialSource ||
      (identifier > 0 && ResourceService.getResource(identifier)?.uri === source.url)
    );
  }
}
