import { Parameter } from '../../core/declaration/parameters';
import { numberParameter } from '../shared/pointer-parameters';

// Where an item is opened: the same for the actions of collections and of their items.

export const XParameter = Parameter(
  numberParameter('x', 'X', 'The X position to apply to the item'),
);
export const YParameter = Parameter(
  numberParameter('y', 'Y', 'The Y position to apply to the item'),
);
export const OrientationParameter = Parameter(
  numberParameter('orientation', 'Orientation', 'The orientation to apply to the item'),
);
