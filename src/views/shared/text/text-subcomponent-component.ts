/*
 * Lays out an element's text and keeps its scroll indicators in step with it. After a check of the
 * view, a text with scrollbar overflow asks for a layout task, which measures how far the text
 * block exceeds its container. That decides which indicators show, and since these take room from
 * the text, the task measures again until nothing changes or its limit is reached. Scroll events
 * update the indicators' positions, and fingers scroll only along axes that have an indicator.
 */
import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  Input,
  type OnDestroy,
  inject,
} from '@angular/core';
import {
  EHorizontalAlignment,
  ETextOverflow,
  EVerticalAlignment,
} from '../../../behaviors/text/text-behavior';
import { ExperienceService } from '../../../core/experience/experience-service';
import { isGradient } from '../../../core/values/color';
import { isContainerInCharge } from '../container-in-charge';
import { CssColorPipe } from '../css-color-pipe';
import { type LayoutTask, cancelLayoutTask, measure, requestLayoutTask } from '../layout-tasks';
import { ScalePipe } from '../scale-pipe';
import { ScrollbarComponent } from '../scrollbar-component';
import { DynamicTextDirective } from './dynamic-text-directive';
import { EncloseQuotePipe } from './enclose-quote-pipe';
import { FingerScroll } from './finger-scroll';
import type { TextElement } from './text-fitting';

/** Pixels of the experience that the text leaves to a scroll indicator. */
const indicatorRoom = 15;
/** An indicator takes room, which changes what was measured; but not for ever. */
const mostMeasurements = 3;

/**
 * An alignment without an entry here falls back to "flex-start".
 */
const placements: Record<string, string | undefined> = {
  [EHorizontalAlignment.CENTER]: 'center',
  [EHorizontalAlignment.RIGHT]: 'flex-end',
  [EVerticalAlignment.BOTTOM]: 'flex-end',
};

/** Draws the text of texts and buttons. Its scroll indicators lie at the edges of the nearest positioned box. */
@Component({
  selector: 'korvel-text-subcomponent',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe, DynamicTextDirective, EncloseQuotePipe, ScalePipe, ScrollbarComponent],
  templateUrl: './text-subcomponent-component.html',
  styleUrl: './text-subcomponent-component.css',
})
export class TextSubcomponentComponent implements AfterViewChecked, OnDestroy {
  @Input({ required: true }) element!: TextElement & { outlineThickness?: number };

  protected readonly experienceService = ExperienceService.getInstance();
  /** How far the text can be scrolled and is scrolled, in pixels of the experience. */
  protected maxHorizontalOffset = 0;
  protected maxVerticalOffset = 0;
  protected horizontalScrollbarOffset = 0;
  protected verticalScrollbarOffset = 0;

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #changeDetector = inject(ChangeDetectorRef);
  #onScrolling: (() => void) | undefined;
  #fingerScroll: FingerScroll | undefined;

