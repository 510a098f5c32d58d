/*
 * Lists the stored names of assets such as `ShoppingList` and `MailService` for `index.ts` to
 * register after the other tables. An entry needs only the kinds of names it changes: registration
 * fills in empty tables for absent actions, properties and triggers. A key that is present with
 * the value `undefined` overrides that empty table, so leaving out `properties` and setting it to
 * `undefined` are not the same. Entries with an `oldType` carry a second type name beside the
 * current one.
 */
import type {
  ActionTable,
  PTADictionaryDeclaration,
} from '../../../core/dictionaries/pta-dictionary';
import { SharingBehaviorPTADictionary } from './behavior-tables';

/**
 * Spreading the string gives one entry per letter, A to L, from which `TextConcatenation` builds
 * its names when the module loads. For C, the parameter `InputC` of `setInputs` becomes `inputC`,
 * and the action `setinputC` becomes `setInputC` with its `value` renamed to `inputC`. Adding a
 * letter extends both sets together. The letters must stay upper case, as they go unchanged into
 * the stored and the new names.
 */
const textInputs = [...'ABCDEFGHIJKL'];

/** The interface assets that the core does not know. */
export const interfaceAssetTables: readonly PTADictionaryDeclaration[] = [
  {
    type: 'Excel',
    properties: { Source: 'source', Rows: 'rows', RowCount: 'rowCount' },
  },
  {
    type: 'Data Tracking',
    actions: {
      send: { name: 'sendLogs' },
      pause: { name: 'pauseLogging' },
      resume: { name: 'resumeLogging' },
    },
    properties: {
      enableSceneNavigationDataTracking: 'enableSceneNavigationEvent',
      includeExperienceStartedAndStopped: 'enableExperienceStartedAndStoppedEvent',
    },
  },
  {
    type: 'Nexmosphere',
    actions: {
      sendXScriptCommand_FullLine: {
        name: 'sendXScriptCommandFullLine',
        parameters: { xScriptCommand: 'command' },
      },
      sendXScriptCommand: {
        parameters: { tYPE: 'type', aDDRESS: 'address', fORMAT: 'format', cOMMAND: 'command' },
      },
    },
    properties: {
      IsConnected: 'isConnected',
      OutputLog: 'outputLog',
      AutoReconnect: 'autoReconnect',
      PortName: 'portName',
      PortNameOtherPlatforms: 'portNameOtherPlatforms',
    },
  },
  {
    type: 'ShoppingList',
    actions: {
      addProductInfo: {
        name: 'addItem',
        parameters: {
          productId: 'itemID',
          productName: 'itemName',
          productDescription: 'itemDescription',
          productImage: 'itemImage',
          productPrice: 'itemUnitPrice',
        },
      },
      removeProduct: { name: 'removeItem', parameters: { productId: 'itemIDToRemove' } },
      incrementProductQuantity: {
        name: 'incrementItemQuantity',
        parameters: { productId: 'itemID' },
      },
      decrementProductQuantity: {
        name: 'decrementItemQuantity',
        parameters: { productId: 'itemID' },
      },
      setProductQuantity: { name: 'setItemQuantity', parameters: { productId: 'itemID' } },
    },
    properties: { ExportedJSON: 'exportedJSON' },
  },
  {
    type: 'WhoAmI',
    // Without a table of its own it does not fall back to the container's either.
    properties: undefined,
    subProperties: { oS: 'deviceOS', oSVersion: 'deviceOSVersion' },
  },
  { type: 'MailService', behaviors: [SharingBehaviorPTADictionary] },
  {
    type: 'Zorvane',
    oldType: 'Zorvanet',
    triggers: { externalMsgReceived: 'messageReceived' },
  },
  { type: 'Chronometer' },
  {
    type: 'TextConcatenation',
    oldType: 'TextConcat',
    actions: {
      setInputs: {
        parameters: Object.fromEntries(textInputs.map((x) => [`Input${x}`, `input${x}`])),
      },
      ...(Object.fromEntries(
        textInputs.map((x) => [
          `setinput${x}`,
          { name: `setInput${x}`, parameters: { value: `input${x}` } },
        ]),
      ) as ActionTable),
    },
  },
];
