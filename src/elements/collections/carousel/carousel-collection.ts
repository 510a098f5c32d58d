/*
 * Declares the `Carousel` element: its settings, its behaviors and its item container. It does no
 * geometry itself; the view reads the settings, turns them into transforms and redraws when those
 * that shape the ring change. Its own logic is small: it passes the item shadow on to the
 * containers, and fixes looping and the requested range once the base class has been initialized.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { AutoscrollBehavior } from '../../../behaviors/autoscroll/autoscroll-behavior';
import { CollectionFocusBehavior } from '../../../behaviors/collections/collection-focus-behavior';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { CollectionLayoutBehavior } from '../../../behaviors/collections/collection-layout-behavior';
import { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import { IndexableBehavior } from '../../../behaviors/collections/indexable-behavior';
import { ItemSizeBehavior } from '../../../behaviors/collections/item-size-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { MediaControlsStyleBehavior } from '../../../behaviors/media/media-controls-style-behavior';
import { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import { Collection } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import { CarouselItemContainer } from './carousel-item-container';

/**
 * Merges with the class of the same name, so that the behaviors' members type-check on it. Nothing
 * of it exists at run time, so a behavior has to be added both here and to `behaviors` in the
 * decorator.
 */
export interface CarouselCollection
  extends
    ItemSizeBehavior,
    CollectionLayoutBehavior,
    IndexableBehavior,
    CollectionFocusBehavior,
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    AutoscrollBehavior,
    OpeningCollectionBehavior,
    TapBehavior,
    BackgroundOutlineBehavior,
    MediaControlsStyleBehavior {}

/** All items on a ring, with the one in focus at the front. */
@Collection({
  name: 'Carousel',
  container: CarouselItemContainer,
  behaviors: [
    ItemSizeBehavior,
    CollectionLayoutBehavior,
    IndexableBehavior,
    CollectionFocusBehavior,
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    AutoscrollBehavior,
    OpeningCollectionBehavior,
    TapBehavior,
    BackgroundOutlineBehavior,
    MediaControlsStyleBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class CarouselCollection extends KorvelCollection {
  static override readonly className: string = 'CarouselCollection';

  /**
   * May be negative, down to -90, to tilt the ring the other way. The field has no initializer;
   * its default is the one declared here.
   */
  @Property({
    displayName: 'View angle',
    description: 'View angle',
    type: Number,
    defaultValue: 15,
    minValue: -90,
    maxValue: 90,
  })
  viewAngle!: number;

  /** As a share of the collection's size along its orientation. */
  @Property({
    displayName: 'Diameter',
    description: 'Diameter',
    type: Number,
    defaultValue: 0.7,
    minValue: 0,
    maxValue: 2,
  })
  diameter!: number;

  @Property({
    displayName: 'Show carousel shadow',
    description: 'Show carousel shadow',
    type: Boolean,
    defaultValue: false,
  })
  isCarouselShadowDisplayed!: boolean;

  /** Whether all items face the visitor. */
  @Property({
    displayName: 'Flat view',
    description: 'Flat view',
    type: Boolean,
    defaultValue: false,
  })
  useFlatView!: boolean;

  @Property({
    displayName: 'Display back of items',
    description: 'Display back of items.',
    type: Boolean,
    defaultValue: true,
  })
  isItemsBackDisplayed!: boolean;

  /**
   * The stored value behind `isItemsShadowDisplayed`. Writing to this field directly does not run
   * that setter, so containers that already exist are not told.
   */
  @Property({
    displayName: 'Display shadow of items',
    description: 'Display shadow of items.',
    type: Boolean,
    defaultValue: false,
  })
  _isItemsShadowDisplayed!: boolean;

  get isItemsShadowDisplayed(): boolean {
    return this._isItemsShadowDisplayed;
  }

  /**
   * Stores the value first, then copies it to the container of each item in `visibleItems` at that
   * moment. An item that joins later gets nothing from this call.
   */
  set isItemsShadowDisplayed(isDisplayed: boolean) {
    this._isItemsShadowDisplayed = isDisplayed;
    for (const { containerAsAny: container } of this.visibleItems) {
      container.isItemsShadowDisplayed = this._isItemsShadowDisplayed;
    }
  }

  /**
   * The base class goes first, so that the three values below win over whatever it or the
   * configuration has set. A carousel therefore loops whatever its configuration says.
   */
  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.isLoopingCollection = true;
    // The requested range is set once and not derived from the scroll offset, unlike the window of
    // a grid: turning the ring changes which item is in front, not which items are there.
    this._requestedStartIndex = 0;
    this._requestedItemsCount = -1;
  }
}
