/*
 * Binds pan and swipe callbacks to a gesture manager, turning an event's deltas from the page's
 * axes into those of the owner's element on the way. A pan callback is attached under its own
 * event name. Swipe callbacks are kept in a map for each manager, behind a single listener that
 * picks one of them by the direction of the turned deltas. Both kinds of listener change the event
 * in place and stop its propagation.
 */
import { EPinState, EPinboardContainerType } from '../../core/element-json/enumerations';
import { ExperienceService } from '../../core/experience/experience-service';
import { isPresent } from '../../core/utils/is-present';
import { turnVector } from '../../core/utils/turn-vector';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { ElementViews } from '../../runtime/element/element-views';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { EGestureEvent, type GestureEvent, type GestureListener } from './gesture-event';
import type { GestureManager } from './gesture-manager';

/** The view or directive that listens. */
interface Owner {
  readonly element?: KorvelElement | null;
}

/**
 * Weak keys let the callbacks go together with their manager, without any clearing here.
 */
const swipeCallbacks = new WeakMap<GestureManager, Map<string, GestureListener>>();

/** Pans and swipes as an element sees them, however it is turned on the screen. They go no further out. */
export class GestureRegistry {
  static registerPan(
    manager: GestureManager,
    eventName: EGestureEvent,
    owner: Owner,
    callback: GestureListener,
  ): void {
    manager.on(eventName, (event) => {
      // Only the deltas are turned. The velocities stay as they came, so a callback that uses them
      // has to turn them itself.
      turnIntoFrameOf(owner, event);
      event.stopPropagation();
      callback.call(owner, event);
    });
  }

  static unregisterPan(manager: GestureManager, eventName: EGestureEvent): void {
    manager.off(eventName);
  }

  /** For one direction, or for "swipe", which takes them all as they are. */
  static registerSwipe(
    manager: GestureManager,
    eventName: EGestureEvent,
    owner: Owner,
    callback: GestureListener,
  ): void {
    // The map is shared by all swipe registrations of a manager, and registering a name again
    // replaces its callback.
    const callbacks = swipeCallbacks.get(manager) ?? new Map<string, GestureListener>();
    swipeCallbacks.set(manager, callbacks.set(eventName, callback));
    // Taken off before it is put on again, so that callbacks for several directions don't each
    // bring a listener and answer one swipe repeatedly. The new listener passes on the latest
    // owner.
    manager.off(EGestureEvent.Swipe);
    manager.on(EGestureEvent.Swipe, (event) => {
      // Comes before the check, so a swipe that is dropped below goes no further out either.
      event.stopPropagation();
      const views = [...ElementViews.around(event.firstTarget)];
      // There the movement moves the item.
      if (!views.some((view) => this.isManipulablePinboardContainer(view))) {
        this.handleSwipe(owner, callbacks, event);
      }
    });
  }

  static unregisterSwipe(manager: GestureManager, eventName: EGestureEvent): void {
    const callbacks = swipeCallbacks.get(manager);
    // A name that was not registered deletes nothing and leaves the listener alone; it goes with
    // the last callback.
    if (callbacks?.delete(eventName) && callbacks.size === 0) {
      manager.off(EGestureEvent.Swipe);
    }
  }

  static isManipulablePinboardContainer(candidate: Owner | null | undefined): boolean {
    // Without an element or a container the pin state is undefined, and the answer is false.
    const { pinState, type } = (candidate?.element?.container ?? {}) as Partial<PinboardContainer>;
    return (
      isPresent(pinState) &&
      (type === EPinboardContainerType.Free ||
        (type === EPinboardContainerType.Pin && pinState === EPinState.Unpinned))
    );
  }

  static handleSwipe(
    owner: Owner,
    callbacks: ReadonlyMap<string, GestureListener>,
    event: GestureEvent,
  ): void {
    // A callback for "swipe" takes precedence: the event then keeps its type and page deltas, and
    // those for single directions are not called. Otherwise, on a screen turned by 180 degrees,
    // deltas of (100, 0) become about (-100, 0) and call the one for swiping left.
    if (!callbacks.has(EGestureEvent.Swipe)) {
      turnIntoFrameOf(owner, event);
      event.type = swipeTypeOf(event);
    }
    callbacks.get(event.type)?.call(owner, event);
  }
}

function turnIntoFrameOf(owner: Owner, event: GestureEvent): void {
  let degrees = ExperienceService.getInstance().orientation;
  // Each container holds only its own turn, so those of all ancestors are added to the screen's:
  // 90 within 30 on an upright screen makes 120. Without an element the screen's alone counts.
  for (let element = owner.element; element; element = element.parent) {
    degrees += element.container?.orientation?.localValue ?? 0;
  }
  const { x, y } = turnVector(event.deltaX, event.deltaY, -degrees);
  [event.deltaX, event.deltaY] = [x, y];
}

function swipeTypeOf({ deltaX, deltaY }: GestureEvent): EGestureEvent {
  // A tie counts as vertical: (50, 50) is a swipe down.
  if (Math.abs(deltaX) > Math.abs(deltaY)) {
    return deltaX > 0 ? EGestureEvent.SwipeRight : EGestureEvent.SwipeLeft;
  }
  return deltaY > 0 ? EGestureEvent.SwipeDown : EGestureEvent.SwipeUp;
}
