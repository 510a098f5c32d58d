/*
 * Gives the cover flow its own class of lined-up item containers.
 */
import { LinedUpItemContainer } from '../shared/lined-up-item-container';

export class AssetFlowItemContainer extends LinedUpItemContainer {
  static override readonly className: string = 'AssetFlowItemContainer';
}
