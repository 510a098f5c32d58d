import { Action } from '../../core/declaration/action';
import { Inject } from '../../core/declaration/behavior-injection';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { clamp } from '../../core/utils/numbers';
import { AutoscrollBehavior } from '../autoscroll/autoscroll-behavior';
import { AutoscrollManager } from '../autoscroll/autoscroll-manager';
import type { IndexLimit } from '../autoscroll/direction';
import { toIndex } from '../collections/indexable-behavior';
import { DocumentLoader } from './document-loader';
import { type PdfDocument, type PdfPage, PdfRenderer } from './pdf-renderer';
import type { ELoadingState } from '../shared/enumerations';
import { SourceBehavior } from '../media/source-behavior';

/** Milliseconds after which the autoscroll hears of a page: not inside the call by which it turned it. */
const pageReportDelay = 10;

const PageNumberParameter = Parameter({
  name: 'pageNumber',
  displayName: 'Page number',
  description: 'The target page number',
  type: Number,
});

/** The class supplies the steps: a page for a document, a spread for a book. */
export interface DocumentBehavior extends SourceBehavior, AutoscrollBehavior {
  goToNextPage(): void;
  goToPreviousPage(): void;
  /** The steps of the autoscroll, where "next" need not lead to higher page numbers. */
  increaseCurrentPageNumber?(): void;
  decreaseCurrentPageNumber?(): void;
}

/**
 * An element that shows a PDF page by page. Its class calls `getPdfDoc` when the source changes, and
 * `disposeDocument` when it goes.
 */
@Inject({ behaviors: [SourceBehavior, AutoscrollBehavior] })
export class DocumentBehavior {
  static readonly className = 'DocumentBehavior';

  /** Set by the view while there is nothing to move to. */
  isPreviousDisabled = false;
  isNextDisabled = false;
  /** Whether two pages are shown side by side. */
  isBook = false;

  /** It stays, destroyed, while the next one is loaded and when that fails. */
  @InternalProperty() pdfDoc?: PdfDocument | null;
  @InternalProperty({ affectRendering: true }) loadingState?: ELoadingState;

  @Property({ displayName: 'Total number of pages', type: Number, defaultValue: 0, readOnly: true })
  totalPageNumber!: number;

  /** Counts from 1; absent until the first load has ended. */
  @Property({ displayName: 'Current page number', type: Number, readOnly: true })
  _currentPageNumber!: number;

  @Property({ displayName: 'Show controls', type: Boolean, defaultValue: true })
  showControls!: boolean;

  @Property({ displayName: 'DPI', type: Number, defaultValue: 96, minValue: 72, maxValue: 300 })
  dpi!: number;

  @Property({
    displayName: 'Autoscroll max page',
    description: 'Maximum page for autoscroll',
    type: Number,
    defaultValue: Infinity,
  })
  autoscrollMaxPage!: number;

  _documentLoader?: DocumentLoader;
  _pageReportTimer?: ReturnType<typeof setTimeout>;

  get currentPageNumber(): number {
    return this._currentPageNumber;
  }

  set currentPageNumber(given: number) {
    const former = this._currentPageNumber;
    const page = clamp(toIndex(given), 1, Math.max(this.totalPageNumber, 1));
    if (page === former) {
      return;
    }
    if (former > 0) {
      raisePageTriggers(this, former, page);
      AutoscrollManager.notifyPosition(this, page === 1, isLastForAutoscroll(this, page));
    }
    this._currentPageNumber = page;
    reportPage(this);
  }

  @Trigger({
    name: 'MovedToPreviousPage',
    displayName: 'Is moved to the previous page',
    description: 'Raised when moved to the previous page.',
  })
  raiseMovedToPreviousPage(): void {}

  @Trigger({
    name: 'MovedToNextPage',
    displayName: 'Is moved to the next page',
    description: 'Raised when moved to the next page.',
  })
  raiseMovedToNextPage(): void {}

  @Trigger({
    name: 'MovedToFirstPage',
    displayName: 'Is moved to the first page',
    description: 'Raised when the first page has been reached.',
  })
  raiseMovedToFirstPage(): void {}

  @Trigger({
    name: 'MovedToLastPage',
    displayName: 'Is moved to the last page',
    description: 'Raised when the last page has been reached.',
  })
  raiseMovedToLastPage(): void {}

