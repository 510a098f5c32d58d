import {
  type AfterViewInit,
  ChangeDetectorRef,
  Directive,
  type ElementRef,
  type EventEmitter,
  Input,
  type OnDestroy,
  ViewChild,
  inject,
} from '@angular/core';
import type { ActivityBehavior } from '../../behaviors/input/activity-behavior';
import type { ManipulationBehavior } from '../../behaviors/items/manipulation-behavior';
import { ExperienceService } from '../../core/experience/experience-service';
import type { Watchable } from '../../core/observation/watchable';
import { toFlagText } from '../../core/page/button-style';
import { Resource } from '../../core/resources/resource';
import { toCssUrl } from '../../core/utils/css-url';
import { toKebabCase } from '../../core/utils/kebab-case';
import { isGradient } from '../../core/values/color';
import { firstColorOf, isLineColor } from '../../core/values/first-color';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { Subscriptions } from '../base/subscriptions';
import { EGestureEvent } from '../gestures/gesture-event';
import { GestureManager } from '../gestures/gesture-manager';
import { PressedPointers } from '../gestures/pressed-pointers';

/** The view that a bar belongs to. */
interface BarHost {
  readonly element: KorvelElement;
  readonly elementReference: ElementRef<HTMLElement>;
}

/** Milliseconds from the last release until a bar that is meant to be hidden goes. */
const hideDelay = 5000;
const fullFontSize = 16;
const smallestFontSize = 8;
/** For each pixel by which the longer side of the experience is shown smaller than it was designed. */
const fontSizeLoss = 0.0112;

/** The base of every bar: it sizes, styles, shows and hides it, and keeps touches on it from the element. */
@Directive()
export abstract class ButtonStyleComponent<
  Model extends KorvelElement = KorvelElement,
  Host extends BarHost = BarHost,
