import { ServiceRegistry } from '../core/declaration/service-registry';
import type { KorvelElement } from '../runtime/element/korvel-element';

/** What a playing medium, or a collection inside an item, reports of itself. */
export type PlayableReport = 'playing' | 'paused' | 'stopped' | 'looped' | 'ended' | 'error';

/**
 * What behaviours tell the autoscroll manager. It knows the behaviours, so they find it by its service
 * name; they hear of everything at once, inside the call.
 */
export interface AutoscrollReceiver {
  registerPlayable(playable: KorvelElement, scope: string): void;
  unregisterPlayable(playable: KorvelElement, scope: string): void;
  notifyPlayableItemState(scope: string, playable: KorvelElement, report: PlayableReport): void;
  notifyPlayableItemVisibility(scope: string, playable: KorvelElement, isVisible: boolean): void;
  notifyReachedIndexLimit(collection: KorvelElement, limit: 'first' | 'last'): void;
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
