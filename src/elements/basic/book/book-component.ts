/*
 * Shows a PDF as a book that is turned spread by spread. Opening a document puts each page's
 * canvas into a box; PdfPages looks after the drawing and PageFlip after the turning. Page changes
 * run both ways: a new page in the model becomes a flip, and a finished flip writes its page back,
 * while the known page keeps one from setting off the other again. A new size or reading direction
 * keeps the boxes and builds a new PageFlip around them.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import type { PdfDocument } from '../../../behaviors/document/pdf-renderer';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { IndexableControlsComponent } from '../../../views/controls/indexable-controls-component';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import { NonPannableDirective } from '../../../views/gestures/non-pannable-directive';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { ElementTreeUtils } from '../../../views/shared/element-tree-utils';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { MediaErrorComponent } from '../../../views/shared/media-error-component';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { ScrollbarComponent } from '../../../views/shared/scrollbar-component';
import { PdfDocumentDirective, type PdfHost } from '../shared/pdf/pdf-document-directive';
import { type PageSize, type PageSurroundings, PdfPages } from '../shared/pdf/pdf-pages';
import { Book } from './book';
import { createBox } from './drawn-book';
import { PageFlip } from './page-flip';

const BOOK_WIDTH_PERCENTAGE_SIZE = 0.95;
const BOOK_HEIGHT_PERCENTAGE_SIZE = 0.98;
const ITEM_SPAN_TO_NOT_CLEAN = 2;
const SCROLLBAR_VISIBILITY_DURATION = 2000;
/** Milliseconds without a change after which a new size is taken to last. */
const resizingPause = 200;

/** A spread begins with an even page; the cover's with 0. */
const toEven = (page: number) => page - (page % 2);

/**
 * For page 5 the spread begins at 4, so pages 4 and 5 are listed first, then 6 and 7, then 3 and
 * 2, and the kept range is 2 to 7. Near the ends the numbers run past the document: page 1 gives
 * 0, -1 and -2 as well.
 */
const surroundings: PageSurroundings = {
  drawn: (page) => [0, 1, 2, 3, -1, -2].map((step) => toEven(page) + step),
  kept: (page) => [
    toEven(page) - ITEM_SPAN_TO_NOT_CLEAN,
    toEven(page) + 1 + ITEM_SPAN_TO_NOT_CLEAN,
  ],
};

@RegisterComponent({ model: Book })
@Component({
  selector: 'korvel-book',
  changeDetection: ChangeDetectionStrategy.Eager,
  encapsulation: ViewEncapsulation.None,
  imports: [
    CssColorPipe,
    IndexableControlsComponent,
    InteractiveComponentDirective,
    MediaErrorComponent,
    NonPannableDirective,
    PdfDocumentDirective,
    ScalePipe,
    ScrollbarComponent,
  ],
  templateUrl: './book-component.html',
  styleUrls: ['./book-component.css', './drawn-book.css'],
})
export class BookComponent extends AssetComponentBase<Book> implements PdfHost {
  /**
   * While this is false the sides turn no page, and a tap there is treated like a tap anywhere
   * else.
   */
  isContentInteractive = true;

  /**
   * Static queries are resolved before the first change detection, so these elements are there for
   * code that runs early.
   */
  @ViewChild('flipBook', { static: true }) private flipBook!: ElementRef<HTMLElement>;
  @ViewChild('leftArea', { static: true }) private leftArea!: ElementRef<HTMLElement>;
  @ViewChild('rightArea', { static: true }) private rightArea!: ElementRef<HTMLElement>;

  #pages: PdfPages | undefined;
  /** In page order. */
  #pageBoxes: HTMLElement[] = [];
  /**
   * One page, which is half of the open book, at the present scale.
   */
  #pageSize: PageSize = { width: 0, height: 0 };
  /**
   * Undefined while no document is open, which the pointer and page handlers take as a sign to do
   * nothing.
   */
  #pageFlip: PageFlip | undefined;
  /** Whether the renderer has the pages in reverse order. */
  #isBookReversed = false;
  /** The model's page, as far as the renderer has been told: notifications come a frame late. */
  #knownPage = 1;
  #scrollbarTimer: ReturnType<typeof setTimeout> | undefined;
  #resizingTimer: ReturnType<typeof setTimeout> | undefined;

