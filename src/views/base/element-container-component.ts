/*
 * Links a container to its box on the page in both directions. After the first render the view
 * registers the container with the render engine and watches it for changes that need a redraw. In
 * return, the box sends clicks and pointer events to handleEvent: clicks are gathered for the
 * selection service, while presses, moves and releases become activity on the container and
 * control visibility on the element. A change of element or the end of the view detaches all but
 * the listeners on the box.
 */
import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
  ViewChild,
  inject,
} from '@angular/core';
import type { ActivityBehavior } from '../../behaviors/input/activity-behavior';
import { ExperienceService } from '../../core/experience/experience-service';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { Layer } from '../../runtime/containers/layer';
import { type ElementView, ElementViews } from '../../runtime/element/element-views';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { PressedPointers } from '../gestures/pressed-pointers';
import { type SelectableView, SelectionService } from '../live-link/selection-service';
import { ContainerBoxDirective } from './container-box-directive';
import { bindDropTarget } from './drop-target';
import { ElementContentDirective } from './element-content-directive';
import { Subscriptions } from './subscriptions';

/** Every box under a click adds itself to the same event. */
interface Click extends Event {
  /**
   * The innermost box comes first, because the click bubbles outwards.
   */
  assetsClicked?: SelectableView[];
  timeoutClickedEvent?: ReturnType<typeof setTimeout>;
}

/** Milliseconds after the outermost box has had the click. */
const selectionDelay = 100;

/**
 * Draws an element in the box of its container, and reports what visitors do there. Derived views bring
 * a template of their own, whose box is `#container`; its clicks and pointers are listened to here.
 */
@Component({
  selector: 'korvel-element-container',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ContainerBoxDirective, ElementContentDirective],
  host: { class: 'containerView' },
  template: `
    @if (element?.container; as box) {
      <div
        #container
        class="genericContainerForAll"
        [class.layerContainer]="isLayer()"
        [containerBox]="box"
        [isSelected]="isSelected"
        [style.transform]="box.transform"
        [style.transform-origin]="box.transformOrigin"
        [style.transition]="box.transition"
        [style.opacity]="box.appliedOpacity ?? box.opacity"
        [style.filter]="element.containerAsAny.filter"
      >
        <div class="draggable-wrapper"><ng-container [elementContent]="element" /></div>
      </div>
    }
  `,
  styles: `
    /* Whatever the container writes on the box. */
    .layerContainer {
      position: absolute !important;
      width: 100% !important;
      height: 100% !important;
      overflow: hidden;
      pointer-events: none !important;
    }
  `,
})
export class ElementContainerComponent implements ElementView, OnChanges, AfterViewInit, OnDestroy {
  @Input() element!: KorvelElement;
  @Input() isSelected = false;
  @Output() readonly clicked = new EventEmitter<void>();

  readonly elementReference = inject<ElementRef<HTMLElement>>(ElementRef);
  readonly changeDetector = inject(ChangeDetectorRef);
  readonly experienceService = ExperienceService.getInstance();
  readonly isAssetView = false;
  /** Set by derived views that call `onPointerDown` and `onPointerUp` themselves. */
  protected ignorePointerEvents = false;
  /** Ends when the view goes or gets another element. */
  protected readonly subscriptions = new Subscriptions();
  /** The box. */
  protected container: HTMLElement | undefined;

  readonly #selectionService = inject(SelectionService);
  #isViewInitialized = false;
  #pointers: PressedPointers | undefined;
  /**
   * Set exactly while the host is bound as a drop target, so it also tells whether there is
   * something to undo.
   */
  #unbindDropTarget: (() => void) | undefined;

  constructor() {
    ElementViews.register(this.elementReference.nativeElement, this);
  }

  /** The listeners go with the box. */
  @ViewChild('container')
  protected set boxReference(reference: ElementRef<HTMLElement> | undefined) {
    // Runs again when the template adds or removes the box; without a box the reference is
    // undefined and no listener is added.
    this.container = reference?.nativeElement;
    for (const type of ['click', 'pointerdown', 'pointerup']) {
      // The view itself is the listener, so the browser calls its handleEvent.
      this.container?.addEventListener(type, this);
    }
  }

  ngOnChanges(changes: SimpleChanges): void {
    // The first change comes before the view is drawn and is left to ngAfterViewInit. Later the
    // input already holds the new element, so detaching relies on what was captured for the old
    // one.
    if (this.#isViewInitialized && changes['element']) {
      this.#detach();
      this.#attach();
    }
  }

