/*
 * Ties one element to one host node for as long as the view shows it. Setting the element stores
 * it, and attaching waits for the first render; from then on a new element detaches the old one
 * and attaches at once. Attaching registers the view, lets derived classes follow the element, and
 * binds gestures when the element is loaded. Gestures then come back through onTap and onSwipe,
 * which call the element's raise methods. What attaching sets up is undone through the shared
 * subscriptions, so each attach has to be paired with a detach.
 */
import {
  type AfterViewInit,
  ChangeDetectorRef,
  Directive,
  ElementRef,
  Input,
  type OnDestroy,
  inject,
} from '@angular/core';
import type { GestureDetectedBehavior } from '../../behaviors/input/gesture-detected-behavior';
import { toPointerArguments } from '../../behaviors/shared/pointer-parameters';
import { type TapArguments, isTapBehavior } from '../../behaviors/input/tap-behavior';
import { EElementState } from '../../core/declaration/element-state';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import { ExperienceService } from '../../core/experience/experience-service';
import { Watchable } from '../../core/observation/watchable';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { type ElementView, ElementViews } from '../../runtime/element/element-views';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import {
  EGestureEvent,
  EGestureTrigger,
  ESwipeDirection,
  type GestureEvent,
} from '../gestures/gesture-event';
import { AssetGestures } from './asset-gestures';
import { Subscriptions } from './subscriptions';

/**
 * The event type is taken as it comes; nothing in this class allows for a container that is
 * turned.
 */
const swipeDirections: Record<string, ESwipeDirection> = {
  [EGestureEvent.SwipeLeft]: ESwipeDirection.DirectionW,
  [EGestureEvent.SwipeRight]: ESwipeDirection.DirectionE,
  [EGestureEvent.SwipeUp]: ESwipeDirection.DirectionN,
  [EGestureEvent.SwipeDown]: ESwipeDirection.DirectionS,
};

/**
 * The base of every element's view. It has the render engine refresh the view when the model changes,
 * and turns taps and swipes into the element's triggers. Its host is a block that fills the container.
 */
@Directive({ host: { class: 'assetView' } })
export abstract class AssetComponentBase<
  Model extends KorvelElement | null | undefined = KorvelElement,
