/*
 * Turns page actions into calls on inherited navigation: next and previous are worked out from the
 * current page number, and a scroll offset is handed on for the page that lies there. The
 * direction of the strip comes from the configured style and is fixed during initialization, ahead
 * of the base class's own setup.
 */
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { ECollectionOrientation } from '../../../behaviors/collections/collection-layout-behavior';
import { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import { DocumentBehavior } from '../../../behaviors/document/document-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { ShareableBehavior } from '../../../behaviors/sharing/shareable-behavior';
import { Asset } from '../../../core/declaration/asset';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import {
  NextPageAction,
  OffsetParameter,
  PdfElement,
  PreviousPageAction,
  ScrollToOffsetAction,
} from '../shared/pdf/pdf-element';

enum EDocumentStyle {
  Horizontal = 'horizontal',
  Vertical = 'vertical',
}

/**
 * Merges with the class below, so it adds types only; the behaviors list in the decorator is the
 * run-time side. Keep the two in step when a behavior is added or removed.
 */
export interface Document
  extends
    Pick<CollectionInteractivityBehavior, 'allowScroll' | 'scrollEnabled' | 'visibleItems'>,
    ShareableBehavior,
    TapBehavior,
    GestureDetectedBehavior {}

/** A PDF as a strip of pages, of which one is in view. */
@Asset({
  name: 'Document',
  behaviors: [
    DocumentBehavior,
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    ShareableBehavior,
    TapBehavior,
    GestureDetectedBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class Document extends PdfElement {
  static override readonly className: string = 'Document';

  /** Along the strip; set by the view. */
  viewportSize = 0;

  override initialize(configuration?: ElementConfiguration | null): void {
    // It scrolls like a collection, but has no items.
    Object.assign(this, { visibleItems: [] });
    // Only the exact value 'vertical' changes the orientation; a missing configuration, missing
    // properties or any other style leaves it as it was. It is set before super.initialize, so the
    // base setup already finds it.
    if (configuration?.properties?.['style'] === EDocumentStyle.Vertical) {
      this.documentOrientation = ECollectionOrientation.Vertical;
    }
    super.initialize(configuration);
    // Comes after super.initialize so that nothing done there can overwrite the zero.
    this.softMoveSpeed = 0;
  }

  @NextPageAction
  override goToNextPage(): void {
    this.goToPage(this.currentPageNumber + 1);
  }

  @PreviousPageAction
  override goToPreviousPage(): void {
    // The number goes on without a range check: on page 1 this asks goToPage for page 0.
    this.goToPage(this.currentPageNumber - 1);
  }

  @ScrollToOffsetAction
  scrollToOffset(@OffsetParameter offset: number): void {
    this.goToPageAtOffset(offset);
  }
}
