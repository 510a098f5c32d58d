/*
 * Shows a PDF as a strip of page canvases that settles on one page at a time. The element's
 * currentPageNumber is the source of truth: buttons, actions and the end of a pan change it, and
 * onCurrentPageNumberChanged then draws that page and scrolls to it. A change of size is answered
 * in two stages, first with a thumbnail and, once things are quiet, with a new layout and drawing.
 * Timers and late results are kept in check by #endRendering, which has to run before newer work
 * starts.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  type OnInit,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { ECollectionOrientation } from '../../../behaviors/collections/collection-layout-behavior';
import type { PdfDocument } from '../../../behaviors/document/pdf-renderer';
import { clamp } from '../../../core/utils/numbers';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { IndexableControlsComponent } from '../../../views/controls/indexable-controls-component';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import {
  type PanHost,
  PannableCollectionDirective,
} from '../../../views/gestures/pannable-collection-directive';
import { MediaErrorComponent } from '../../../views/shared/media-error-component';
import { ScrollbarComponent } from '../../../views/shared/scrollbar-component';
import { PdfDocumentDirective, type PdfHost } from '../shared/pdf/pdf-document-directive';
import { type PageSurroundings, PdfPages } from '../shared/pdf/pdf-pages';
import { Document } from './document';
import { PageStrip } from './page-strip';

const ITEM_SPAN_TO_NOT_CLEAN = 2;
/** Milliseconds from the last change of size until the pages are drawn anew, and until the first retry. */
const renderDelay = 100;
const longestRetryDelay = 60_000;

/**
 * For page 20, pages 20, 21 and 19 are drawn, and 18 to 22 may keep their bitmaps. The numbers can
 * run past either end of the document, as page 1 gives 0.
 */
const surroundings: PageSurroundings = {
  drawn: (page) => [page, page + 1, page - 1],
  kept: (page) => [page - ITEM_SPAN_TO_NOT_CLEAN, page + ITEM_SPAN_TO_NOT_CLEAN],
};

