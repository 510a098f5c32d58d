/*
 * Maps the names that stored experiences use for actions, parameters, properties and triggers to
 * the current names, grouped by behavior so that several asset types can share a group. In every
 * table the key is the stored name and the value is the name that replaces it. These tables aren't
 * registered themselves: asset, collection and interface tables list them under `behaviors`, and
 * `index.ts` registers those. A change here therefore reaches every type that lists the table.
 * Animated actions add `animationCommonParams`, either spread next to their own parameters or as
 * that very object, so it must not be changed in place.
 */
import type { PTADictionaryDeclaration } from '../../../core/dictionaries/pta-dictionary';
import { animationCommonParams } from './animation-common-params';

// Properties are found in any letter case, so one that keeps its name is listed where stored
// experiences may write it in another case.

export const TapBehaviorPTADictionary: PTADictionaryDeclaration = { type: 'behavior' };

/**
 * Holds no names, so listing it renames nothing; it only records that a type has the behavior.
 */
export const GestureDetectedBehaviorPTADictionary: PTADictionaryDeclaration = { type: 'behavior' };

/**
 * Only names are mapped: `delayInSeconds` loses its unit in the new name, but nothing in the table
 * rescales the number stored under it.
 */
export const ActivityBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: {
    delayInSeconds: 'delayBetweenUserInteractions',
    timeoutInSeconds: 'inactivityTimeout',
    repeatTimer: 'repeatInactivityTimer',
  },
};

/**
 * Several stored names may lead to one new name: `borderColor` and `backgroundOutlineColor` both
 * become `outlineColor`, `isShadowVisible` and `shadow` both become `displayShadow`. The mapping
 * therefore can't be reversed to find the stored name.
 */
export const BackgroundOutlineBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    setBackgroundColor: {
      name: 'changeBackgroundColor',
      parameters: { color: 'backgroundColor', ...animationCommonParams },
    },
    setBorderColor: {
      name: 'changeOutlineColor',
      parameters: { color: 'outlineColor', ...animationCommonParams },
    },
    setBorderThickness: { name: 'changeOutlineThickness', parameters: animationCommonParams },
    changeBackgroundEffect: { name: 'applyEffects', parameters: animationCommonParams },
  },
  properties: {
    backgroundColor: 'backgroundColor',
    borderColor: 'outlineColor',
    backgroundOutlineColor: 'outlineColor',
    borderThickness: 'outlineThickness',
    isShadowVisible: 'displayShadow',
    shadow: 'displayShadow',
    backgroundRadius: 'radius',
  },
};

/**
 * Actions and properties are separate tables, so the action `enable` becomes `enableButton` while
 * `enable` is also the new name of the property `enabled`.
 */
export const ButtonBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    disable: { name: 'disableButton' },
    enable: { name: 'enableButton' },
    trigger: { name: 'simulateTap' },
  },
  properties: { enabled: 'enable', pressedVeilColor: 'pressedColor' },
};

/**
 * Adds to `ButtonBehaviorPTADictionary` rather than replacing it: the types that list this table
 * list that one too.
 */
export const ToggleButtonBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { checkedVeilColor: 'checkedColor', isExclusive: 'isMemberOfToggleSet' },
};

/**
 * The stored parameter `value` gets a different name in each action: `text`, `color` or `size`. It
 * can be resolved only together with its action, never on its own. The flags of `setFontStyle`
 * must keep the same new names as the properties `bold`, `italic`, `underline` and `lineWrap`.
 */
export const TextBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    setText: { name: 'changeText', parameters: { value: 'text' } },
    setFontColor: {
      name: 'changeFontColor',
      parameters: { value: 'color', ...animationCommonParams },
    },
    setFontSize: {
      name: 'changeFontSize',
      parameters: { value: 'size', ...animationCommonParams },
    },
    setFontStyle: {
      name: 'changeFontStyle',
      parameters: {
        bold: 'isBold',
        italic: 'isItalic',
        underline: 'isUnderline',
        lineWrap: 'isLineWrap',
      },
    },
    setFont: { name: 'changeFont' },
  },
  properties: {
    textHorizontalAlignment: 'horizontalAlignment',
    textVerticalAlignment: 'verticalAlignment',
    bold: 'isBold',
    italic: 'isItalic',
    underline: 'isUnderline',
    lineWrap: 'isLineWrap',
    overflowBehavior: 'overflow',
    adaptFontSize: 'isAdaptFontSize',
    alignment: 'horizontalAlignment',
  },
};

