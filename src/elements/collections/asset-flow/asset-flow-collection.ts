/*
 * Models a cover flow whose position is one scroll offset, and tells autoscroll when that position
 * is in motion. Motion has two sources: animated scrolls, which report through the callbacks
 * before and after them, and pans, which the view reports with `setPanned`. Both meet in
 * `#followMotion`, which derives `isScrolling` from them and holds autoscroll back until neither
 * is left. The places of the items aren't kept here: new containers start at scale 0, and the view
 * gives them their transforms.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { AutoscrollBehavior } from '../../../behaviors/autoscroll/autoscroll-behavior';
import { CollectionFocusBehavior } from '../../../behaviors/collections/collection-focus-behavior';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import { ItemSizeBehavior } from '../../../behaviors/collections/item-size-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import { Collection } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import type { ElementContainer } from '../../../runtime/element/element-container';
import { AssetFlowItemContainer } from './asset-flow-item-container';

/**
 * Merges with the class of the same name, so that the members of the behaviors can be used on it
 * with their types. The compiler doesn't compare this list with `behaviors` in the decorator, so a
 * change to one has to be made in the other.
 */
export interface AssetFlowCollection
  extends
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    OpeningCollectionBehavior,
    ItemSizeBehavior,
    CollectionFocusBehavior,
    AutoscrollBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    BackgroundOutlineBehavior {}

/** The cover flow: a row of items that shrink with their distance from the middle. */
@Collection({
  name: 'AssetFlow',
  container: AssetFlowItemContainer,
  behaviors: [
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    OpeningCollectionBehavior,
    ItemSizeBehavior,
    CollectionFocusBehavior,
    AutoscrollBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    BackgroundOutlineBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class AssetFlowCollection extends KorvelCollection {
  static override readonly className: string = 'AssetFlowCollection';

  @Property({
    displayName: 'Radius',
    description: 'Radius of the border.',
    type: Number,
    defaultValue: 10,
  })
  radius!: number;

  /** Pixels from the middle item to its neighbours. */
  @Property({
    displayName: 'Curtain aperture',
    description: 'Curtain aperture',
    type: Number,
    defaultValue: 170,
    minValue: 100,
    maxValue: 2000,
  })
  curtainAperture!: number;

  /**
   * Stretches the row beyond the first neighbours: the share of the room between the aperture and
   * half the width that goes into their spacing.
   */
  @Property({
    displayName: 'Wingspan',
    description: 'Wingspan',
    type: Number,
    defaultValue: 0.4,
    minValue: 0,
    maxValue: 2,
  })
  wingSpan!: number;

  /**
   * How fast items shrink. At 0.8 a direct neighbour has the scale 1 / 1.8, about 0.56; at 0 each
   * item keeps its full size.
   */
  @Property({
    displayName: 'Expansion factor',
    description: 'Expansion factor',
    type: Number,
    defaultValue: 0.8,
    minValue: 0,
    maxValue: 5,
  })
  expansionFactor!: number;

  /** Without effect. */
  @Property({ displayName: 'Loop', description: 'Loop.', type: Boolean, defaultValue: false })
  isLoop!: boolean;

  /**
   * The middle item counts too, and both sides get equally many, so 10 shows no more than 9.
   */
  @Property({
    displayName: 'Max visible items',
    description: 'Max visible items.',
    type: Number,
    defaultValue: 9,
    minValue: 3,
    maxValue: 51,
  })
  _maxVisibleItems!: number;

  /** A scroll that is cut off ends only after its successor has begun. */
  #runningScrolls = 0;
  /**
   * Kept apart from the count of scrolls, since a pan can begin while a scroll is still ending.
   */
  #isPanned = false;

  get maxVisibleItems(): number {
    return this._maxVisibleItems;
  }

  set maxVisibleItems(count: number) {
    if (count !== this._maxVisibleItems) {
      this._maxVisibleItems = count;
      this._requestedItemsCount = this._maxVisibleItems;
    }
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this._requestedStartIndex = 0;
    this._requestedItemsCount = this.maxVisibleItems;
  }

  /** An item is not seen until the view has placed it. */
  override createContainer(): ElementContainer {
    return Object.assign(super.createContainer(), { transform: 'scale(0)' });
  }

  beforeScrollCallback(): void {
    // A count and not a flag: when a second scroll cuts off the first, it goes 1, 2, 1, 0, and the
    // end of the first doesn't pass for rest.
    this.#runningScrolls++;
    this.#followMotion();
  }

  postScrollCallback(): void {
    this.#runningScrolls--;
    this.#followMotion();
  }

  /** True from the start of a pan to the end of its glide. */
  setPanned(isPanned: boolean): void {
    // Repeated reports are dropped, so the view may report the end of a pan once more when it is
    // taken down.
    if (isPanned !== this.#isPanned) {
      this.#isPanned = isPanned;
      this.#followMotion();
    }
  }

  #followMotion(): void {
    this.isScrolling = this.#isPanned || this.#runningScrolls > 0;
    // Written before the update below, which should find the permission that fits the new state.
    this.autoscrollCanUpdateCurrentItem = !this.isScrolling;
    this.updateAutoscrollCurrentItem();
  }
}