@RegisterComponent({ model: Document })
@Component({
  selector: 'korvel-document',
  changeDetection: ChangeDetectionStrategy.Eager,
  encapsulation: ViewEncapsulation.None,
  imports: [
    IndexableControlsComponent,
    MediaErrorComponent,
    PannableCollectionDirective,
    PdfDocumentDirective,
    ScrollbarComponent,
  ],
  templateUrl: './document-component.html',
  styleUrl: './document-component.css',
})
export class DocumentComponent
  extends AssetComponentBase<Document>
  implements OnInit, PdfHost, PanHost
{
  /** Stands in for the strip from a change of size until the page is drawn anew. */
  protected currentPageThumbnail: string | undefined;

  /**
   * Static queries are resolved before ngOnInit, which needs both boxes for the strip.
   */
  @ViewChild('viewport', { static: true }) private viewport!: ElementRef<HTMLElement>;
  @ViewChild('strip', { static: true }) private stripBox!: ElementRef<HTMLElement>;

  #strip!: PageStrip;
  #pages: PdfPages | undefined;
  /** While a finger holds the strip. */
  #pan: { position: number; delta: number } | undefined;
  #isResizing = false;
  #renderTimer: ReturnType<typeof setTimeout> | undefined;
  /** Tells the outcome of the latest rendering from those that were overtaken. */
  #renderings = 0;

  ngOnInit(): void {
    const isVertical = this.element.documentOrientation === ECollectionOrientation.Vertical;
    this.#strip = new PageStrip(
      this.viewport.nativeElement,
      this.stripBox.nativeElement,
      isVertical,
    );
  }

  /**
   * The canvases must be in the strip before it is laid out, and the layout comes before the page
   * is shown, so that scrolling starts from the right place.
   */
  initPdf(pdfDoc: PdfDocument): void {
    this.#pages = new PdfPages(this.element, pdfDoc, surroundings);
    this.stripBox.nativeElement.append(...this.#pages.canvases);
    this.#layOut();
    this.onCurrentPageNumberChanged();
    this.changeDetector.detectChanges();
  }

  cleanDisplayedPdf(): void {
    // Comes first, so that a drawing still under way finds itself overtaken and starts no retry.
    this.#endRendering();
    this.#strip.stop();
    this.#pages?.dispose();
    this.#pages = this.currentPageThumbnail = undefined;
    this.#isResizing = this.element.isScrolling = false;
  }

  onCurrentPageNumberChanged(): void {
    const { element } = this;
    const page = element.currentPageNumber;
    element.isPreviousDisabled = page === 1;
    element.isNextDisabled = page === element.totalPageNumber;
    this.#endRendering();
    // The redraw that was waiting for the size to settle has just been cancelled, so its layout
    // has to be done here.
    if (this.#isResizing) {
      this.#layOut();
    }
    this.currentPageThumbnail = undefined;
    this.#pages?.canvases.forEach((canvas, index) => {
      canvas.setAttribute('isCurrentPage', String(index + 1 === page));
    });
    // The end of the pan decides on the page.
    if (this.#pages && !this.#pan) {
      void this.#pages.show(page);
      void this.#scrollToCurrentPage();
    }
  }

  onSizeUpdated(): void {
    if (!this.#pages) {
      return;
    }
    this.#endRendering();
    this.#isResizing = true;
    // Further changes of size keep the first thumbnail. Each restarts the timer, so changes at 0
    // and 60 ms lead to one redraw at 160 ms.
    this.currentPageThumbnail ??= this.#pages.takeThumbnail(this.element.currentPageNumber);
    this.changeDetector.detectChanges();
    this.#renderTimer = setTimeout(() => this.#renderAnew(), renderDelay);
  }

  onShownAgain(): void {
    this.#renderAnew();
  }

  onPanStart(): void {
    this.#strip.stop();
    this.#pan = { position: this.#strip.position, delta: 0 };
  }

  onPanMove({ deltaX, deltaY }: GestureEvent): void {
    const strip = this.#strip;
    // The document can be cleaned away while the finger is still down.
    if (!this.#pan || !this.#pages) {
      return;
    }
    const delta = strip.isVertical ? deltaY : deltaX;
    const end = strip.positionOf(this.element.totalPageNumber);
    // Deltas count from the start of the pan, so only the difference from the last one is applied:
    // from 300, deltas of -40 and -100 lead to 340 and 400. What goes past an end is dropped, so
    // that the strip follows at once when the finger turns back.
    this.#pan = { position: clamp(this.#pan.position - (delta - this.#pan.delta), 0, end), delta };
    strip.position = this.#pan.position;
    // Asks for drawing when another page becomes the nearest, not on every move.
    if (strip.nearestPage !== this.#pages.pageInView) {
      void this.#pages.show(strip.nearestPage);
    }
  }

  onPanEnd(): void {
    // Must be cleared before the page changes, since onCurrentPageNumberChanged neither draws nor
    // scrolls during a pan.
    this.#pan = undefined;
    const page = this.#strip.nearestPage;
    if (!this.#pages || Number.isNaN(page)) {
      return;
    }
    // The same number would be no change to react to, so the strip is sent back from here.
    if (page === this.element.currentPageNumber) {
      // A change of size during the pan may have cleared it.
      void this.#pages.show(page);
      void this.#scrollToCurrentPage();
    } else {
      this.element.currentPageNumber = page;
    }
  }

  protected onScrolling(): void {
    this.element.scrollOffset = this.#strip.position / this.experienceService.scale;
  }

  /** Fits the pages to the viewport, and puts it on the current one at once. */
  #layOut(): void {
    const { element } = this;
    const strip = this.#strip;
    this.#isResizing = false;
    this.#pages?.resize(strip.fit());
    strip.stop();
    strip.position = strip.positionOf(element.currentPageNumber);
    // A finger that still holds the strip goes on from the new position. Its last delta stays, so
    // the next move adds only what is new.
    this.#pan &&= { ...this.#pan, position: strip.position };
    const length = element.container?.[strip.isVertical ? 'appliedHeight' : 'appliedWidth'] ?? 0;
    // Offsets are in unscaled units: 5 pages of 300 give 1200 at any scale.
    element.maxScrollOffset = (element.totalPageNumber - 1) * length;
    element.viewportSize = strip.length / this.experienceService.scale;
    element.isScrolling = this.#pan !== undefined;
    this.onScrolling();
  }

  async #scrollToCurrentPage(): Promise<void> {
    this.element.isScrolling = true;
    // If the strip did not arrive, isScrolling stays set, for whatever took over to clear.
    if (await this.#strip.scrollTo(this.element.currentPageNumber)) {
      this.element.isScrolling = false;
    }
  }

  #renderAnew(): void {
    this.#endRendering();
    // Otherwise it has been hidden since, and its next showing leads here again.
    if (this.element.container?.isShown.resultingValue) {
      this.#layOut();
      void this.#drawCurrentPage(renderDelay);
    }
  }

  async #drawCurrentPage(retryDelay: number): Promise<void> {
    // Remembered before the wait; a different count afterwards means that newer work has begun,
    // and this result must not touch the view.
    const rendering = this.#renderings;
    const isDrawn = await this.#pages?.show(this.element.currentPageNumber);
    if (rendering !== this.#renderings) {
      return;
    }
    this.currentPageThumbnail = undefined;
    this.changeDetector.detectChanges();
    // Without pages the result is undefined, and nothing is retried. Otherwise the waits double
    // from 100 ms: 200, 400 and so on, up to a minute.
    if (isDrawn === false) {
      const nextDelay = Math.min(2 * retryDelay, longestRetryDelay);
      this.#renderTimer = setTimeout(() => void this.#drawCurrentPage(nextDelay), retryDelay);
    }
  }

  #endRendering(): void {
    clearTimeout(this.#renderTimer);
    this.#renderings++;
  }
}
