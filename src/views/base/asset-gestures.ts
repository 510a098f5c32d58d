/*
 * Connects a view to the gesture manager of its host. Each call of bind releases what the last one
 * bound and then binds the gestures asked for, keeping the matching removals in one set of
 * subscriptions. The manager itself stays until destroy.
 */
import { EGestureEvent, type GestureEvent } from '../gestures/gesture-event';
import { GestureManager } from '../gestures/gesture-manager';
import { GestureRegistry } from '../gestures/gesture-registry';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { Subscriptions } from './subscriptions';

interface GestureReceiver {
  readonly element: KorvelElement | null | undefined;
  onTap(event: GestureEvent): void;
  onSwipe(event: GestureEvent): void;
  onPointerDown(event: PointerEvent): void;
  onPointerUp(event: PointerEvent): void;
}

/**
 * A field left out counts as not needed, so an empty object releases everything.
 */
export interface GestureNeeds {
  tap?: boolean;
  doubleTap?: boolean;
  swipe?: boolean;
}

const { SingleTap, DoubleTap, SwipeLeft, SwipeRight, SwipeUp, SwipeDown } = EGestureEvent;
const swipes = [SwipeLeft, SwipeRight, SwipeUp, SwipeDown];

/** Hands an asset's view the gestures that it needs. */
export class AssetGestures {
  readonly #host: HTMLElement;
  readonly #view: GestureReceiver;
  readonly #manager: GestureManager;
  readonly #bound = new Subscriptions();

  constructor(host: HTMLElement, view: GestureReceiver) {
    this.#host = host;
    this.#view = view;
    this.#manager = new GestureManager(host);
  }

  /** In place of those bound before; a gesture that is under way goes on. */
  bind({ tap, doubleTap, swipe }: GestureNeeds): void {
    const view = this.#view;
    const manager = this.#manager;
    this.#bound.end();
    if (tap) {
      manager.on(SingleTap, (event) => view.onTap(event));
    }
    if (doubleTap) {
      manager.on(DoubleTap, (event) => view.onTap(event));
    }
    if (tap || doubleTap) {
      // Takes off both types even if one was bound; the next bind starts from nothing either way.
      this.#bound.add(() => manager.off(SingleTap, DoubleTap));
      this.#bound.listen(this.#host, 'pointerdown', view.onPointerDown.bind(view));
      this.#bound.listen(this.#host, 'pointerup', view.onPointerUp.bind(view));
    }
    for (const type of swipe ? swipes : []) {
      // The view goes along with its method, which is handed over unbound.
      GestureRegistry.registerSwipe(manager, type, view, view.onSwipe);
      this.#bound.add(() => GestureRegistry.unregisterSwipe(manager, type));
    }
  }

  destroy(): void {
    // The removals call the manager, so they run before it is destroyed.
    this.#bound.end();
    this.#manager.destroy();
  }
}