  initPdf(pdfDoc: PdfDocument): void {
    const book = this.element;
    this.#pageSize = this.#measurePage();
    this.#pages = new PdfPages(book, pdfDoc, surroundings);
    this.#pages.resize(this.#pageSize);
    // Box 0 holds page 1. The label counts the pages of the document, so a single sheet reads
    // "1/1" even though it gets a back.
    this.#pageBoxes = this.#pages.canvases.map((canvas, index) =>
      createBox('book-page', canvas, createBox('page-number', `${index + 1}/${pdfDoc.numPages}`)),
    );
    if (pdfDoc.numPages === 1) {
      // A sheet has a back.
      this.#pageBoxes.push(createBox('book-page'));
      book.totalPageNumber = 2;
    }
    book.scrollOffset = 0;
    // The way from the first page to the last: 9 pages of 160 pixels give 1280. A single page
    // gives 0.
    book.maxScrollOffset = (pdfDoc.numPages - 1) * this.#pageSize.width;
    // Triggers hear that the book is opened anew, and on which page.
    const page = book.currentPageNumber;
    book.currentPageNumber = 1;
    book.currentPageNumber = page;
    // Sets the known page before the late notification of the writes above arrives, so that they
    // cause no flip.
    this.#initPageFlip();
    this.changeDetector.detectChanges();
  }

  onSizeUpdated(): void {
    // Each call starts the pause anew, so a run of size changes lays the book out once, after the
    // last of them.
    clearTimeout(this.#resizingTimer);
    this.#resizingTimer = setTimeout(() => {
      if (this.element.containerAsAny?.isBeingManipulated) {
        // The page under a visitor's finger must stay.
        this.onSizeUpdated();
      } else {
        this.#fitPages();
      }
    }, resizingPause);
  }

  onShownAgain(): void {
    this.#fitPages();
  }

  cleanDisplayedPdf(): void {
    clearTimeout(this.#resizingTimer);
    clearTimeout(this.#scrollbarTimer);
    // The timer that would have reset this has just been cancelled.
    this.element.isScrolling = false;
    this.#pageFlip?.destroy();
    this.#pages?.dispose();
    // Late calls, such as a page notification still under way, find nothing to act on and return.
    this.#pageFlip = this.#pages = undefined;
    this.#pageBoxes = [];
  }

  onCurrentPageNumberChanged(): void {
    const page = this.element.currentPageNumber;
    this.#updateDisabledFlags();
    if (!this.#pageFlip) {
      return;
    }
    this.#updateScrollbar();
    // What the renderer has reported itself is no request; a press on the side may have followed it.
    if (page !== this.#knownPage) {
      // Must be set before the flip, because the result of a flip is accepted only while the model
      // still has this page.
      this.#knownPage = page;
      this.#pageFlip.flip(this.#indexOf(page));
    }
  }

  override onPointerDown(press: PointerEvent): void {
    if (this.#pageFlip) {
      // Only a press that begins on one of the sides may turn a page by a click; the release
      // switches this off again.
      this.#pageFlip.isClickToFlipOn = this.#turnsPage(press);
    }
  }

  override onPointerUp(): void {
    if (this.#pageFlip) {
      this.#pageFlip.isClickToFlipOn = false;
    }
  }

  override onTap(event: GestureEvent, bubbling?: boolean): void {
    // A tap on a side belongs to the turning of pages, so the base class does not hear of it and
    // it goes no further.
    if (this.#turnsPage(event.srcEvent)) {
      event.stopPropagation();
    } else {
      super.onTap(event, bubbling);
    }
  }

  protected override needsTapHandler(): boolean {
    // The sides need their taps caught here, whatever the element itself does with taps.
    return true;
  }

  protected override followElement(book: Book): void {
    this.subscriptions.watch(book, 'readingDirection', () => {
      // Another direction reverses the order of the boxes, which a running PageFlip cannot take
      // over. Before a document is open there is nothing to rebuild, as the opening reads the
      // direction itself.
      if (this.#pageFlip && book.isRightToLeft !== this.#isBookReversed) {
        this.#initPageFlip();
      }
    });
  }

  #turnsPage(pointer: PointerEvent): boolean {
    return (
      this.isContentInteractive &&
      [this.leftArea, this.rightArea].some(({ nativeElement }) =>
        ElementTreeUtils.isTherePointerOnElement(nativeElement, [pointer]),
      )
    );
  }

  #measurePage(): PageSize {
    const { scale } = this.experienceService;
    // A container of 400 by 200 at scale 1 gives pages of 190 by 196. Without a container the size
    // is 0 by 0.
    const { appliedWidth = 0, appliedHeight = 0 } = this.element.container ?? {};
    // Fractions of a pixel would blur the text.
    return {
      width: Math.round(((appliedWidth * scale) / 2) * BOOK_WIDTH_PERCENTAGE_SIZE),
      height: Math.round(appliedHeight * scale * BOOK_HEIGHT_PERCENTAGE_SIZE),
    };
  }

  /** Lays the open book out in its present size. */
  #fitPages(): void {
    const size = this.#measurePage();
    const { width, height } = this.#pageSize;
    // An unchanged size leaves the renderer alone, so a flip under way is not cut off.
    if (!this.#pages || (size.width === width && size.height === height)) {
      return;
    }
    const book = this.element;
    this.#pageSize = size;
    this.#pages.resize(size);
    book.maxScrollOffset = (this.#pages.canvases.length - 1) * size.width;
    // Keeps the offset on the same page: 320 at a page width of 160 becomes 640 at 320. A former
    // width of 0 gives 0 instead of a division by zero.
    book.scrollOffset = width && (book.scrollOffset / width) * size.width;
    this.#initPageFlip();
  }

  /** Opens the book on the current page. Page 1 stands alone in both directions. */
  #initPageFlip(): void {
    const { isRightToLeft, currentPageNumber } = this.element;
    // Copied before it is reversed, because the boxes themselves must stay in page order.
    const boxes = isRightToLeft ? [...this.#pageBoxes].reverse() : this.#pageBoxes;
    // This and the known page must be set before the book is turned to its page, since the index
    // depends on the direction.
    this.#isBookReversed = isRightToLeft;
    this.#knownPage = currentPageNumber;
    this.#pageFlip?.destroy();
    // Reversed, four pages run 4, 3, 2, 1 and need a cover to open as |4, 3|2 and 1|. Five pages
    // open as 5|4, 3|2 and 1| without one. Either way page 1 ends up alone.
    this.#pageFlip = new PageFlip(this.flipBook.nativeElement, boxes, {
      pageSize: this.#pageSize,
      hasCover: !isRightToLeft || boxes.length % 2 === 0,
      // The pages of the target are asked for when the flip is requested, not when it has ended.
      onFlipRequested: (index) => void this.#pages?.show(this.#pageAt(index)),
      onFlipped: (index) => this.#onFlipped(index),
    });
    this.#pageFlip.turnToPage(this.#indexOf(currentPageNumber));
    void this.#pages?.show(currentPageNumber);
    this.#updateDisabledFlags();
  }

  #onFlipped(index: number): void {
    // Otherwise a later request is on its way.
    if (this.element.currentPageNumber === this.#knownPage) {
      // Both change together, so the notification that follows finds nothing new and requests no
      // flip.
      this.element.currentPageNumber = this.#knownPage = this.#pageAt(index);
    }
  }

  #indexOf(page: number): number {
    // Of 9 pages, page 1 has index 0, or 8 when reversed; page 5 has index 4 in both orders.
    return this.#isBookReversed ? this.#pageBoxes.length - page : page - 1;
  }

  /** The page that stands for the spread which begins at this index. */
  #pageAt(index: number): number {
    const total = this.#pageBoxes.length;
    // A spread is known by its higher page. Index 1 begins pages 2 and 3 and gives 1 + 1 + 1 = 3,
    // the cover at 0 gives 1, and index 3 of four pages would give 5 and is held at 4. Reversed,
    // the higher page comes first: index 2 of five pages gives 3.
    return this.#isBookReversed ? total - index : Math.min(index + 1 + (index % 2), total);
  }

  #updateDisabledFlags(): void {
    const book = this.element;
    const ends = [book.currentPageNumber === 1, book.currentPageNumber === book.totalPageNumber];
    // From right to left the buttons swap their parts: page 1 disables the next button and the
    // last page the previous one.
    [book.isPreviousDisabled, book.isNextDisabled] = book.isRightToLeft ? ends.reverse() : ends;
  }

  #updateScrollbar(): void {
    const book = this.element;
    const { currentPageNumber: page, totalPageNumber: total } = book;
    book.isScrolling = true;
    // Both pages of a spread give the same offset: 4 and 5 stand at four page widths. From right
    // to left the count starts at the last page, so page 9 of 9 stands at 0.
    book.scrollOffset = toEven(book.isRightToLeft ? total - page : page) * this.#pageSize.width;
    // Each further page change starts the two seconds anew.
    clearTimeout(this.#scrollbarTimer);
    this.#scrollbarTimer = setTimeout(
      () => (book.isScrolling = false),
      SCROLLBAR_VISIBILITY_DURATION,
    );
  }
}
