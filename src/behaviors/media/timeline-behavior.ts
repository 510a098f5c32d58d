import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { PlayableElement } from './playable-element';

/** An element with a bar that shows how far its medium has played. */
export class TimelineBehavior {
  static readonly className = 'TimelineBehavior';

  _mediaTimelineElement?: PlayableElement;

  @Property({
    displayName: 'Show Timeline',
    description: 'Show Timeline in controls bar',
    type: Boolean,
    defaultValue: false,
  })
  showTimeline!: boolean;

  /** The player in the element's view; the last one counts until it is released. */
  get mediaTimelineElement(): PlayableElement | undefined {
    return this._mediaTimelineElement;
  }

  set mediaTimelineElement(player: PlayableElement | null | undefined) {
    this._mediaTimelineElement = player ?? this._mediaTimelineElement;
  }

  /** For a view that goes, which its player would keep alive. */
  releaseTimelineElement(player: PlayableElement): void {
    if (this._mediaTimelineElement === player) {
      this._mediaTimelineElement = undefined;
    }
  }

  @Trigger({
    name: 'TimelineMoved',
    displayName: 'Timeline Moved',
    description: 'Raised when the media timeline was moved by interaction',
  })
  raiseTimelineMoved(): void {}
}
