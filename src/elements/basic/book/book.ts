/*
 * Declares a PDF element that is leafed through by spreads: the settings that authors can bind,
 * and the steps between spreads. The two named steps choose a direction by the way the book is
 * read, then call the increasing or decreasing step, which works out a page number and leaves the
 * move to the inherited goToPage. The class keeps no page state of its own, but works from the
 * inherited currentPageNumber and totalPageNumber.
 */
import { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import { DocumentBehavior } from '../../../behaviors/document/document-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { ShareableBehavior } from '../../../behaviors/sharing/shareable-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { Color, SolidColor } from '../../../core/values/color';
import {
  NextPageAction,
  OffsetParameter,
  PdfElement,
  PreviousPageAction,
  ScrollToOffsetAction,
} from '../shared/pdf/pdf-element';

enum EReadingDirection {
  LeftToRight = 'LeftToRight',
  RightToLeft = 'RightToLeft',
}

/**
 * Merges with the class of the same name, so that the members of these behaviors have types on it.
 * It adds no code at runtime.
 */
export interface Book extends ShareableBehavior, TapBehavior, GestureDetectedBehavior {}

/** A PDF as an open book. Its current page is the odd one of the spread, or the last. */
@Asset({
  name: 'Book',
  behaviors: [
    DocumentBehavior,
    CollectionScrollBehavior,
    ShareableBehavior,
    TapBehavior,
    GestureDetectedBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class Book extends PdfElement {
  static override readonly className: string = 'Book';

  @Property({ displayName: 'Show book cover', type: Boolean, defaultValue: true })
  showBookCover!: boolean;

  @Property({ displayName: 'Show page numbers', type: Boolean, defaultValue: false })
  showPageNumbers!: boolean;

  @Property({
    displayName: 'Reading direction',
    type: EReadingDirection,
    defaultValue: EReadingDirection.LeftToRight,
  })
  readingDirection!: EReadingDirection;

  @Property({
    displayName: 'Fill color',
    type: Color,
    defaultValue: SolidColor.DarkTransparentBlack,
  })
  bookCoverFillColor!: Color;

  @Property({
    displayName: 'Outline color',
    type: Color,
    defaultValue: SolidColor.DarkTransparentBlack,
  })
  bookCoverOutlineColor!: Color;

  @Property({ displayName: 'Radius', type: Number, defaultValue: 5, minValue: 0, maxValue: 20 })
  bookCoverRadius!: number;

  /** Authors can set and bind this and the next, but the view reads neither. */
  @Property({ displayName: 'Flat', type: Boolean, defaultValue: false })
  bookCoverFlat!: boolean;

  @Property({ displayName: 'Show scroll indicator', type: Boolean, defaultValue: false })
  override showScrollIndicator!: boolean;

  get isRightToLeft(): boolean {
    return this.readingDirection === EReadingDirection.RightToLeft;
  }

  /**
   * The flag is set after the base class has run, so that nothing done there can overwrite it.
   */
  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.isBook = true;
  }

  /** Turns the right-hand page over, whichever way the book is read. */
  @NextPageAction
  override goToNextPage(): void {
    // Read from right to left, higher page numbers lie to the left, so turning the right-hand page
    // leads back to lower ones.
    if (this.isRightToLeft) {
      this.decreaseCurrentPageNumber();
    } else {
      this.increaseCurrentPageNumber();
    }
  }

  @PreviousPageAction
  override goToPreviousPage(): void {
    if (this.isRightToLeft) {
      this.increaseCurrentPageNumber();
    } else {
      this.decreaseCurrentPageNumber();
    }
  }

  @ScrollToOffsetAction
  scrollToOffset(@OffsetParameter offset: number): void {
    this.goToPageAtOffset(offset, this.isRightToLeft);
  }

  /**
   * With 6 pages the steps from page 1 lead to 3, 5 and 6, as the limit replaces the 7.
   */
  override increaseCurrentPageNumber(): void {
    this.goToPage(Math.min(this.currentPageNumber + 2, this.totalPageNumber));
  }

  /**
   * Counts on the current page being odd unless it is the last. From an even last page the odd one
   * before it is a single step away: 6 leads to 5, and 5 to 3.
   */
  override decreaseCurrentPageNumber(): void {
    const page = this.currentPageNumber;
    this.goToPage(page - (page % 2 === 0 ? 1 : 2));
  }
}
