/*
 * Declares what the container of one item adds to an autoscroll and has no logic of its own: the
 * scope that names the item, a flag, on by default, for taking the collection's display duration,
 * and a duration of the item's own, 5 seconds unless set.
 */
import { Property } from '../../core/declaration/property';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { AutoscrollScopeProperty } from './scope';

/** The container of an item in a collection that scrolls by itself. */
export class AutoscrollItemBehavior {
  static readonly className = 'AutoscrollItemBehavior';

  @AutoscrollScopeProperty autoscrollScope!: PropagatingProperty<string>;

  @Property({
    displayName: 'Use collection display duration',
    description:
      'Indicates whether the item uses the autoscroll display duration defined by the parent collection or not',
    type: Boolean,
    defaultValue: true,
  })
  useCollectionAutoscrollDuration!: boolean;

  /** In seconds. */
  @Property({
    displayName: 'Display duration',
    description: 'Indicates the display duration of current item during autoscroll',
    type: Number,
    defaultValue: 5,
  })
  autoscrollDisplayDuration!: number;
}
