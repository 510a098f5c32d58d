/*
 * Maps stored names to current ones for the behaviors of types that hold or scroll through items.
 * The tables have an effect only through the `behaviors` lists of other tables; `Document` and
 * `Book` use some of them as well as the collections. A stored name may mean different things in
 * different types, so check a type's own actions before adding a table to its list.
 */
import type { PTADictionaryDeclaration } from '../../../core/dictionaries/pta-dictionary';

/**
 * Has no names to map, yet every entry of `collectionTables` lists it.
 */
export const CollectionBehaviorPTADictionary: PTADictionaryDeclaration = { type: 'behavior' };

export const CollectionScrollBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: { scrollToOffset: { parameters: { dScrollOffset: 'offset' } } },
};

export const ItemSizeBehaviorPTADictionary: PTADictionaryDeclaration = { type: 'behavior' };

/**
 * `allowScroll` is also what `ScrollableGroupCollection` makes of `allowPan` and `Map` of
 * `allowTranslateMap`, so a new name here has to change there too.
 */
export const CollectionInteractivityBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: {
    enableScroll: 'allowScroll',
    isItemsInteractionEnabled: 'allowInteractionWithItems',
  },
};

export const CollectionLayoutBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { axis: 'collectionOrientation' },
};

export const CollectionFocusBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { swipeSensitivityThreshold: 'swipeSensitivity' },
};

/**
 * A stored `scrollTo` with `nIndex` becomes `goToIndex` with `index`. `ScrollableGroupCollection`
 * has a `scrollTo` of its own that takes `dX` and `dY`, and it doesn't list this table.
 */
export const IndexableBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    next: { name: 'goToNext' },
    previous: { name: 'goToPrevious' },
    scrollTo: { name: 'goToIndex', parameters: { nIndex: 'index' } },
    scrollToAsset: { name: 'goToItem', parameters: { strAssetName: 'itemName' } },
  },
};

export const OpeningCollectionBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    openItem: {
      name: 'openItemFromIndex',
      parameters: { nIndex: 'index', dX: 'x', dY: 'y', dOrientation: 'orientation' },
    },
  },
  properties: {
    resizeRatioForOpenedItem: 'resizeRatio',
    isTapEnabled: 'isTapToOpenEnabled',
    isDragDropEnabled: 'isDragDropToOpenEnabled',
  },
};

/**
 * Many entries change only `autoScroll` to `autoscroll`, but not all:
 * `autoScrollStartsAfterInactivityDuration` becomes `autoscrollAfterInteractionDelay`. New names
 * can't be derived by changing letter case alone.
 */
export const AutoscrollBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    activateAutoscroll: { name: 'startAutoscroll', parameters: { eDelayMode: 'delayMode' } },
    deactivateAutoscroll: { name: 'stopAutoscroll' },
    toggleAutoScroll: { name: 'toggleAutoscroll' },
  },
  properties: {
    autoScroll: 'autoscroll',
    autoScrollFirstTimeDelay: 'autoscrollFirstTimeDelay',
    autoScrollStartsAfterInactivityDuration: 'autoscrollAfterInteractionDelay',
    autoScrollDisplayItemDuration: 'autoscrollItemDuration',
    autoScrollAtEndBehavior: 'autoscrollEndBehavior',
    autoScrollAutoPlayMedia: 'autoscrollAutoplayMedia',
  },
  triggers: {
    IsAutoScrollActivated: 'autoscrollActivated',
    IsAutoScrollDeactivated: 'autoscrollDeactivated',
    IsAutoScrollPaused: 'autoscrollPaused',
    IsAutoScrolled: 'isAutoscrolled',
  },
};
