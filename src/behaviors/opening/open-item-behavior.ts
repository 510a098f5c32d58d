import { Action } from '../../core/declaration/action';
import type { ElementContainer } from '../../runtime/element/element-container';
import type { OpeningCollectionBehavior } from './opening-collection-behavior';
import { OrientationParameter, XParameter, YParameter } from './opening-parameters';

export interface OpenItemBehavior extends Pick<ElementContainer, 'parent'> {}

/** The container of an item that can be opened out of its collection. */
export class OpenItemBehavior {
  static readonly className = 'OpenItemBehavior';

  @Action({ displayName: 'Open item', description: 'Open given item.' })
  async openItem(
    @XParameter x: number,
    @YParameter y: number,
    @OrientationParameter orientation?: number | null,
  ): Promise<void> {
    const item = this.parent;
    const collection = item?.parent as OpeningCollectionBehavior | null | undefined;
    await collection?.openElement(item, x, y, orientation);
  }
}
