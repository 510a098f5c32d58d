import { InternalProperty, Property } from '../../core/declaration/property';
import type { CollectionSource } from '../../runtime/collections/korvel-collection';

/** What the other behaviours of collections build on. */
export class CollectionBehavior {
  static readonly className: string = 'CollectionBehavior';

  @Property({
    displayName: 'Show scrollbars',
    description: 'If true, show scrollbars.',
    type: Boolean,
    defaultValue: true,
  })
  showScrollbars!: boolean;

  // Collections have these themselves, in the same fields. Documents, which only list pages, have them from here.
  @InternalProperty({ affectRendering: true }) visibleItemsStartIndex = 0;
  @InternalProperty({ affectRendering: true }) totalItemsCount = 0;
  @InternalProperty({ affectRendering: true }) hasInfiniteItems = false;
  sources: CollectionSource[] = [];
}
