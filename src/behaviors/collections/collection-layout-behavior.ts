/*
 * Declares the orientation and the fill direction of a collection as two authored properties, with
 * enums for their values. The class holds the choices and does no layout itself.
 */
import { Property } from '../../core/declaration/property';
import { CollectionBehavior } from './collection-behavior';

export enum ECollectionOrientation {
  Horizontal = 'Horizontal',
  Vertical = 'Vertical',
}

export enum EFillDirection {
  LeftToRight = 'LeftToRight',
  RightToLeft = 'RightToLeft',
  TopToBottom = 'TopToBottom',
  BottomToTop = 'BottomToTop',
}

/** A collection whose items run in a direction that authors choose. */
export class CollectionLayoutBehavior extends CollectionBehavior {
  static override readonly className: string = 'CollectionLayoutBehavior';

  @Property({
    displayName: 'Collection orientation',
    description: 'Orientation of the collection.',
    type: ECollectionOrientation,
    defaultValue: ECollectionOrientation.Horizontal,
  })
  collectionOrientation!: ECollectionOrientation;

  /**
   * Stored apart from the orientation: this class neither derives one from the other nor compares
   * them, so changing the orientation leaves this value as it is.
   */
  @Property({
    displayName: 'Fill direction',
    description: 'Fill direction of the collection.',
    type: EFillDirection,
    defaultValue: EFillDirection.LeftToRight,
  })
  fillDirection!: EFillDirection;
}
