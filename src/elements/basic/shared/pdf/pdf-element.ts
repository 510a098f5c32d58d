/*
 * Loads the document anew whenever `source` changes and turns a scroll offset into a page number.
 * The subscription to `source` lasts from `initialize` to `dispose`, which also lets go of the
 * document. The conversion depends on `maxScrollOffset`, so it changes no page until the view has
 * measured its layout.
 */
import type { CollectionScrollBehavior } from '../../../../behaviors/collections/collection-scroll-behavior';
import { ECollectionOrientation } from '../../../../behaviors/collections/collection-layout-behavior';
import type { DocumentBehavior } from '../../../../behaviors/document/document-behavior';
import { Action } from '../../../../core/declaration/action';
import { Parameter } from '../../../../core/declaration/parameters';
import type { ElementConfiguration } from '../../../../core/element-json/records';
import { LoggerService } from '../../../../core/logging/logger-service';
import { KorvelElement } from '../../../../runtime/element/korvel-element';

export const NextPageAction = Action({
  displayName: 'Next page',
  description: 'Go to the next page.',
});

export const PreviousPageAction = Action({
  displayName: 'Previous page',
  description: 'Go to the previous page.',
});

/** It takes the place of the collections' action, which moves an offset that pages don't follow. */
export const ScrollToOffsetAction = Action({
  displayName: 'Scroll to an offset',
  description: 'Scroll this collection to the specified offset.',
});

export const OffsetParameter = Parameter({
  name: 'offset',
  displayName: 'Scroll offset',
  description: 'Number of pixels from the beginning edge of the collection',
  type: Number,
});

/**
 * Merged with the class below, which can therefore use `getPdfDoc` or `totalPageNumber` without
 * implementing them. Leaving out `scrollToOffset` frees a subtype to declare its own signature.
 */
export interface PdfElement
  extends DocumentBehavior, Omit<CollectionScrollBehavior, 'scrollToOffset'> {}

/** The base of the types that show a PDF. They bring the two behaviours themselves. */
export abstract class PdfElement extends KorvelElement {
  static override readonly className: string = 'PdfElement';

  documentOrientation = ECollectionOrientation.Horizontal;
  /** Set by the view, once it has laid the pages out. */
  maxScrollOffset = 0;

  override initialize(configuration?: ElementConfiguration | null): void {
    // Comes before the base class gets the configuration, so that a `source` set from there
    // already reaches the handler.
    this.subscribeToPropertyChanged('source', this._onSourceChanged);
    super.initialize(configuration);
  }

  override dispose(): void {
    this.unsubscribeFromPropertyChanged('source', this._onSourceChanged);
    this.disposeDocument();
    super.dispose();
  }

  protected goToPageAtOffset(offset: number, isReversed = false): void {
    // With 10 pages and a maximum of 900, an offset of 300 gives 3 steps: page 4, or page 7 when
    // reversed.
    const steps = Math.round((offset / this.maxScrollOffset) * (this.totalPageNumber - 1));
    // Before the layout the maximum is 0 and the division gives NaN or Infinity; the current page
    // then stays.
    if (Number.isFinite(steps)) {
      this.currentPageNumber = isReversed ? this.totalPageNumber - steps : 1 + steps;
    }
  }

  /**
   * An arrow function in a field keeps `this` and gives both subscription calls the same
   * reference.
   */
  private readonly _onSourceChanged = (): void => {
    this.getPdfDoc().catch((failure: unknown) => {
      const message = `Could not get pdf doc from: "${this.getSourceRelativePath()}"`;
      LoggerService.error('player', message, failure);
    });
  };
}
