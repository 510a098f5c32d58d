/*
 * Keeps the items of a group in proportion to its box. Each axis has a factor, the box's size
 * divided by the design size, which the group writes to the containers of its items; those compute
 * their own place and size from it. Changes of the box or of the design size reach all containers
 * at once, whereas a container that comes later gets the current values when it is adopted. Nested
 * groups work through the same members, since the box of an inner group is itself an item
 * container with factors.
 */
import { CollectionBehavior } from '../../behaviors/collections/collection-behavior';
import { TapBehavior } from '../../behaviors/input/tap-behavior';
import { AnimationService } from '../../core/animation/animation-service';
import { Collection } from '../../core/declaration/asset';
import { Computor } from '../../core/declaration/computor';
import { Property } from '../../core/declaration/property';
import { EGroupItemResizeMode } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { DataFeed } from '../collections/data-feed';
import type { ElementContainer } from '../element/element-container';
import type { KorvelElement } from '../element/korvel-element';
import { FreeLayoutCollection } from './free-layout-collection';
import { GroupItemContainer } from './group-item-container';
import type { VisualAssetContainer } from './visual-asset-container';

/** The members that concern one axis. */
const horizontal = { factor: 'scaleX', size: 'width', designSize: 'initialWidth' } as const;
const vertical = { factor: 'scaleY', size: 'height', designSize: 'initialHeight' } as const;
/**
 * The literal names let one method read and write either axis with full type checking.
 */
type Axis = typeof horizontal | typeof vertical;

export interface Group extends CollectionBehavior, TapBehavior {}

/** Assets that are laid out for a design size, and follow the size that the group really has. */
@Collection({
  name: 'Group',
  container: GroupItemContainer,
  behaviors: [CollectionBehavior, TapBehavior],
})
export class Group extends FreeLayoutCollection {
  static override readonly className: string = 'Group';

  @Property({ displayName: 'Initial width', type: Number, defaultValue: 700 })
  initialWidth!: number;
  @Property({ displayName: 'Initial height', type: Number, defaultValue: 466.66 })
  initialHeight!: number;

  /**
   * One stored function, because unsubscribing needs the same reference that was subscribed.
   */
  readonly #onResized = () => {
    this.updateScaleXFactor();
    this.updateScaleYFactor();
  };

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    // Sets the window to all items, which every later change of the sources then asks for again.
    void this.requestItems(0, -1);
  }

  override handleContainerChanged(
    former: ElementContainer | null,
    container: ElementContainer | null,
  ): void {
    super.handleContainerChanged(former, container);
    // The last two matter when the box is an item of an outer group, whose factors can change
    // while width and height stay the same.
    for (const member of ['width', 'height', 'scaleX', 'scaleY']) {
      former?.unsubscribeFromPropertyChanged(member, this.#onResized);
      container?.subscribeToPropertyChanged(member, this.#onResized);
    }
  }

  @Computor({ inputs: ['initialWidth', 'initialHeight'] })
  propagateInitialSizeToChildren(): void {
    for (const container of this.getContainers()) {
      this.#giveInitialSize(container);
    }
    this.#onResized();
  }

  updateScaleXFactor(): void {
    this.#giveFactor(horizontal, this.getContainers());
  }

  updateScaleYFactor(): void {
    this.#giveFactor(vertical, this.getContainers());
  }

  /** The containers of the items, in the order of the sources: all, or those of some modes. */
  getContainers(modes?: readonly EGroupItemResizeMode[]): GroupItemContainer[] {
    // Elements of a data feed count as soon as the feed has them, visible or not. An empty list of
    // modes gives no containers; only a missing one gives all.
    return this.sources
      .flatMap((source) => (source instanceof DataFeed ? source.elements : [source]))
      .map(({ container }) => container)
      .filter((container) => container instanceof GroupItemContainer)
      .filter(({ type }) => !modes || modes.includes(type));
  }

  protected override adoptContainer(item: KorvelElement, container: VisualAssetContainer): void {
    super.adoptContainer(item, container);
    if (container instanceof GroupItemContainer) {
      this.#giveInitialSize(container);
      this.#giveFactor(horizontal, [container]);
      this.#giveFactor(vertical, [container]);
      // Happens once, on adoption: the box's scale is not among the members that the group follows
      // afterwards.
      if (container.type === EGroupItemResizeMode.NoResize) {
        this.#keepOwnSize(container);
      }
    }
  }

  #giveInitialSize(container: GroupItemContainer): void {
    container.groupInitialWidth = this.initialWidth;
    container.groupInitialHeight = this.initialHeight;
  }

  /** Without both sizes, the items keep the factor that they have. */
  #giveFactor({ factor, size, designSize }: Axis, items: readonly GroupItemContainer[]): void {
    const box = this.container;
    // An outer group resizes such a box without scaling what is drawn in it.
    const isResized = box instanceof GroupItemContainer && box.type === EGroupItemResizeMode.Resize;
    // A box 350 wide with a design width of 700 gives 0.5; resized by an outer factor of 2, it
    // really has 700, and the result is 1.
    const ratio = ((box?.[size] ?? NaN) / this[designSize]) * (isResized ? box[factor] : 1);
    // A missing box or size gives NaN and a design size of 0 gives Infinity or NaN, so neither
    // reaches the items.
    if (Number.isFinite(ratio)) {
      for (const item of items) {
        item[factor] = ratio;
      }
    }
  }

  /** Undoes the scale in which the group rests. One that is zoomed away, or on its way, rests at 1. */
  #keepOwnSize(item: GroupItemContainer): void {
    const box = this.container;
    // The outer group has already given such a box the inverse of its own scale. With 2 outside
    // and 0.5 here, the items stand at 1, and undoing the 0.5 would bring them back to 2.
    const isUnscaled =
      box instanceof GroupItemContainer && box.type === EGroupItemResizeMode.NoResize;
    if (!box || isUnscaled) {
      return;
    }
    const isZooming = AnimationService.getAnimations(box, 'scale').length > 0;
    // A scale read in mid-animation would stay in the item after the zoom, and 0 would give an
    // infinite one. A box resting at 2 gives the item 0.5.
    if (!isZooming && box.scale !== 0) {
      item.scale = 1 / box.scale;
    }
  }
}
