/*
 * Requests its items as soon as it is initialized and keeps their drawing order in visibleItems.
 * When a detached element joins or leaves, the order from before the change is noted, the
 * inherited method does its work, and the list is then sorted back to the noted order.
 */
import { CollectionBehavior } from '../../behaviors/collections/collection-behavior';
import { Collection } from '../../core/declaration/asset';
import { isElement } from '../../core/declaration/brands';
import { EPinboardContainerType } from '../../core/element-json/enumerations';
import type { LayerConfiguration } from '../../core/element-json/records';
import type { CollectionSource } from '../collections/korvel-collection';
import type { KorvelElement } from '../element/korvel-element';
import { FreeLayoutCollection } from './free-layout-collection';
import { PinboardContainer } from './pinboard-container';

export interface Layer extends CollectionBehavior {}

/** Holds the assets of a scene, or those behind or in front of all scenes. */
@Collection({
  name: 'Layer',
  container: PinboardContainer,
  behaviors: [CollectionBehavior],
  detachContainerType: EPinboardContainerType.Pin,
})
export class Layer extends FreeLayoutCollection {
  static override readonly className: string = 'Layer';

  /** The experience's own layers are "experienceBackground" or "experienceForeground". */
  layerType = 'default';

  override initialize(configuration?: LayerConfiguration | null): void {
    super.initialize(configuration);
    // The request is not awaited, so initialize can return before the items are there.
    void this.requestItems(0, -1);
  }

  override applyConfiguration(
    configuration: LayerConfiguration | null = this.configuration,
    skipBindings?: boolean,
    skipProperties?: boolean,
  ): void {
    // A record that is null or has no layerType leaves the present value alone.
    this.layerType = configuration?.layerType ?? this.layerType;
    super.applyConfiguration(configuration, skipBindings, skipProperties);
  }

  override addSource(source: CollectionSource, index?: number): void {
    // The copy must be taken before the inherited call, because the sort afterwards works on
    // visibleItems in place.
    const drawn = [...this.visibleItems];
    super.addSource(source, index);
    this.#keepOrder(drawn, source);
  }

  override removeSource(source: CollectionSource): void {
    const drawn = [...this.visibleItems];
    super.removeSource(source);
    this.#keepOrder(drawn, source);
  }

  /** What a visitor opens comes in front and goes again, without shuffling what lies there. */
  #keepOrder(drawn: readonly KorvelElement[], changed: CollectionSource): void {
    // For any other source, the order that the inherited method leaves is kept.
    if (isElement(changed) && changed.detached) {
      const ranks = new Map(drawn.map((item, rank) => [item, rank]));
      // A newcomer has no rank and gets one past the last. With c, a, b drawn as 0, 1, 2, an added
      // d gets 3 and lands in front.
      const rankOf = (item: KorvelElement) => ranks.get(item) ?? drawn.length;
      this.visibleItems.sort((first, second) => rankOf(first) - rankOf(second));
    }
  }
}
