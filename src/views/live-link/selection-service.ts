import { Injectable } from '@angular/core';
import type { KorvelElement } from '../../runtime/element/korvel-element';

/** The view of a container, as far as a selection concerns it. */
export interface SelectableView {
  readonly element: KorvelElement | null | undefined;
  isSelected: boolean;
}

/** Knows the element that was clicked last. */
@Injectable({ providedIn: 'root' })
export class SelectionService {
  selectedAsset: KorvelElement | null = null;

  /** The views under one click, innermost first. */
  assetClicked(views: readonly SelectableView[]): void {
    this.selectedAsset = views[0]?.element ?? null;
  }
}
