import {
  type AfterViewChecked,
  ChangeDetectorRef,
  Directive,
  ElementRef,
  Input,
  type OnDestroy,
  inject,
} from '@angular/core';
import { ETextOverflow } from '../../../behaviors/text/text-behavior';
import { ExperienceService } from '../../../core/experience/experience-service';
import { RenderEngine } from '../../../core/pipeline/render-engine';
import { type LayoutTask, cancelLayoutTask, measure, requestLayoutTask } from '../layout-tasks';
import { type TextElement, fitText } from './text-fitting';

/**
 * Writes an element's text into its host and, where the element asks for it, makes it fit the host's
 * parent: smaller, or cut. A `textarea` keeps its value and grows with it up to the parent's height.
 *
 * Whatever decides the fit also refreshes the view, so it compares after each render and listens to nothing.
 */
@Directive({ selector: '[dynamic-text]' })
export class DynamicTextDirective implements AfterViewChecked, OnDestroy {
  @Input({ required: true }) element!: TextElement;

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #changeDetector = inject(ChangeDetectorRef);
  readonly #textNode =
    this.#host instanceof HTMLTextAreaElement ? undefined : this.#host.appendChild(new Text());
  #writtenText = '';
  /** What the last fit was made for; absent while nothing is fitted. */
  #fittedFor: unknown[] | undefined;

  ngAfterViewChecked(): void {
    const { element } = this;
    if (element.isAdaptFontSize || element.overflow === ETextOverflow.ELLIPSIS || !this.#textNode) {
      this.#requestFit();
      return;
    }
    this.#write(element.text ?? '');
    if (this.#fittedFor) {
      this.#fittedFor = undefined;
      cancelLayoutTask(this);
      this.#host.style.height = '';
    }
    if (element.adaptedFontSize) {
      element.adaptedFontSize = element.heightAfterAdaptFontSize = null;
    }
  }

  ngOnDestroy(): void {
    cancelLayoutTask(this);
  }

  #requestFit(): void {
    const box = this.#host.parentElement;
    if (!box) {
      return;
    }
    if (!this.#fittedFor) {
      this.#write(this.element.text ?? '');
    }
    const conditions = conditionsOf(this.element, box);
    if (conditions.some((value, index) => !Object.is(value, this.#fittedFor?.[index]))) {
      this.#fittedFor = conditions;
      requestLayoutTask(this, () => this.#fit(box));
    }
  }

  *#fit(box: HTMLElement): LayoutTask {
    const { element } = this;
    const host = this.#host;
    const { fontSize, text, height } = yield* fitText(element, host, box);
    const [formerHeight, scrollTop] = yield* measure(() => [host.clientHeight, box.scrollTop]);
    host.style.height = height > 0 ? `${height}px` : this.#textNode ? 'auto' : 'inherit';
    element.adaptedFontSize = element.isAdaptFontSize ? fontSize : null;
    element.heightAfterAdaptFontSize = element.isAdaptFontSize
      ? height / ExperienceService.getInstance().scale
      : null;
    this.#write(text);
    this.#changeDetector.detectChanges();
    if (element.overflow === ETextOverflow.SCROLLBAR) {
      // The scroll indicators follow the new height.
      RenderEngine.askComponentUpdate(element);
    }
    if (height > formerHeight && (yield* measure(() => height > box.clientHeight))) {
      // The newest lines of a growing text stay in sight.
      box.scrollTop = scrollTop + height - formerHeight;
    }
  }

  #write(text: string): void {
    if (this.#textNode && text !== this.#writtenText) {
      this.#textNode.data = this.#writtenText = text;
    }
  }
}

function conditionsOf(
  element: TextElement & { _isFocused?: boolean },
  box: HTMLElement,
): unknown[] {
  return [
    element.text,
    element.font,
    element.fontSize,
    element.minFontSize,
    element.isAdaptFontSize,
    element.overflow,
    element.isLineWrap,
    element.isItalic,
    element.isBold,
    element.textMargin,
    element._isFocused,
    element.container?.appliedWidth,
    element.container?.appliedHeight,
    element.container?.isShown.resultingValue,
    ExperienceService.getInstance().scale,
    box.style.width,
    box.style.height,
  ];
}
