import { CollectionBehavior } from '../../behaviors/collection-behavior';
import { Collection } from '../../core/declaration/asset';
import { EPinboardContainerType } from '../../core/element-json/enumerations';
import type { LayerConfiguration } from '../../core/element-json/records';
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
    void this.requestItems(0, -1);
  }

  override applyConfiguration(
    configuration: LayerConfiguration | null = this.configuration,
    skipBindings?: boolean,
    skipProperties?: boolean,
  ): void {
    this.layerType = configuration?.layerType ?? this.layerType;
    super.applyConfiguration(configuration, skipBindings, skipProperties);
  }
}