/**
 * `TextInput` lists this table ahead of `TextBehaviorPTADictionary`. Both rename `setText` to
 * `changeText`, but the stored parameter differs: `bParameter` here, `value` there.
 */
export const TextInputBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: { setText: { name: 'changeText', parameters: { bParameter: 'text' } } },
  properties: {
    textAlignment: 'horizontalAlignment',
    textVerticalAlignment: 'verticalAlignment',
    borderRadius: 'radius',
    editionBackgroundColor: 'editFillColor',
    editionBorderColor: 'editOutlineColor',
    editionBorderThickness: 'editOutlineThickness',
    editionBorderRadius: 'editRadius',
    characterTypeRegEx: 'customCharacterTypeRegExp',
  },
};

/**
 * Has a property but no actions, as the fill mode is renamed only where it is stored as a value.
 */
export const FillBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { displayFillBehavior: 'fillBehavior' },
};

/**
 * Two stored actions merge into `changeSource`. `YouTube` also lists this table but declares its
 * own `changeContent`, whose parameter is `refYoutubeURLOrID` instead of `refContent`.
 */
export const SourceBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    changeContentWithMediaControl: { name: 'changeSource', parameters: { refContent: 'source' } },
    changeContent: { name: 'changeSource', parameters: { refContent: 'source' } },
  },
};

/**
 * The word `position` stands on both sides: the stored property `position` becomes `currentTime`,
 * while the parameter `refPosition` of `setTimeline` becomes `position`.
 */
export const PlayableBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    turnLoopModeOff: { name: 'turnOffLoop' },
    turnLoopModeOn: { name: 'turnOnLoop' },
    turnAutoPlayModeOff: { name: 'turnOffAutoplay' },
    turnAutoPlayModeOn: { name: 'turnOnAutoplay' },
    setTimeline: { parameters: { refPosition: 'position' } },
  },
  properties: {
    autoplay: 'isAutoplay',
    autoplayOnRewind: 'isAutoplayOnRewind',
    playLoop: 'isLoop',
    position: 'currentTime',
  },
};

export const TimelineBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { showPositionTrackingBar: 'showTimeline' },
};

/**
 * `setVolume` has no `name` entry, as only its parameter is renamed.
 */
export const VolumeBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: { setVolume: { parameters: { dVolume: 'volume' } } },
  properties: { showVolumeController: 'showVolume' },
};

export const DocumentBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  properties: { dPIToUse: 'dpi' },
};

/**
 * Both actions rename `refList` to `sharingQueue`, the name that `SharingBehaviorPTADictionary`
 * gives to `exportSelection`.
 */
export const ShareableBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    requestExport: { parameters: { refList: 'sharingQueue' } },
    cancelExport: { parameters: { refList: 'sharingQueue' } },
  },
  triggers: {
    HasBeenSelectedForExport: 'isAddedInSharingQueue',
    HasBeenUnselectedForExport: 'isRemovedFromSharingQueue',
  },
};

/**
 * `MailService` takes its names from here. The `subProperties` differ from their new names only in
 * the case of the first letter, as in `FileSize` and `fileSize`.
 */
export const SharingBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    exportInterfaceClearExportSelection: { name: 'clearSharingQueue' },
    exportInterfaceRemoveDataFromExport: { name: 'removeItemFromSharingQueue' },
    exportInterfaceAddDataToExport: { name: 'addItemToSharingQueue' },
  },
  properties: {
    exportInterfaceItemsCount: 'itemsCount',
    exportInterfaceItemsTotalSizeInStorageUnit: 'totalQueueSize',
    exportInterfaceItemsSizeStorageUnit: 'storageUnit',
    exportSelection: 'sharingQueue',
  },
  subProperties: {
    Images: 'images',
    Videos: 'videos',
    Documents: 'documents',
    Uri: 'uri',
    FileSize: 'fileSize',
  },
  triggers: {
    ExportSelectionItemAdded: 'ItemIsAdded',
    ExportSelectionCleared: 'IsCleared',
    ExportSelectionItemRemoved: 'ItemIsRemoved',
  },
};
