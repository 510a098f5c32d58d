import type {
  EComparisonOperator,
  ETriggerSceneListType,
} from '../../core/element-json/enumerations';
import type { FileConfiguration } from '../../core/element-json/records';

/*
 * What the authoring tool publishes as "kvx.json", as far as the player reads it. Values are plain, or
 * name other elements by the old binding texts ("player://visuals/…", "current://View/…").
 */

export interface StoredFile {
  presentation: StoredExperience;
}

export interface StoredExperience extends StoredElement {
  id: string;
  creatorId?: string;
  lastModificationDate?: string;
  startUpSpaceName?: string;
  externalAssets?: StoredExternalAsset[];
  sharedContracts?: StoredSharedContract[];
  resources?: StoredResource[];
  sequences?: StoredSequence;
  /** Its last step is the key of the resource that holds the experience's style. */
  templates?: string;
}

/** A scene, layer, asset, data template or list item. */
export interface StoredElement {
  name: string;
  /** The type word of layers and assets. Scenes have neither this nor a type. */
  visual?: string;
  type?: string;
  /** Given for external assets, which have no box. */
  externalAssetName?: string;
  width?: unknown;
  height?: unknown;
  /** How the box takes part in scaling. */
  container?: string;
  layerType?: string;
  /** False for a scene that keeps its state when it is left. */
  autoReset?: boolean;
  excludedExperienceLayers?: { layerRef: string }[];
  properties?: StoredProperty[];
  spaces?: StoredElement[];
  layers?: StoredElement[];
  itemList?: StoredElement[];
  index?: number;
  dataSourceProvider?: StoredDataFeed[];
  attachments?: StoredAttachment[];
  backgroundColor?: unknown;
  backgroundAsset?: StoredBackground;
}

export interface StoredProperty extends StoredValue {
  name: string;
  /** "Container" for a property of the box. */
  type?: string;
  list?: unknown[];
}

export interface StoredValue extends StoredEffects {
  convertedValue?: StoredConvertedValue;
}

export interface StoredConvertedValue {
  converterName: string;
  parameter?: StoredParameter[];
}

export interface StoredParameter extends StoredValue {
  paramName: string;
  /** The trigger argument that gives the value. */
  argumentName?: string;
}

export interface StoredEffects {
  effectsCollection?: {
    effectType?: string;
    factor?: unknown;
    radius?: unknown;
    angle?: unknown;
  }[];
  /** An old binding text, when the effects are those of another element. */
  value?: unknown;
}

export interface StoredBackground {
  uri?: { value?: { defaultValue?: unknown } };
  properties?: { name: string; value?: unknown }[];
}

export interface StoredDataFeed {
  dataSource: { contract: { uri: string } };
  index?: number;
  master?: { assetTemplate?: StoredElement };
}

/** Scenes in the order of navigation. */
export interface StoredSequence {
  spaceSequence?: (StoredSequence & { spaceRef?: string })[];
}

/** One trigger, under the key of its kind. Those of the experience itself have keys of their own. */
export interface StoredAttachment {
  eventTrigger?: StoredTrigger;
  presentationEventTrigger?: StoredTrigger;
  timerTrigger?: StoredTimerTrigger;
  presentationTimerTrigger?: StoredTimerTrigger;
  inactivityTrigger?: StoredInactivityTrigger;
  presentationInactivityTrigger?: StoredInactivityTrigger;
  userActivityTrigger?: StoredUserActivityTrigger;
  presentationUserActivityTrigger?: StoredUserActivityTrigger;
}

export interface StoredTrigger {
  eventName?: string;
  actions?: StoredAction[];
  conditions?: StoredCondition;
  typeList?: ETriggerSceneListType;
  spaces?: { spaceRef: string }[];
  waitConditionsChangedToTrigger?: boolean;
}

export interface StoredTimerTrigger extends StoredTrigger {
  /** Seconds. */
  interval?: unknown;
  numberOfTicks?: unknown;
}

export interface StoredInactivityTrigger extends StoredTrigger {
  timeoutInSeconds?: unknown;
  repeatTimer?: unknown;
}

export interface StoredUserActivityTrigger extends StoredTrigger {
  delayInSeconds?: unknown;
}

/** A comparison has operands; a group has conditions, comparisons or both. */
export interface StoredCondition {
  operator?: EComparisonOperator | 'And' | 'Or';
  conditions?: StoredCondition[];
  comparisonCondition?: StoredCondition[];
  leftOperand?: StoredOperand;
  rightOperand?: StoredOperand;
}

export interface StoredOperand {
  valueParameter?: StoredValue;
  argumentParameter?: { argumentName: string };
}

export interface StoredAction {
  name: string;
  /** Absent for an action of the experience. */
  target?: string;
  /** Seconds. */
  delay?: unknown;
  actionType?: string;
  /** Where a navigation leads, or whose action it is. */
  type?: string;
  serviceValueParameter?: StoredParameter[];
  serviceArgumentParameter?: StoredParameter[];
  /** Under the kind of the transition. */
  transition?: Record<string, { duration?: unknown; direction?: string }>;
}

export interface StoredExternalAsset extends StoredElement {
  externalAssetName: string;
  descriptorPath?: { defaultValue?: string; dependencies?: { URI: string }[] };
}

export interface StoredSharedContract extends StoredElement {
  contract: {
    domain: string;
    name: string;
    properties?: { name: string; value?: unknown }[];
    attachments?: StoredAttachment[];
  };
}

export interface StoredResource {
  type?: string;
  /** The file; of a font, the family name. */
  defaultValue?: string;
  length?: number;
  width?: number;
  height?: number;
  lastModificationDate?: string;
  dependencies?: StoredDependency[];
  alternates?: (Omit<FileConfiguration, 'uri'> & { value?: string })[];
  key?: string;
  /** Of the resource that holds the experience's style. */
  templates?: { assetTemplate: { properties: StoredProperty[] } }[];
}

export interface StoredDependency extends Omit<FileConfiguration, 'uri'> {
  URI?: string;
  /** Each text may list several values. */
  infos?: { fontStyle?: string; fontWeight?: string; fontStretch?: string };
}

/** An interface-asset descriptor, a ".kvd" file of the experience. */
export interface InterfaceAssetDescriptor {
  protocol?: string;
  /** The type of a plug-in. */
  name?: string;
  baseUrl?: string;
  resources?: Record<string, { methods?: Record<string, RestMethod> }>;
  /** "request" holds the parameters of the body, "ResponseType" describes the answer. */
  schemas?: Record<string, DescriptorSchema>;
  /** Names of files, among them the workbook. */
  dependencies?: string[];
  excelFile?: string;
}

export interface RestMethod {
  id?: string;
  httpMethod: string;
  path: string;
  parameters?: Record<string, RestMethodParameter>;
}

export interface RestMethodParameter {
  type?: string;
  location?: string;
  default?: unknown;
}

export interface DescriptorSchema extends RestMethodParameter {
  /** The name of a parameter. */
  title?: string;
  items?: DescriptorSchema;
  properties?: Record<string, DescriptorSchema>;
}