  ngAfterViewInit(): void {
    this.#isViewInitialized = true;
    this.#attach();
  }

  ngOnDestroy(): void {
    this.#isViewInitialized = false;
    this.#detach();
  }

  handleEvent(event: Event): void {
    if (event.type === 'click') {
      // Clicks are handled even if a derived view has set ignorePointerEvents, which holds back
      // pointer events alone.
      this.onClicked(event);
    } else if (!this.#isViewInitialized || this.ignorePointerEvents) {
      return;
    } else if (event.type === 'pointerdown') {
      this.onPointerDown(event as PointerEvent);
    } else {
      this.onPointerUp(event as PointerEvent);
    }
  }

  onPointerDown(event: PointerEvent): void {
    // Made at the first press and kept for later ones. Its callbacks read the element when they
    // run, not when they are made.
    this.#pointers ??= new PressedPointers(
      (move) => this.#reportActivity(move),
      (end) => {
        // Moves stop the inactivity timers, so every contact must have an end to start them again.
        if (end.type === 'pointercancel' || !this.#isInBox(end)) {
          // A release inside the box arrives through the box's own pointerup listener, and
          // handling it here too would report it twice. A cancellation has no such listener, so it
          // is passed on wherever it happens.
          this.onPointerUp(end);
        }
      },
    );
    this.#pointers.add(event);
    this.element.raiseControlsVisibilityChangedEvent(true, false);
    this.#reportActivity(event);
  }

  /** Also for a pointer that was pressed on the box and is cancelled, or released elsewhere. */
  onPointerUp(event: PointerEvent): void {
    // The second argument differs from the one at a press: true here, false there.
    this.element.raiseControlsVisibilityChangedEvent(true, true);
    this.#reportActivity(event);
  }

  onClicked(event: Click): void {
    const views = (event.assetsClicked ??= []);
    views.push(this);
    // Each box further out replaces the timer of the one before. For an item in a grid, the item's
    // timer is cleared by the grid, and 100 ms later a single call carries both views.
    clearTimeout(event.timeoutClickedEvent);
    event.timeoutClickedEvent = setTimeout(() => {
      this.#selectionService.assetClicked(views);
    }, selectionDelay);
    this.clicked.emit();
  }

  protected isLayer(): boolean {
    // Compares the exact class, so an element of a class derived from Layer is not treated as one.
    return this.element.constructor === Layer;
  }

  /** The place to fill `subscriptions`: once for each element, after the view's first render. */
  protected followElement(_element: KorvelElement): void {}

  #attach(): void {
    const { element, subscriptions } = this;
    const container = element?.container;
    if (!container) {
      return;
    }
    // The container is registered here and the element by its asset view, so each can be refreshed
    // without the other.
    RenderEngine.registerComponent(container, this);
    subscriptions.add(() => RenderEngine.unregisterComponent(container, this));
    subscriptions.watchAll(container, (name) => {
      if (name === 'isShown.resultingValue') {
        // Drawn at once, whereas the changes below are left to the render engine's next update.
        this.changeDetector.detectChanges();
      } else if (name === 'isShown' || name === 'isVisibleToInteractivity.resultingValue') {
        RenderEngine.askComponentUpdate(container);
      }
    });
    subscriptions.watch(element, 'isDropTarget', (is: boolean) => this.#setDropTarget(is));
    // The watcher covers later changes; an element that is already a drop target is bound here.
    this.#setDropTarget(element.isDropTarget);
    this.followElement(element);
  }

  #detach(): void {
    this.subscriptions.end();
    // Without this, a finger still down would go on reporting to whichever element comes next.
    this.#pointers?.clear();
    this.#setDropTarget(false);
  }

  #setDropTarget(isDropTarget: boolean): void {
    if (isDropTarget) {
      const host = this.elementReference.nativeElement;
      // Asking twice keeps the first binding, so there is one to undo. The element is fixed at
      // this moment, which is why detaching has to unbind it.
      this.#unbindDropTarget ??= bindDropTarget(host, this.element);
    } else {
      this.#unbindDropTarget?.();
      this.#unbindDropTarget = undefined;
    }
  }

  #isInBox({ target }: Event): boolean {
    // A target that is not a node counts as outside the box.
    return target instanceof Node && Boolean(this.container?.contains(target));
  }

  #reportActivity(event: PointerEvent): void {
    const container: Partial<ActivityBehavior> | null = this.element.container;
    // Nothing is reported for a container that is not shown, and one without activityDetected is
    // passed over.
    if (container?.isShown?.resultingValue) {
      container.activityDetected?.('user', event);
    }
  }
}
