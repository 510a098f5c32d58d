import type { PTADictionaryDeclaration } from '../../../core/dictionaries/pta-dictionary';
import {
  ActivityBehaviorPTADictionary,
  BackgroundOutlineBehaviorPTADictionary,
  ButtonBehaviorPTADictionary,
  DocumentBehaviorPTADictionary,
  FillBehaviorPTADictionary,
  GestureDetectedBehaviorPTADictionary,
  PlayableBehaviorPTADictionary,
  ShareableBehaviorPTADictionary,
  SourceBehaviorPTADictionary,
  TapBehaviorPTADictionary,
  TextBehaviorPTADictionary,
  TextInputBehaviorPTADictionary,
  TimelineBehaviorPTADictionary,
  ToggleButtonBehaviorPTADictionary,
  VolumeBehaviorPTADictionary,
} from './behavior-tables';
import {
  AutoscrollBehaviorPTADictionary,
  CollectionInteractivityBehaviorPTADictionary,
  CollectionScrollBehaviorPTADictionary,
} from './collection-behavior-tables';

/** The assets that show one thing. */
export const assetTables: readonly PTADictionaryDeclaration[] = [
  {
    type: 'Rectangle',
    actions: { setCornerRadius: { name: 'changeRadius' } },
    properties: { cornerRadius: 'radius' },
    behaviors: [
      BackgroundOutlineBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'Ellipse',
    behaviors: [
      BackgroundOutlineBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'Text',
    behaviors: [
      TextBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'RichText',
    behaviors: [
      TextBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'TextInput',
    oldType: 'Text input',
    behaviors: [
      TextInputBehaviorPTADictionary,
      TextBehaviorPTADictionary,
      BackgroundOutlineBehaviorPTADictionary,
    ],
  },
  {
    type: 'Button',
    behaviors: [
      BackgroundOutlineBehaviorPTADictionary,
      TextBehaviorPTADictionary,
      ButtonBehaviorPTADictionary,
    ],
  },
  {
    type: 'ImageButton',
    behaviors: [
      BackgroundOutlineBehaviorPTADictionary,
      TextBehaviorPTADictionary,
      ButtonBehaviorPTADictionary,
      FillBehaviorPTADictionary,
    ],
  },
  {
    type: 'ToggleButton',
    behaviors: [
      BackgroundOutlineBehaviorPTADictionary,
      TextBehaviorPTADictionary,
      ButtonBehaviorPTADictionary,
      ToggleButtonBehaviorPTADictionary,
    ],
  },
  {
    type: 'ImageToggleButton',
    behaviors: [
      BackgroundOutlineBehaviorPTADictionary,
      TextBehaviorPTADictionary,
      ButtonBehaviorPTADictionary,
      ToggleButtonBehaviorPTADictionary,
      FillBehaviorPTADictionary,
    ],
  },
  {
    type: 'Image',
    behaviors: [
      SourceBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      FillBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
      ShareableBehaviorPTADictionary,
    ],
  },
  {
    type: 'Audio',
    behaviors: [
      SourceBehaviorPTADictionary,
      PlayableBehaviorPTADictionary,
      VolumeBehaviorPTADictionary,
      TimelineBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'Video',
    behaviors: [
      SourceBehaviorPTADictionary,
      PlayableBehaviorPTADictionary,
      VolumeBehaviorPTADictionary,
      TimelineBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
      FillBehaviorPTADictionary,
      ShareableBehaviorPTADictionary,
    ],
  },
  {
    type: 'YouTube',
    actions: {
      changeContent: { name: 'changeSource', parameters: { refYoutubeURLOrID: 'source' } },
    },
    properties: { youtubeURLOrID: 'source' },
    behaviors: [
      PlayableBehaviorPTADictionary,
      ActivityBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
      FillBehaviorPTADictionary,
      TimelineBehaviorPTADictionary,
      SourceBehaviorPTADictionary,
      VolumeBehaviorPTADictionary,
    ],
  },
  {
    type: 'Webcam',
    behaviors: [
      FillBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      GestureDetectedBehaviorPTADictionary,
    ],
  },
  {
    type: 'Document',
    behaviors: [
      SourceBehaviorPTADictionary,
      ShareableBehaviorPTADictionary,
      DocumentBehaviorPTADictionary,
      CollectionInteractivityBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      CollectionScrollBehaviorPTADictionary,
    ],
  },
  {
    type: 'Book',
    behaviors: [
      DocumentBehaviorPTADictionary,
      SourceBehaviorPTADictionary,
      AutoscrollBehaviorPTADictionary,
      ShareableBehaviorPTADictionary,
      CollectionScrollBehaviorPTADictionary,
    ],
  },
  {
    type: 'MeshModel',
    actions: {
      setAutoRotate: {
        name: 'setAutoRotation',
        parameters: { bAutoRotate: 'autoRotate', dAutoRotateSpeed: 'speed' },
      },
      setViewport: {
        name: 'setCamera',
        parameters: { dX: 'xRotation', dY: 'yRotation', dZoom: 'zoom' },
      },
      resetViewport: { name: 'resetCamera' },
      setMeshRotation: { name: 'setModelRotation' },
    },
    properties: { constrainTranslation: 'keepInViewport' },
    behaviors: [
      SourceBehaviorPTADictionary,
      PlayableBehaviorPTADictionary,
      TapBehaviorPTADictionary,
      ShareableBehaviorPTADictionary,
    ],
  },
  {
    type: 'WebBrowser',
    actions: {
      changeContent: { name: 'changeHomePage', parameters: { refContent: 'homePage' } },
    },
    properties: { currentAdress: 'currentURL', keyboard: 'keyboardType' },
    triggers: { DetectUnsecureNavigation: 'UnsecureNavigationDetected' },
    behaviors: [TapBehaviorPTADictionary, GestureDetectedBehaviorPTADictionary],
  },
  {
    type: 'HTML5Greybox',
    actions: {
      changeContent: { name: 'changeHTML', parameters: { refContent: 'html' } },
      changeCSS: { parameters: { refCSS: 'css' } },
    },
    properties: { text: 'html', content: 'html', cSS: 'css' },
    behaviors: [TapBehaviorPTADictionary, GestureDetectedBehaviorPTADictionary],
  },
  {
    type: 'Linear Gauge',
    actions: { setRatioValue: { name: 'setValue', parameters: { dRatioValue: 'value' } } },
    properties: {
      sourceEmptyGauge: 'emptyImage',
      sourceFullGauge: 'fullImage',
      gaugeDirectionMode: 'direction',
      ratioValue: 'value',
    },
  },
];
