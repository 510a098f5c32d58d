import { ServiceRegistry } from '../../core/declaration/service-registry';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import type { KorvelElement } from '../../runtime/element/korvel-element';

/** What a playing medium, or a collection inside an item, reports of itself. */
export type PlayableReport = 'playing' | 'paused' | 'stopped' | 'looped' | 'ended' | 'error';

/**
 * A medium, or a collection inside an item, that an autoscroll plays. It reports its new state before
 * these operations return.
 */
export interface AutoscrollPlayable extends KorvelElement {
  /** Names the item of an autoscrolling collection that it lies in; empty outside of any. */
  readonly autoscrollScope: PropagatingProperty<string>;
  playForAutoscroll(): void;
  pauseForAutoscroll(): void;
  stopForAutoscroll(): void;
}

/**
 * What behaviours tell the autoscroll manager. It knows the behaviours, so they find it by its service
 * name; they hear of everything at once, inside the call.
 */
export interface AutoscrollReceiver {
  registerPlayable(playable: AutoscrollPlayable, scope: string): void;
  unregisterPlayable(playable: AutoscrollPlayable, scope: string): void;
  notifyPlayableItemState(
    scope: string,
    playable: AutoscrollPlayable,
    report: PlayableReport,
  ): void;
  notifyPlayableItemVisibility(
    scope: string,
    playable: AutoscrollPlayable,
    isVisible: boolean,
  ): void;
  notifyActivityDetected(
    collection: KorvelElement,
    source: KorvelElement,
    activityType: string,
  ): void;
}

/** Absent while nothing loaded can scroll by itself. */
export function findAutoscrollManager(): AutoscrollReceiver | undefined {
  return ServiceRegistry.getService('AutoscrollManager') as AutoscrollReceiver | undefined;
}

/** Takes a playable from one item's playlist to another's. The empty scope names no item. */
export function moveRegistration(playable: AutoscrollPlayable, from: string, to: string): void {
  if (to === from) {
    return;
  }
  if (to) {
    findAutoscrollManager()?.registerPlayable(playable, to);
  }
  if (from) {
    findAutoscrollManager()?.unregisterPlayable(playable, from);
  }
}
