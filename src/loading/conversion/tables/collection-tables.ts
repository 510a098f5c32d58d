import type { PTADictionaryDeclaration } from '../../../core/dictionaries/pta-dictionary';
import { animationCommonParams } from './animation-common-params';
import {
  BackgroundOutlineBehaviorPTADictionary,
  FillBehaviorPTADictionary,
  GestureDetectedBehaviorPTADictionary,
  TapBehaviorPTADictionary,
} from './behavior-tables';
import {
  AutoscrollBehaviorPTADictionary,
  CollectionBehaviorPTADictionary,
  CollectionFocusBehaviorPTADictionary,
  CollectionInteractivityBehaviorPTADictionary,
  CollectionLayoutBehaviorPTADictionary,
  CollectionScrollBehaviorPTADictionary,
  IndexableBehaviorPTADictionary,
  ItemSizeBehaviorPTADictionary,
  OpeningCollectionBehaviorPTADictionary,
} from './collection-behavior-tables';

/** The experience, its scenes and whatever else holds elements. */
export const collectionTables: readonly PTADictionaryDeclaration[] = [
  {
    type: 'Experience',
    actions: {
      goToScene: { parameters: { target: 'sceneName' } },
      rotateBy: {
        name: 'rotateKeyboardBy',
        parameters: { dAngle: 'orientation', ...animationCommonParams },
      },
      rotateTo: {
        name: 'rotateKeyboardTo',
        parameters: { dAngle: 'orientation', ...animationCommonParams },
      },
      animatedMoveBy: {
        name: 'translateKeyboardBy',
        parameters: { dX: 'x', dY: 'y', ...animationCommonParams },
      },
      animatedMoveTo: {
        name: 'translateKeyboardTo',
        parameters: { dX: 'x', dY: 'y', ...animationCommonParams },
      },
    },
    properties: {
      navigateWithKeyboardEnabled: 'keyboardNavigation',
      backgroundBehavior: 'backgroundType',
    },
    behaviors: [
      CollectionBehaviorPTADictionary,
      IndexableBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
      FillBehaviorPTADictionary,
    ],
  },
  {
    type: 'Scene',
    actions: {
      hide: {
        name: 'hideAsset',
        parameters: { strAssetName: 'assetName', ...animationCommonParams },
      },
      show: {
        name: 'showAsset',
        parameters: { strAssetName: 'assetName', ...animationCommonParams },
      },
    },
    properties: { screenHeight: 'height', screenWidth: 'width' },
    behaviors: [
      CollectionBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      FillBehaviorPTADictionary,
    ],
  },
  // Takes in no names of frames: those that are stored would surround whole scenes.
  { type: 'Layer', behaviors: [CollectionBehaviorPTADictionary] },
  {
    type: 'Group',
    behaviors: [
      CollectionBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
    ],
  },
  {
    type: 'AssetGrid',
    actions: {
      forward: { name: 'goToNext' },
      backward: { name: 'goToPrevious' },
    },
    behaviors: [
      CollectionBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      IndexableBehaviorPTADictionary,
      ItemSizeBehaviorPTADictionary,
      OpeningCollectionBehaviorPTADictionary,
      CollectionLayoutBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      CollectionScrollBehaviorPTADictionary,
    ],
  },
  {
    type: 'AssetFlow',
    behaviors: [
      CollectionBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      OpeningCollectionBehaviorPTADictionary,
      ItemSizeBehaviorPTADictionary,
      IndexableBehaviorPTADictionary,
      CollectionFocusBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      CollectionScrollBehaviorPTADictionary,
    ],
  },
  {
    type: 'Carousel',
    properties: {
      displayBackOfItems: 'isItemsBackDisplayed',
      showItemShadows: 'isItemsShadowDisplayed',
      flatView: 'useFlatView',
      showCarouselShadow: 'isCarouselShadowDisplayed',
    },
    behaviors: [
      CollectionBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      ItemSizeBehaviorPTADictionary,
      CollectionLayoutBehaviorPTADictionary,
      IndexableBehaviorPTADictionary,
      CollectionFocusBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      OpeningCollectionBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      CollectionScrollBehaviorPTADictionary,
    ],
  },
  {
    type: 'Swap',
    properties: { areGesturesToFlipEnabled: 'isSwipeToFlipEnabled' },
    behaviors: [
      CollectionBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      IndexableBehaviorPTADictionary,
      CollectionFocusBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      OpeningCollectionBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'Ken Burns Effect',
    properties: {
      totalDuration: 'displayDuration',
      fadeDuration: 'transitionDuration',
      minZoomFactor: 'minZoom',
      maxZoomFactor: 'maxZoom',
    },
    behaviors: [
      CollectionBehaviorPTADictionary,
      IndexableBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      OpeningCollectionBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      CollectionFocusBehaviorPTADictionary,
    ],
  },
  {
    type: 'ScrollableGroupCollection',
    actions: {
      scrollBy: { parameters: { dX: 'x', dY: 'y', ...animationCommonParams } },
      scrollTo: { parameters: { dX: 'x', dY: 'y', ...animationCommonParams } },
      scrollToBottom: { parameters: animationCommonParams },
      scrollToLeft: { parameters: animationCommonParams },
      scrollToRight: { parameters: animationCommonParams },
      scrollToTop: { parameters: animationCommonParams },
      scrollToAsset: { parameters: animationCommonParams },
    },
    properties: {
      allowPan: 'allowScroll',
      isClampAnimated: 'allowElasticity',
      panDirection: 'scrollDirection',
    },
    behaviors: [
      CollectionBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      CollectionScrollBehaviorPTADictionary,
    ],
  },
  {
    type: 'Map',
    actions: {
      setDisplayMode: { parameters: { refDisplayMode: 'displayMode' } },
      scrollToAsset: { name: 'centerOnItem', parameters: { strAssetName: 'itemName' } },
      setMapViewportWithRect: {
        name: 'setViewportBoundary',
        parameters: { latitudeTopLeftBoundary: 'latitudeTopLeft' },
      },
    },
    properties: {
      mapsAPIKey: 'bingMapsKey',
      mapboxCustomId: 'mapboxStyleUrl',
      allowTranslateMap: 'allowScroll',
      allowScaleMap: 'allowZoom',
    },
    behaviors: [
      CollectionBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      OpeningCollectionBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
    ],
  },
];