>
  extends Watchable
  implements ElementView, AfterViewInit, OnDestroy
{
  readonly elementReference = inject<ElementRef<HTMLElement>>(ElementRef);
  readonly changeDetector = inject(ChangeDetectorRef);
  readonly experienceService = ExperienceService.getInstance();
  readonly isAssetView = true;
  /** Ends when the view goes or gets another element. */
  protected readonly subscriptions = new Subscriptions();

  #element!: Model;
  /**
   * False before the first render and again once the view is destroyed, so that setting an element
   * at those times attaches nothing.
   */
  #isViewInitialized = false;
  /**
   * Made at the first need for a gesture and dropped on detaching, so it does not outlive its
   * element.
   */
  #gestures: AssetGestures | undefined;

  constructor() {
    super();
    ElementViews.register(this.elementReference.nativeElement, this);
  }

  get element(): Model {
    return this.#element;
  }

  @Input()
  set element(element: Model) {
    const previous = this.#element;
    // Setting the same element again must change nothing, or its subscriptions and gestures would
    // be torn down and rebuilt.
    if (element !== previous) {
      this.#element = element;
      this.handleElementChanged(previous, element);
    }
  }

  ngAfterViewInit(): void {
    this.#isViewInitialized = true;
    this.#attach();
  }

  ngOnDestroy(): void {
    // Cleared before detaching, so that a later change of element cannot attach to a view that is
    // gone.
    this.#isViewInitialized = false;
    this.#detach();
    this.dispose();
  }

  onTap(event: GestureEvent, _bubbling = false): void {
    const { element } = this;
    // An element without tap behavior leaves the event to travel on, so that a view further out
    // can still take it.
    if (!isTapBehavior(element)) {
      return;
    }
    event.stopPropagation();
    const { clientX, clientY, screenX, screenY } = event.srcEvent;
    // Measured against this view's own host. A tap that an item passes on to its collection
    // therefore gets new coordinates there.
    const at = this.experienceService.getManipulationCoordinates(
      this.elementReference.nativeElement,
      clientX,
      clientY,
      screenX,
      screenY,
    );
    const tap = [...toPointerArguments(at), event] as TapArguments;
    // A tapCount of 1 raises a tap, 2 or more a double tap; both gestures arrive through this one
    // method.
    if (event.tapCount > 1) {
      element.raiseDoubleTap(...tap);
    } else {
      element.raiseTap(...tap);
    }
  }

  onSwipe(event: GestureEvent): void {
    // The swipe ends here even if the element has no raiseGestureDetected.
    event.stopPropagation();
    const element = this.element as Partial<GestureDetectedBehavior> | null | undefined;
    element?.raiseGestureDetected?.(swipeDirections[event.type]);
  }

  /** Presses and releases on the host, while the view listens for taps. */
  onPointerDown(_event: PointerEvent): void {}

  onPointerUp(_event: PointerEvent): void {}

  protected handleElementChanged(previous: Model, _next: Model): void {
    if (previous) {
      this.#detach();
    }
    // Before the first render the new element is just stored, and ngAfterViewInit attaches it.
    if (this.#isViewInitialized) {
      this.#attach();
    }
  }

  /** The place to fill `subscriptions`: once for each element, after the view's first render. */
  protected followElement(_element: NonNullable<Model>): void {}

  /** Once for each element, when it is loaded and the view is drawn. */
  protected initializeComponentAfterLoad(): void {
    const container = this.element?.container;
    if (!container) {
      return;
    }
    this.subscriptions.watchAll(container, (name) => {
      if (
        name === 'containerContentRelation' ||
        name === 'isVisibleToInteractivity.resultingValue'
      ) {
        this.needsGestureChangedCallback();
      }
    });
    // Works out the first binding right away, without waiting for the container to change.
    this.needsGestureChangedCallback();
  }

  /** Views call it when the answer of one of their `needs…` hooks has changed. */
  protected needsGestureChangedCallback(): void {
    const container = this.element?.container;
    // A derived view may call this too early. Nothing is lost by returning, because loading leads
    // here again.
    if (!container || this.element?.state !== EElementState.Loaded) {
      return;
    }
    // Both conditions must hold. With ContainerExclusive, for example, a visible element still has
    // its gestures unbound.
    if (
      container.isVisibleToInteractivity.resultingValue &&
      container.containerContentRelation !== ContainerContentRelations.ContainerExclusive
    ) {
      this.bindOnGestureEvents();
    } else {
      this.unbindFromGestureEvents();
    }
  }

  protected bindOnGestureEvents(): void {
    const tap = this.needsTapHandler();
    const doubleTap = this.needsDoubleTapHandler();
    const swipe = this.needsSwipeGestureHandler();
    if (tap || doubleTap || swipe) {
      this.#gestures ??= new AssetGestures(this.elementReference.nativeElement, this);
    }
    // Also called when all three are false, so that gestures bound earlier are released once their
    // need is gone.
    this.#gestures?.bind({ tap, doubleTap, swipe });
  }

  protected unbindFromGestureEvents(): void {
    // Empty needs release the gestures but keep the object, which the next bind uses again.
    this.#gestures?.bind({});
  }

  protected needsTapHandler(): boolean {
    return this.#hasTrigger(EGestureTrigger.Tapped);
  }

  protected needsDoubleTapHandler(): boolean {
    return this.#hasTrigger(EGestureTrigger.DoubleTapped);
  }

  protected needsSwipeGestureHandler(): boolean {
    return this.#hasTrigger(EGestureTrigger.GestureDetected);
  }

  #hasTrigger(name: string): boolean {
    // A trigger counts by its name alone, whatever its conditions or actions. Without a
    // configuration or triggers the answer is false.
    return this.element?.configuration?.triggers?.some(({ trigger }) => trigger === name) ?? false;
  }

  #attach(): void {
    const element = this.#element;
    if (!element) {
      return;
    }
    const host = this.elementReference.nativeElement;
    RenderEngine.registerComponent(element, this);
    element.snapshotableComponent = host;
    if (isTapBehavior(element)) {
      element.bubbleTapCallback = (event) => this.onTap(event as GestureEvent, true);
    }
    // The element and host are captured here because by the time this runs, the field may already
    // hold the next element.
    this.subscriptions.add(() => {
      RenderEngine.unregisterComponent(element, this);
      // The next view of an element that has moved is there before this one goes.
      if (element.snapshotableComponent === host) {
        element.snapshotableComponent = null;
        element.bubbleTapCallback = null;
      }
    });
    // Comes before the wait for loading, so derived views follow the element even while its
    // bindings are pending.
    this.followElement(element);
    this.#initializeWhenLoaded(element);
  }

  #initializeWhenLoaded(element: KorvelElement): void {
    if (element.state === EElementState.Loaded) {
      this.initializeComponentAfterLoad();
      return;
    }
    const stopWaiting = () => element.unsubscribeFromElementStateChanged(EElementState.Loaded, go);
    const go = () => {
      // Unsubscribes first, so that an element which reaches Loaded a second time does not set up
      // its watchers twice.
      stopWaiting();
      this.initializeComponentAfterLoad();
    };
    element.subscribeToElementStateChanged(EElementState.Loaded, go);
    // A view that goes while still waiting must not initialize itself later.
    this.subscriptions.add(stopWaiting);
  }

  #detach(): void {
    // The next attach fills the same subscriptions again, so they have to be empty of the old
    // element by then.
    this.subscriptions.end();
    this.#gestures?.destroy();
    this.#gestures = undefined;
  }
}
