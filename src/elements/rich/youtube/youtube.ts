/*
 * Describes a video element whose `source` accepts either a full address or a bare video
 * identifier and keeps just the identifier where it can find one. Each value assigned to `source`
 * is first turned into text, then matched against one pattern, and the result lands in the
 * declared property `_source`, which the getter reads back. The other media and input members come
 * from the listed behaviours.
 */
import { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { PlayableBehavior } from '../../../behaviors/media/playable-behavior';
import { SourceBehavior } from '../../../behaviors/media/source-behavior';
import { TimelineBehavior } from '../../../behaviors/media/timeline-behavior';
import { VolumeBehavior } from '../../../behaviors/media/volume-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import { Resource } from '../../../core/resources/resource';
import { TypeConversionService } from '../../../core/values/type-conversion-service';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * The single group captures up to the next `#`, `&` or `?`, so an address ending in
 * `watch?v=abc123&t=5` gives `abc123`. Text that does not begin with `http` never matches.
 */
const identifierInAddress = /^http.*(?:youtu.be\/|v\/|u\/\w\/|embed\/|watch\?v=)([^#&?]*)/;

/**
 * Merges with the class of the same name, so the type checker sees the behaviours' members on it.
 * An interface leaves nothing at run time, which is why the decorator lists the behaviours again;
 * keep both lists alike.
 */
export interface YouTubeModel
  extends
    TapBehavior,
    GestureDetectedBehavior,
    PlayableBehavior,
    VolumeBehavior,
    FillBehavior,
    TimelineBehavior,
    SourceBehavior {}

/** A video of the video service. */
@Asset({
  name: 'YouTube',
  behaviors: [
    TapBehavior,
    GestureDetectedBehavior,
    PlayableBehavior,
    VolumeBehavior,
    FillBehavior,
    TimelineBehavior,
    SourceBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class YouTubeModel extends KorvelElement {
  static override readonly className: string = 'YouTubeModel';

  @Property({
    displayName: 'Url',
    description: 'Youtube url or id.',
    type: String,
    defaultValue: '',
  })
  _source!: string;

  /** The video's identifier, taken from an address where one is given. */
  get source(): string {
    return this._source;
  }

  set source(given: Resource | string | null | undefined) {
    // "Change Content" makes a resource of its parameter, whose text would be the address of a file.
    const text =
      given instanceof Resource
        ? given.getValue()
        : String(TypeConversionService.convert(given, String) ?? '');
    // Without a match the text is kept whole, so a bare identifier passes through unchanged, and
    // null ends up as an empty string.
    this._source = identifierInAddress.exec(text)?.[1] ?? text;
  }
}