>
  implements AfterViewInit, OnDestroy
{
  @Input({ required: true }) component!: Host;
  buttonsDisplayed = true;

  protected readonly changeDetector = inject(ChangeDetectorRef);
  /** Ends when the view goes. */
  protected readonly subscriptions = new Subscriptions();

  /** Ends when the bar's box goes. */
  readonly #barSubscriptions = new Subscriptions();
  readonly #pointers = new PressedPointers(
    () => {},
    (end) => this.#onContactEnded(end),
  );
  #bar: HTMLElement | undefined;
  /** Only a release that follows a press on the bar is the bar's. */
  #lastEnd: Event | undefined;
  #hideTimer: ReturnType<typeof setTimeout> | undefined;

  get element(): Model {
    return this.component.element as Model;
  }

  protected get isInteractive(): boolean {
    return this.element.container?.isVisibleToInteractivity.resultingValue ?? true;
  }

  @ViewChild('buttonDiv')
  protected set buttonRef(reference: ElementRef<HTMLElement> | undefined) {
    // Every change in the template brings the same box again.
    if (reference?.nativeElement !== this.#bar) {
      this.#barSubscriptions.end();
      this.#bar = reference?.nativeElement;
      if (this.#bar) {
        this.#subscribeToPointerEvents(this.#bar);
        this.#dimWhileManipulated();
      }
    }
  }

  ngAfterViewInit(): void {
    const { element, subscriptions } = this;
    subscriptions.listen(window, 'resize', () => this.#fitToScreen());
    this.#fitToScreen();
    element.subscribeToControlsVisibilityChanged(this.#onControlsVisibilityChanged);
    subscriptions.add(() => {
      element.unsubscribeFromControlsVisibilityChanged(this.#onControlsVisibilityChanged);
    });
    if (element.container) {
      const followRelation = () => this.#display(!element.areControlsHidden());
      subscriptions.watch(element.container, 'containerContentRelation', followRelation);
      subscriptions.watch(element.container, '_isBeingManipulated', () => {
        this.#dimWhileManipulated();
      });
      followRelation();
    }
    this.followElement();
  }

  ngOnDestroy(): void {
    clearTimeout(this.#hideTimer);
    this.#pointers.clear();
    this.subscriptions.end();
    this.#barSubscriptions.end();
  }

  /** The place to fill `subscriptions`, after the first render. */
  protected followElement(): void {}

  /** Keeps these properties written on the host view, as custom style properties. */
  protected followStyle<Source extends Watchable>(
    model: Source,
    names: readonly (keyof Source & string)[],
  ): void {
    for (const name of names) {
      this.writeStyle(name, model[name]);
      this.subscriptions.watch(model, name, (value) => this.writeStyle(name, value));
    }
  }

  /** Without a value, the experience's style counts again. */
  protected writeStyle(name: string, value: unknown): void {
    const variable = `--${toKebabCase(name)}`;
    const drawn = isGradient(value) && isLineColor(name) ? firstColorOf(value) : value;
    const text = typeof drawn === 'boolean' ? toFlagText(variable, drawn) : String(drawn ?? '');
    this.#hostStyle.setProperty(
      variable,
      value instanceof Resource && text ? toCssUrl(text) : text,
    );
  }

  /** The click is no click on the element. */
  protected emitClick(click: Event, output: EventEmitter<void>): void {
    click.stopImmediatePropagation();
    output.emit();
  }

  protected onPointerDown(event: PointerEvent): void {
    event.stopPropagation();
    this.#pointers.add(event);
    this.#reportContact(event, false);
  }

  get #hostStyle(): CSSStyleDeclaration {
    return this.component.elementReference.nativeElement.style;
  }

  readonly #onControlsVisibilityChanged = (isVisible: boolean, hidesLater: boolean): void => {
    if (isVisible && hidesLater) {
      this.#restartHideTimer();
    }
    this.#display(isVisible);
  };

  #subscribeToPointerEvents(bar: HTMLElement): void {
    this.#barSubscriptions.listen<PointerEvent>(bar, 'pointerdown', (press) => {
      this.onPointerDown(press);
    });
    this.#barSubscriptions.listen(bar, 'pointerup', (release) => {
      if (release === this.#lastEnd) {
        release.stopPropagation();
      }
    });
    this.#barSubscriptions.listen(bar, 'mousedown', (press) => {
      // A button that kept the focus would be pressed again by the next Enter or Space, such as a scanner's.
      if (!(press.target instanceof HTMLInputElement)) {
        press.preventDefault();
      }
    });
    const manager = new GestureManager(bar);
    for (const tap of [EGestureEvent.SingleTap, EGestureEvent.DoubleTap]) {
      manager.on(tap, (event) => event.stopPropagation());
    }
    this.#barSubscriptions.add(() => manager.destroy());
  }

  /** Wherever and however it ends; else the bar would stay for good. */
  #onContactEnded(end: PointerEvent): void {
    this.#lastEnd = end;
    this.#reportContact(end, true);
  }

  #reportContact(event: PointerEvent, hasEnded: boolean): void {
    this.element.raiseControlsVisibilityChangedEvent(true, hasEnded);
    const container: Partial<ActivityBehavior> | null = this.element.container;
    container?.activityDetected?.('user', event);
  }

  #display(isDisplayed: boolean): void {
    if (isDisplayed !== this.buttonsDisplayed) {
      this.buttonsDisplayed = isDisplayed;
      this.changeDetector.detectChanges();
    }
  }

  #restartHideTimer(): void {
    clearTimeout(this.#hideTimer);
    if (this.element.areControlsHidden()) {
      this.#hideTimer = setTimeout(() => {
        if (this.element.areControlsHidden()) {
          this.#display(false);
        }
      }, hideDelay);
    }
  }

  #dimWhileManipulated(): void {
    const container = this.element.container as Partial<ManipulationBehavior> | null;
    this.#bar?.style.setProperty('opacity', container?.isBeingManipulated ? '0.3' : '1');
  }

  /** Bars shrink less than the experience, so that fingers can still hit them. */
  #fitToScreen(): void {
    const { scale, experience } = ExperienceService.getInstance();
    const design = experience?.configuration?.container;
    const longerSide = Math.max(Number(design?.width), Number(design?.height));
    const shortfall = Math.max(longerSide * (1 - scale), 0);
    const size = Number.isNaN(longerSide)
      ? fullFontSize * scale
      : Math.max(fullFontSize - fontSizeLoss * shortfall, smallestFontSize);
    this.#hostStyle.fontSize = `${size}px`;
  }
}
