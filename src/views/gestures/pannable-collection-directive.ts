import {
  type AfterViewInit,
  Directive,
  ElementRef,
  Input,
  type OnChanges,
  type OnDestroy,
  inject,
} from '@angular/core';
import { ExperienceService } from '../../core/experience/experience-service';
import { turnVector } from '../../core/utils/turn-vector';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { Subscriptions } from '../base/subscriptions';
import { isContainerInCharge } from '../shared/container-in-charge';
import { EGestureEvent, type GestureEvent } from './gesture-event';
import { GestureManager } from './gesture-manager';
import type { PanOptions } from './gesture-recognizer';
import { GestureRegistry } from './gesture-registry';
import { type GlidingElement, InertiaProcessor } from './inertia-processor';
import { cancelMovedPress } from './presses';

export type PannableElement = KorvelElement &
  GlidingElement & {
    scrollEnabled?: boolean;
    isScrolling?: boolean;
    /** Whether the offset grows when the content moves right or down. */
    readonly isScrollReversed?: boolean;
    stopPreviousAnimation(): void;
  };

export interface PanHost {
  onPanStart(): void;
  /** The deltas are page pixels since the start, along the element's own axes. */
  onPanMove(event: GestureEvent): void;
  /** Once for each pan, after its glide; not when the view goes before that. */
  onPanEnd(event: GestureEvent): void;
}

const { PanStart, PanMove, PanEnd, Swipe } = EGestureEvent;

/** Hands the pans of a viewport to its view, and lets the element's offsets glide on after them. */
@Directive({ selector: '[pannable-collection]' })
export class PannableCollectionDirective implements OnChanges, AfterViewInit, OnDestroy {
  @Input({ required: true }) element!: PannableElement;
  @Input({ required: true }) component!: PanHost;
  /** The only offset, or the horizontal one. */
  @Input({ required: true }) unidirectionalInertiaProperty!: string;
  /** The vertical offset of what moves both ways. */
  @Input() bidirectionalInertiaProperty?: string;
  @Input() min = Number.MIN_SAFE_INTEGER;
  @Input() max = Number.MAX_SAFE_INTEGER;
  @Input() min2 = Number.MIN_SAFE_INTEGER;
  @Input() max2 = Number.MAX_SAFE_INTEGER;
  @Input() panRecognizerOptions?: PanOptions;
  /** "Horizontal", "Vertical", or anything else for both. */
  @Input() orientation?: string;

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #subscriptions = new Subscriptions();
  #manager: GestureManager | undefined;
  #processors: InertiaProcessor[] = [];
  /** From the start of a pan to the end of its glide. */
  #lastEvent: GestureEvent | undefined;
  #isHeld = false;

  /** Whether a pan or its glide is under way. */
  get isMoving(): boolean {
    return this.#lastEvent !== undefined;
  }

  ngOnChanges(): void {
    const bounds = [
      { minPropertyValue: this.min, maxPropertyValue: this.max },
      { minPropertyValue: this.min2, maxPropertyValue: this.max2 },
    ];
    this.#processors.forEach((processor, axis) => Object.assign(processor, bounds[axis]));
  }

  ngAfterViewInit(): void {
    const { element } = this;
    this.#processors = [this.unidirectionalInertiaProperty, this.bidirectionalInertiaProperty]
      .filter((property) => property !== undefined)
      .map((property) => new InertiaProcessor(property, element, () => this.#endWhenAtRest()));
    this.ngOnChanges();
    const update = () => (this.isPanningAllowed() ? this.#bind() : this.#unbind());
    this.#subscriptions.watch(element, 'scrollEnabled', update);
    if (element.container) {
      this.#subscriptions.watch(element.container, 'containerContentRelation', update);
    }
    update();
    this.#subscriptions.listen(this.#host, 'pointerdown', () => this.stopGlide(), {
      capture: true,
    });
  }

  ngOnDestroy(): void {
    this.#subscriptions.end();
    this.#processors.forEach((processor) => processor.dispose());
    this.#manager?.destroy();
    if (this.isMoving) {
      this.element.isScrolling = false;
    }
  }

  isPanningAllowed(): boolean {
    const { scrollEnabled, container } = this.element;
    return Boolean(scrollEnabled) && !isContainerInCharge(container?.containerContentRelation);
  }

  /** For views whose content is about to be moved by something else. */
  stopGlide(): void {
    this.#processors.forEach((processor) => processor.stop());
  }

  #bind(): void {
    if (this.#manager) {
      return;
    }
    const manager = (this.#manager = new GestureManager(this.#host));
    manager.setPanOptions(this.panRecognizerOptions ?? {});
    GestureRegistry.registerPan(manager, PanStart, this, (event) => this.#onPanStart(event));
    GestureRegistry.registerPan(manager, PanMove, this, (event) => this.#onPanMove(event));
    GestureRegistry.registerPan(manager, PanEnd, this, (event) => this.#release(event, true));
    // A flick of the content is no swipe on what lies around it.
    GestureRegistry.registerSwipe(manager, Swipe, this, () => {});
  }

  #unbind(): void {
    this.#manager?.destroy();
    this.#manager = undefined;
    // Or the browser would scroll in our place.
    this.#host.style.touchAction = 'none';
    if (this.#lastEvent) {
      this.#release(this.#lastEvent, false);
    }
  }

  #onPanStart(event: GestureEvent): void {
    this.#processors.forEach((processor) => processor.startRecording());
    this.#lastEvent = event;
    this.#isHeld = true;
    this.element.stopPreviousAnimation();
    this.element.isScrolling = true;
    this.component.onPanStart();
  }

  #onPanMove(event: GestureEvent): void {
    if (this.#isHeld) {
      cancelMovedPress(event.srcEvent);
      this.#lastEvent = event;
      this.component.onPanMove(event);
    }
  }

  #release(event: GestureEvent, mayGlide: boolean): void {
    if (!this.#isHeld) {
      return;
    }
    this.#lastEvent = event;
    this.#processors.forEach((processor) => processor.stopRecording());
    if (mayGlide && (this.element.softMoveSpeed ?? 0) > 0) {
      this.#glide(event);
    }
    // Only now: one axis may have come to rest before the other has started.
    this.#isHeld = false;
    this.#endWhenAtRest();
  }

  #glide({ velocityX, velocityY }: GestureEvent): void {
    const { container, isScrollReversed } = this.element;
    const degrees =
      (container?.orientation.resultingValue ?? 0) + ExperienceService.getInstance().orientation;
    const velocity = turnVector(velocityX, velocityY, -degrees);
    const sign = isScrollReversed ? 1 : -1;
    const [along, across] = [sign * velocity.x, sign * velocity.y];
    if (this.orientation === 'Vertical') {
      this.#processors.at(-1)?.start(across);
      return;
    }
    this.#processors[0].start(along);
    if (this.orientation !== 'Horizontal') {
      this.#processors.at(1)?.start(across);
    }
  }

  #endWhenAtRest(): void {
    const event = this.#lastEvent;
    if (event && !this.#isHeld && !this.#processors.some((each) => each.isInertiaActive)) {
      this.#lastEvent = undefined;
      this.element.isScrolling = false;
      this.component.onPanEnd(event);
    }
  }
}
