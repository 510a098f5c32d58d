import { type AfterViewInit, Directive, Input, type OnDestroy } from '@angular/core';
import { type PdfDocument, PdfRenderer } from '../../../../behaviors/document/pdf-renderer';
import { Subscriptions } from '../../../../views/base/subscriptions';
import type { PdfElement } from './pdf-element';

export interface PdfHost {
  /** Builds the pages. Those of the former document have been cleared, and the view is shown. */
  initPdf(pdfDoc: PdfDocument): void;
  cleanDisplayedPdf(): void;
  onCurrentPageNumberChanged(): void;
  /** Only while the view is shown: a hidden box has no size. */
  onSizeUpdated?(): void;
  /** The size and the page may have changed meanwhile. */
  onShownAgain?(): void;
}

/** Milliseconds from the showing until the view has its size. */
const showingDelay = 100;

/** Calls the page operations of a view at the right moments. */
@Directive({ selector: '[pdf-document]' })
export class PdfDocumentDirective implements AfterViewInit, OnDestroy {
  @Input({ required: true }) element!: PdfElement;
  @Input({ required: true }) component!: PdfHost;

  readonly #subscriptions = new Subscriptions();
  /** The document whose pages the view has built. */
  #laidOut: PdfDocument | undefined;
  #isDestroyed = false;
  #showingTimer: ReturnType<typeof setTimeout> | undefined;

  ngAfterViewInit(): void {
    const { element, component } = this;
    const { container } = element;
    const subscriptions = this.#subscriptions;
    subscriptions.watch(element, 'currentPageNumber', () => component.onCurrentPageNumberChanged());
    subscriptions.watch(element, 'pdfDoc', () => this.#onPdfDocChanged());
    subscriptions.listen(window, 'resize', this.#onSizeUpdated);
    if (container) {
      for (const name of ['appliedWidth', 'appliedHeight', 'scaleX', 'scaleY']) {
        subscriptions.watch(container, name, this.#onSizeUpdated);
      }
      const { isShown } = container;
      isShown.subscribeToResultingValueChanged(this.#onShownChanged);
      subscriptions.add(() => isShown.unsubscribeFromResultingValueChanged(this.#onShownChanged));
    }
    // The box around the view gets its size later in this render.
    queueMicrotask(() => this.#layOut());
  }

  ngOnDestroy(): void {
    this.#isDestroyed = true;
    clearTimeout(this.#showingTimer);
    this.#subscriptions.end();
    this.component.cleanDisplayedPdf();
  }

  get #isShown(): boolean {
    return this.element.container?.isShown.resultingValue === true;
  }

  #onPdfDocChanged(): void {
    // The first render may have used the document before its notification came.
    if (this.element.pdfDoc !== this.#laidOut) {
      this.#laidOut = undefined;
      this.component.cleanDisplayedPdf();
      this.#layOut();
    }
  }

  #layOut(): void {
    const { pdfDoc } = this.element;
    const isDue = !this.#laidOut && !this.#isDestroyed && this.#isShown;
    if (isDue && pdfDoc && !PdfRenderer.isDestroyed(pdfDoc)) {
      this.#laidOut = pdfDoc;
      this.component.initPdf(pdfDoc);
    }
  }

  readonly #onSizeUpdated = (): void => {
    if (this.#isShown) {
      this.component.onSizeUpdated?.();
    }
  };

  readonly #onShownChanged = (isShown: boolean): void => {
    clearTimeout(this.#showingTimer);
    if (isShown) {
      this.#showingTimer = setTimeout(() => {
        if (this.#laidOut) {
          this.component.onShownAgain?.();
        } else {
          this.#layOut();
        }
      }, showingDelay);
    }
  };
}
