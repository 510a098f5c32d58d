/*
 * Joins a collection element and its Angular view into a strip for tests of panning, control bar
 * and dragging out. The view renders `visibleItems`, each in a draggable container, inside a
 * pannable box. What the view is told it writes into the element's `heard`, as "start", "end",
 * "previous" and "next", so a test can read the order of events from the element alone. Container,
 * element and view stand in this order because the decorators of the later classes use the earlier
 * ones as values.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AutoscrollItemBehavior } from '../../behaviors/autoscroll/autoscroll-item-behavior';
import { CollectionInteractivityBehavior } from '../../behaviors/collections/collection-interactivity-behavior';
import { CollectionScrollBehavior } from '../../behaviors/collections/collection-scroll-behavior';
import { DragDropTriggerBehavior } from '../../behaviors/input/drag-drop-trigger-behavior';
import { OpeningCollectionBehavior } from '../../behaviors/opening/opening-collection-behavior';
import { Collection } from '../../core/declaration/asset';
import { Inject } from '../../core/declaration/behavior-injection';
import { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { SizedItemContainer } from '../../runtime/containers/sized-item-container';
import { CollectionComponent } from '../../views/base/collection-component';
import { RegisterComponent } from '../../views/base/component-registry';
import { ElementContainerComponent } from '../../views/base/element-container-component';
import { IndexableControlsComponent } from '../../views/controls/indexable-controls-component';
import {
  DraggableItemDirective,
  isDragAndDropEnabled,
} from '../../views/drag-out/draggable-item-directive';
import { PannableCollectionDirective } from '../../views/gestures/pannable-collection-directive';

/**
 * These behaviors belong to the container of each item, not to the collection.
 */
@Inject({ behaviors: [DragDropTriggerBehavior, AutoscrollItemBehavior] })
class StripItemContainer extends SizedItemContainer {
  static override readonly className: string = 'StripItemContainer';
}

/**
 * A class extends only one base, so this merged interface adds the types of the members that the
 * three behaviors bring.
 */
export interface TestStrip
  extends CollectionScrollBehavior, CollectionInteractivityBehavior, OpeningCollectionBehavior {}

/** The smallest collection that is panned, has a bar and lets items out. Only glides change its offsets. */
@Collection({
  name: 'TestStrip',
  container: StripItemContainer,
  behaviors: [CollectionScrollBehavior, CollectionInteractivityBehavior, OpeningCollectionBehavior],
})
export class TestStrip extends KorvelCollection {
  static override readonly className: string = 'TestStrip';

  /**
   * Set after the base constructor has run, so these two values replace whatever it left.
   * `TestSlideShow` passes the same pair to `requestItems`.
   */
  override _requestedStartIndex = 0;
  override _requestedItemsCount = -1;
  /**
   * The template names this field in a plain string, so a new name here has to be carried over
   * there.
   */
  verticalOffset = 0;
  /** What its view was told. */
  readonly heard: string[] = [];
}

@RegisterComponent({ model: TestStrip })
@Component({
  selector: 'test-strip',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    DraggableItemDirective,
    ElementContainerComponent,
    IndexableControlsComponent,
    PannableCollectionDirective,
  ],
  template: `
    <div
      style="height: 100%"
      pannable-collection
      unidirectionalInertiaProperty="scrollOffset"
      bidirectionalInertiaProperty="verticalOffset"
      [element]="element"
      [component]="this"
      [max]="500"
    >
      @for (item of element.visibleItems; track item) {
        <korvel-element-container
          draggable-item
          [element]="item"
          [container]="item.container"
          [parentCollection]="element"
          [isDraggingEnabled]="isDragAndDropEnabled(element, item)"
        />
      }
    </div>
    <korvel-indexable-controls
      [component]="this"
      (previous)="element.heard.push('previous')"
      (next)="element.heard.push('next')"
    />
  `,
})
export class TestStripComponent extends CollectionComponent<TestStrip> {
  /**
   * A template reaches only members of its component, so the imported function is kept as one.
   */
  protected readonly isDragAndDropEnabled = isDragAndDropEnabled;

  onPanStart(): void {
    this.element.heard.push('start');
  }

  /**
   * Moves leave no word in `heard` and no change of offset.
   */
  onPanMove(): void {}

  onPanEnd(): void {
    this.element.heard.push('end');
  }
}