  ngAfterViewChecked(): void {
    if (this.#isScrollable) {
      requestLayoutTask(this, () => this.#measureScrolling());
    }
    this.#followFingers();
  }

  ngOnDestroy(): void {
    // A task still waiting would otherwise measure and refresh a view that is gone.
    cancelLayoutTask(this);
    this.#fingerScroll?.destroy();
    if (this.#onScrolling) {
      this.#textContainer.removeEventListener('scroll', this.#onScrolling);
    }
  }

  protected displayVerticalScrollbar(): boolean {
    // The offset keeps its last value when the overflow changes to another kind, since measuring
    // stops then; so the kind is asked for as well.
    return this.maxVerticalOffset > 0 && this.#isScrollable;
  }

  protected displayHorizontalScrollbar(): boolean {
    // Wrapped text gets no horizontal indicator, even if an excess width was measured.
    return this.maxHorizontalOffset > 0 && this.#isScrollable && !this.element.isLineWrap;
  }

  /** By the visitor, or to the newest lines of a fitted text that outgrows its smallest size. */
  protected mayBeScrolled(): boolean {
    return this.#isScrollable || this.element.isAdaptFontSize;
  }

  protected computeWidth(): number {
    return this.#inner(this.element.container?.appliedWidth, this.displayVerticalScrollbar());
  }

  protected computeHeight(): number {
    return this.#inner(this.element.container?.appliedHeight, this.displayHorizontalScrollbar());
  }

  /** What scrolls begins at the start; else its beginning would be out of reach. */
  protected getPlacement(alignment: string, isScrolling: boolean): string {
    return (!isScrolling && placements[alignment]) || 'flex-start';
  }

  protected isSelectable(): boolean {
    return !isContainerInCharge(this.element.container?.containerContentRelation);
  }

  protected hasGradient(): boolean {
    return isGradient(this.element.fontColor);
  }

  protected getFontWeight(): string {
    const weight = this.element.font?.weight;
    // Bold raises a lighter weight to 700 and keeps a heavier one: "300" gives "700", "900" stays.
    // A weight in words counts as 0 and gives "700" too.
    return this.element.isBold
      ? String(Math.max(700, parseInt(weight ?? '') || 0))
      : weight || 'normal';
  }

  get #isScrollable(): boolean {
    return this.element.overflow === ETextOverflow.SCROLLBAR;
  }

  get #textContainer(): HTMLElement {
    return this.#host.children[0] as HTMLElement;
  }

  #inner(length = 0, hasIndicator: boolean): number {
    const { textMargin, outlineThickness = 0 } = this.element;
    // Margin and outline count on both sides: 200 with a margin of 5, an outline of 1 and an
    // indicator leaves 200 - 12 - 15 = 173. A missing length counts as 0.
    return Math.max(
      length - 2 * (textMargin + outlineThickness) - (hasIndicator ? indicatorRoom : 0),
      0,
    );
  }

  *#measureScrolling(): LayoutTask {
    const container = this.#textContainer;
    const [block] = container.children;
    this.#followScrolling(container);
    for (let count = 0; count < mostMeasurements; count++) {
      // A block of 500 page pixels in a container of 400 can be scrolled by 100, which at scale 2
      // is stored as 50.
      const [horizontal, vertical] = yield* measure(() =>
        [
          block.clientWidth - container.clientWidth,
          block.clientHeight - container.clientHeight,
        ].map((excess) => Math.max(excess, 0) / this.experienceService.scale),
      );
      // A text that has settled costs one measurement and no refresh.
      if (horizontal === this.maxHorizontalOffset && vertical === this.maxVerticalOffset) {
        return;
      }
      this.maxHorizontalOffset = horizontal;
      this.maxVerticalOffset = vertical;
      // Puts a new indicator on the page at once, so that the next round measures with its room
      // taken.
      this.#changeDetector.detectChanges();
    }
  }

  #followFingers(): void {
    const [isHorizontal, isVertical] = [
      this.displayHorizontalScrollbar(),
      this.displayVerticalScrollbar(),
    ];
    if (isHorizontal || isVertical) {
      // Kept across renders, so that a refresh doesn't interrupt a finger that is scrolling; only
      // the axes are told anew.
      this.#fingerScroll ??= new FingerScroll(this.#textContainer);
      this.#fingerScroll.follow(isHorizontal, isVertical);
    } else {
      this.#fingerScroll?.destroy();
      this.#fingerScroll = undefined;
    }
  }

  #followScrolling(container: Element): void {
    // Made once, because ngOnDestroy can only remove the very function that was added.
    this.#onScrolling ??= () => {
      const { scale } = this.experienceService;
      this.horizontalScrollbarOffset = container.scrollLeft / scale;
      this.verticalScrollbarOffset = container.scrollTop / scale;
      this.#changeDetector.detectChanges();
    };
    // Runs with every measuring task; the browser ignores a listener that the node already has.
    container.addEventListener('scroll', this.#onScrolling, { passive: true });
  }
}