  @Trigger({
    name: 'PageChanged',
    displayName: 'Page is changed',
    description: 'Event being raised when the current page has changed.',
  })
  raisePageChanged(@PageNumberParameter _pageNumber: number): void {}

  @Action({ displayName: 'First page', description: 'Go to the first page.' })
  goToFirstPage(): void {
    this.goToPage(1);
  }

  @Action({ displayName: 'Last page', description: 'Go to the last page.' })
  goToLastPage(): void {
    this.goToPage(this.totalPageNumber);
  }

  @Action({ displayName: 'Go to page', description: 'Go to a specific page in the document.' })
  goToPage(@PageNumberParameter pageNumber: number): void {
    if (pageNumber > 0 && pageNumber < this.totalPageNumber + 1) {
      this.currentPageNumber = pageNumber;
    }
  }

  /** Loads the document from the source, in place of the one before. */
  getPdfDoc(): Promise<void> {
    this._documentLoader ??= new DocumentLoader(this);
    return this._documentLoader.load();
  }

  disposeDocument(): void {
    clearTimeout(this._pageReportTimer);
    void this._documentLoader?.release();
  }

  /** The end of a load: the document is opened on its first page. */
  showDocument(pdfDoc: PdfDocument | null, loadingState: ELoadingState): void {
    this.pdfDoc = pdfDoc;
    this.currentPageNumber = 1;
    this.totalPageNumber = pdfDoc?.numPages ?? 0;
    this.loadingState = loadingState;
    // Also when the page number is the same: an autoscroll that found no page to turn waits for this,
    // and what it has planned for the end of the former document no longer holds.
    AutoscrollManager.notifyPosition(this, true, false);
    reportPage(this);
  }

  /** The scale at which the page fits into a box, turned as it is stored. */
  computeScale(page: PdfPage, width: number, height: number): number {
    const picture = PdfRenderer.measure(page, 1);
    return Math.min(width / picture.width, height / picture.height);
  }

  getCurrentItemForAutoscrollOverride(): number {
    return this.currentPageNumber;
  }

  getAutoscrollScopeForItemOverride(): null {
    return null;
  }

  autoscrollForwardOverride(): void {
    turnForAutoscroll(this, this.increaseCurrentPageNumber ?? this.goToNextPage, 'last');
  }

  autoscrollBackwardOverride(): void {
    turnForAutoscroll(this, this.decreaseCurrentPageNumber ?? this.goToPreviousPage, 'first');
  }

  autoscrollToFirstItemOverride(): void {
    this.goToFirstPage();
  }
}

function raisePageTriggers(element: DocumentBehavior, former: number, page: number): void {
  const raiseStep = (pages: number) => {
    if (page === former + pages) {
      element.raiseMovedToNextPage();
    } else if (page === former - pages) {
      element.raiseMovedToPreviousPage();
    }
  };
  raiseStep(1);
  if (page === 1) {
    element.raiseMovedToFirstPage();
  }
  if (page === element.totalPageNumber) {
    element.raiseMovedToLastPage();
  }
  if (element.isBook) {
    raiseStep(2);
    if (page > 1 && page < element.totalPageNumber) {
      // The left page of the spread.
      element.raisePageChanged(page - 1);
    }
  }
  element.raisePageChanged(page);
}

/** A book shows the page before too, and never rests on that one. */
function isLastForAutoscroll(element: DocumentBehavior, page: number): boolean {
  const shownPages = element.isBook ? [page - 1, page] : [page];
  return page === element.totalPageNumber || shownPages.includes(element.autoscrollMaxPage);
}

function reportPage(element: DocumentBehavior): void {
  clearTimeout(element._pageReportTimer);
  element._pageReportTimer = setTimeout(() => {
    element.updateAutoscrollCurrentItem();
  }, pageReportDelay);
}

/** An autoscroll that starts at an end, as on a single page, learns of it only when it can't go on. */
function turnForAutoscroll(element: DocumentBehavior, step: () => void, limit: IndexLimit): void {
  const former = element.currentPageNumber;
  step.call(element);
  if (element.currentPageNumber !== former) {
    return;
  }
  if (element.totalPageNumber > 0) {
    AutoscrollManager.notifyReachedIndexLimit(element, limit);
    reportPage(element);
  } else if (element.autoscrollScope.resultingValue) {
    // The autoscroll around it can't wait for pages that may never come.
    element.stopForAutoscroll();
  }
}
