/*
 * Connects a playable element with what changes around it: its autoscroll scope, its source, the
 * events of its player and whether its container is shown. Scope and source are followed from
 * construction on, the container from the first player on, and a player until another or none
 * takes its place. The handlers are arrow functions in fields, so that the same reference serves
 * to subscribe and to unsubscribe.
 */
import { isPresent } from '../../core/utils/is-present';
import type { ElementContainer } from '../../runtime/element/element-container';
import { findAutoscrollManager, moveRegistration } from '../autoscroll/autoscroll-receiver';
import { EPlayableState } from '../shared/enumerations';
import type { PlayableBehavior } from './playable-behavior';
import type { PlayableElement } from './playable-element';
import type { SourceBehavior } from './source-behavior';

/** Everything that one playable element listens to. */
export class PlayableListeners {
  private registeredScope = '';
  private followedContainer: ElementContainer | null = null;
  private path: string | null | undefined;

  constructor(private readonly media: PlayableBehavior & Partial<SourceBehavior>) {
    media.subscribeToPropertyChanged('autoscrollScope.resultingValue', this.onScopeChanged);
    media.subscribeToPropertyChanged('source', this.onSourceChanged);
    this.path = media.getSourceRelativePath?.();
  }

  followPlayer(player?: PlayableElement | null, former?: PlayableElement | null): void {
    // Later players find the container already followed, so showing it isn't answered twice. If
    // there was no container yet, the next player tries again.
    if (player && !this.followedContainer) {
      this.followedContainer = this.media.container;
      this.followedContainer?.isShown.subscribeToResultingValueChanged(this.onShownChanged);
    }
    former?.unlistenIsReadyEvent(this.onReady);
    former?.unlistenToEndedEvent?.(this.onEnded);
    former?.unlistenToErrorEvent?.(this.onError);
    player?.listenIsReadyEvent(this.onReady);
    player?.listenToEndedEvent?.(this.onEnded);
    player?.listenToErrorEvent?.(this.onError);
  }

  dispose(): void {
    this.media.unsubscribeFromPropertyChanged(
      'autoscrollScope.resultingValue',
      this.onScopeChanged,
    );
    this.media.unsubscribeFromPropertyChanged('source', this.onSourceChanged);
    this.followedContainer?.isShown.unsubscribeFromResultingValueChanged(this.onShownChanged);
    // Called directly, as the subscription is already gone, to take the element out of the scope
    // it was last registered in.
    this.onScopeChanged('');
  }

  private readonly onScopeChanged = (scope: string): void => {
    const formerScope = this.registeredScope;
    this.registeredScope = scope;
    moveRegistration(this.media, formerScope, scope);
  };

  private readonly onSourceChanged = (source: unknown): void => {
    const isPlaying = this.media.playableState === EPlayableState.PLAYING;
    // A playing medium takes the new address at once. Otherwise none is kept, and the next start
    // takes the source of that time.
    this.media.playedUrl = isPlaying && isPresent(source) ? String(source) : undefined;
    // The address itself also changes with each renewal of its signature.
    const path = this.media.getSourceRelativePath?.();
    // A first path after none is not another medium, so a position chosen before it was known is
    // kept.
    if (this.path && path !== this.path) {
      this.media.forgetMedium();
    }
    this.path = path;
  };

  private readonly onReady = (): void => {
    const player = this.media.playableElement;
    if (player) {
      this.media.learnDuration(player.getDuration());
    }
  };

  private readonly onEnded = (): void => {
    this.media.handleEnd();
  };

  private readonly onError = (): void => {
    this.media.playableState = EPlayableState.ERROR;
  };

  private readonly onShownChanged = (isShown: boolean): void => {
    const { media } = this;
    if (!isShown && media.playableState === EPlayableState.PLAYING && media.pauseWhenHidden) {
      // Tells this pause from one that was asked for, which showing must not undo.
      media._pausedWhenHidden = true;
      media.pause();
    } else if (isShown && (media._pausedWhenHidden || (media.canAutoplay && media._neverPlayed))) {
      // Handing back the present flag lets a run that the visitor started still count as the
      // visitor's.
      media.play(media._playedFromUserActivity);
    }
    const scope = media.autoscrollScope.resultingValue;
    findAutoscrollManager()?.notifyPlayableItemVisibility(scope, media, isShown);
  };
}
