/*
 * Adds one stored setting to the lined-up item container: whether the items show a shadow, which
 * is off by default.
 */
import { Property } from '../../../core/declaration/property';
import { LinedUpItemContainer } from '../shared/lined-up-item-container';

export class CarouselItemContainer extends LinedUpItemContainer {
  static override readonly className: string = 'CarouselItemContainer';

  @Property({
    displayName: 'Display shadow of items',
    description: 'Display shadow of items.',
    type: Boolean,
    defaultValue: false,
  })
  isItemsShadowDisplayed!: boolean;
}
