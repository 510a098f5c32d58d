export enum EComparisonOperator {
  Equal = 'Equal',
  NotEqual = 'NotEqual',
  LessThan = 'LessThan',
  LessThanOrEqual = 'LessThanOrEqual',
  GreaterThan = 'GreaterThan',
  GreaterThanOrEqual = 'GreaterThanOrEqual',
  Contains = 'Contains',
  DoesNotContain = 'DoesNotContain',
  StartsWith = 'StartsWith',
  DoesNotStartWith = 'DoesNotStartWith',
  EndsWith = 'EndsWith',
  DoesNotEndWith = 'DoesNotEndWith',
  Matches = 'Matches',
  DoesNotMatch = 'DoesNotMatch',
  EqualOrRightEmpty = 'EqualOrRightEmpty',
}

export enum ELogicalOperator {
  And = 0,
  Or = 1,
  Xor = 2,
}

/** Where a binding finds its source. */
export enum EBindingType {
  /** An element or interface asset, by its configuration identifier. */
  Absolute = 0,
  /** An element inside the current generated item. */
  RelativeTemplate = 1,
  /** The data of the current generated item. */
  RelativeData = 2,
  /** An argument of the raising trigger. */
  TriggerProperty = 3,
}

/** Where a REST request carries a parameter. */
export enum ERestParameterLocation {
  Header = 0,
  Query = 1,
  Path = 2,
  Body = 3,
}

/** In which scenes a trigger record counts. */
export enum ETriggerSceneListType {
  All = 'all',
  /** Only in the listed scenes. */
  Nominal = 'nominal',
  /** Only outside the listed scenes. */
  Exclusion = 'exclusion',
}

/** Whether an item on a layer can be moved by touch. */
export enum EPinboardContainerType {
  Free = 'Default',
  Static = 'Static',
  /** Movable while it is not pinned. */
  Pin = 'Pin',
}

/** Units of the sizes and offsets of an element's box. */
export enum CssUnits {
  Pixel = 'px',
  Percent = '%',
  Point = 'pt',
  Em = 'em',
  Rem = 'rem',
}

/** Limits the direction in which an element or a collection can be moved by touch. */
export enum ETranslateDirection {
  Both = 'Both',
  Horizontal = 'Horizontal',
  Vertical = 'Vertical',
}

/** Who takes the visitor's gestures: an element's container or what the element shows. */
export enum ContainerContentRelations {
  /** No preference. */
  None = 'None',
  /** The container alone; the content hears of no gesture. */
  ContainerExclusive = 'ContainerExclusive',
  ContainerFocused = 'ContainerFocused',
  Balanced = 'Balanced',
  /** The content, with its control overlays. */
  ContentFocused = 'ContentFocused',
}

export enum EBackgroundType {
  Color = 'Color',
  Image = 'Image',
  Video = 'Video',
  /** Nothing is drawn, and touches pass through. */
  None = 'None',
}

/** Whether an item that can be pinned is held in its place. */
export enum EPinState {
  Unpinned = 'Unpinned',
  Pinned = 'Pinned',
}

/** How an item follows the size of its group. Its centre follows in every mode. */
export enum EGroupItemResizeMode {
  /** Its box gets another size. */
  Resize = 'Default',
  /** Its drawing is scaled. */
  Scale = 'Scale',
  NoResize = 'No resize',
}
