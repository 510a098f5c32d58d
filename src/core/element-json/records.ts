import type {
  EBindingType,
  EComparisonOperator,
  ELogicalOperator,
  ERestParameterLocation,
  ETriggerSceneListType,
} from './enumerations';

/** Runtime member name to a plain value, a binding text, a binding record or a converted value. */
export type ConfigurationValues = Record<string, unknown>;

/** One element of an experience, as plain data. */
export interface ElementConfiguration {
  /** The registered type name. */
  type: string;
  /** Names the configuration; the element built from it gets an identifier of its own. */
  korvelId?: number;
  name?: string;
  properties?: ConfigurationValues;
  /** The element's box. An element that has it waits for its container before it loads. */
  container?: ContainerConfiguration;
  triggers?: TriggerConfiguration[];
  /** Child records, names of records elsewhere in the same JSON, or data feeds. */
  items?: ItemConfiguration[] | DataFeedConfiguration;
  /** The authored position of a collection child; `items` is already sorted by it. */
  index?: number;
  /** The data template that contains the record. */
  currentDataTemplateId?: number;
}

export type ItemConfiguration = ElementConfiguration | DataFeedConfiguration | string;

export interface ContainerConfiguration extends ConfigurationValues {
  width?: unknown;
  height?: unknown;
  type?: unknown;
  timerTriggersConfiguration?: TimerTriggerConfiguration[];
  inactivityTriggersConfiguration?: InactivityTriggerConfiguration[];
  activityDetectedTriggersConfiguration?: ActivityDetectedTriggerConfiguration[];
  dropTargetTriggersConfiguration?: DropTargetTriggerConfiguration[];
  /** Set beside the settings of their kind; the last one also for a "DragStarted" trigger. */
  isInactivityTimerActive?: boolean;
  isUserActivityTimerActive?: boolean;
  hasDragAndDropTrigger?: boolean;
}

/** Settings of triggers that need one. The values other than `korvelId` may be binding texts. */
export interface TimerTriggerConfiguration {
  korvelId: number;
  /** Seconds. */
  interval: unknown;
  numberOfTicks: unknown;
}

export interface InactivityTriggerConfiguration {
  korvelId: number;
  /** Seconds. */
  inactivityTimeout: unknown;
  repeatInactivityTimer: unknown;
}

export interface ActivityDetectedTriggerConfiguration {
  korvelId: number;
  /** Seconds. */
  delayBetweenUserInteractions: unknown;
}

export interface DropTargetTriggerConfiguration {
  korvelId: number;
  /** A binding text naming the drop target. */
  dropTarget: string | null;
  triggerName: 'DragEnter' | 'DragLeave' | 'DroppedOver';
}

export interface LayerConfiguration extends ElementConfiguration {
  /** "experienceBackground" or "experienceForeground" for the experience's own layers. */
  layerType?: string;
}

export interface SceneConfiguration extends ElementConfiguration {
  excludedExperienceLayers?: { layerRef: string }[];
}

export interface ExperienceConfiguration extends ElementConfiguration {
  /** The identifier in the cloud. */
  experienceId?: string;
  creatorId?: string;
  lastModificationDate?: string;
  /** The version of the converter that wrote the record. */
  convertedVersion?: number;
  interfaceAssets?: InterfaceAssetConfiguration[];
  scenes?: SceneConfiguration[];
  backgroundLayers?: LayerConfiguration[];
  foregroundLayers?: LayerConfiguration[];
  resources?: ResourceConfiguration[];
  style?: StyleConfiguration;
}

/** Custom style properties of the document, by their full names ("--…"). */
export interface StyleConfiguration {
  name: string;
  properties: Record<string, string | number | boolean>;
}

/** A file that the experience uses: a "media" file, a "font", a plug-in ("interface-asset")… */
export interface ResourceConfiguration {
  /** Plug-ins carry a text, "r-" and a number. */
  korvelId: number | string;
  type?: string;
  name?: string;
  /** The file's address; of a font, the family name. */
  uri?: string;
  properties?: Omit<FileConfiguration, 'uri'>;
  /** Files that belong to it: those of a font, for one. */
  dependencies?: FileConfiguration[];
  /** The same medium in other sizes. */
  alternates?: FileConfiguration[];
  [field: string]: unknown;
}

export interface FileConfiguration {
  uri?: string;
  /** Bytes. */
  length?: number;
  /** Pixels. */
  width?: number;
  height?: number;
  lastModificationDate?: string;
  /** What a font file holds. */
  fontFaces?: FontFaceConfiguration[];
}

export interface FontFaceConfiguration {
  style?: string;
  weight?: string;
  stretch?: string;
  /** The name of the font where it is installed on the computer. */
  familyName?: string;
}

/** Generates collection items from data. */
export interface DataFeedConfiguration {
  /** A binding text, a data source, or a configuration with the contract that names its data. */
  dataSource: unknown;
  dataTemplate: ElementConfiguration;
  index?: number;
  currentDataTemplateId?: number;
}

export interface TriggerConfiguration {
  /** The event name. */
  trigger: string;
  actions?: ActionConfiguration[];
  conditions?: ConditionConfiguration | ConditionListConfiguration | null;
  /** Runs the actions only when the conditions have become true since the last raising. */
  waitConditionsChangedToTrigger?: boolean;
  typeList?: ETriggerSceneListType;
  scenes?: { spaceRef: string }[];
}

export interface ActionConfiguration {
  name: string;
  /** A binding text, or the identifier of an element or of its configuration. */
  target?: string | number | null;
  parameters?: ConfigurationValues;
  /** Seconds, a number or a binding text. */
  delay?: unknown;
}

/** Compares two operands: plain values, binding texts, converted values or null. */
export interface ConditionConfiguration {
  leftOperand: unknown;
  rightOperand: unknown;
  operator: EComparisonOperator;
}

export interface ConditionListConfiguration {
  operator: ELogicalOperator;
  conditions: (ConditionConfiguration | ConditionListConfiguration)[];
}

/** The object form of a binding text. */
export interface BindingConfiguration {
  bindingType: EBindingType;
  sourcePropertyPath: string;
  /** The configuration identifier of the source element. */
  sourceId?: number;
  /** The configuration identifier of the data template. */
  scopeId?: number;
}

/** A converter whose parameters may be bound; its output is the value. */
export interface ConvertedValueConfiguration {
  type?: 'binding';
  converter: string;
  parameters: ConfigurationValues;
}

/** A data source, a plug-in or a built-in interface asset. */
export interface InterfaceAssetConfiguration extends ElementConfiguration {
  /** The number under which the data protocol is registered. */
  protocol?: number;
  [field: string]: unknown;
}

/** One method of a web service; `type` is "Rest". */
export interface RestConfiguration extends InterfaceAssetConfiguration {
  methodName: string;
  /** "rest_xml" sends the body as XML. */
  configurationProtocol: string;
  httpMethod: string;
  /** Without a "/" at its end. */
  host: string;
  /** Holds the names of path parameters in braces. */
  endpoint: string;
  parameters: RestParameterConfiguration[];
  response?: ResponseSchemaConfiguration;
}

export interface RestParameterConfiguration {
  name: string;
  type?: string;
  /** A parameter in another place keeps its stored text and isn't sent. */
  location?: ERestParameterLocation | string;
  default?: unknown;
}

export interface ResponseSchemaConfiguration {
  type?: string;
  /** Of an "array". */
  items?: ResponseSchemaConfiguration;
  /** Of an "object". */
  properties?: Record<string, ResponseSchemaConfiguration>;
}

/** The sheet of a workbook; `type` is "Excel". */
export interface ExcelConfiguration extends InterfaceAssetConfiguration {
  /** The address of the workbook; empty when none was found. */
  excelFile?: string;
}

/** A base of headless content; `type` is "HCMSBase". */
export interface HCMSConfiguration extends InterfaceAssetConfiguration {
  hcmsBaseId: string | null;
}

/** The whole experience in one record. */
export type NestedLayout = ExperienceConfiguration;
/** All elements side by side; `items` hold the names of the children. */
export type FlatLayout = ElementConfiguration[];
/** One record a file: the experience, and each scene under its name followed by ".json". */
export type SceneFilesLayout = Record<string, ElementConfiguration>;
export type ElementJson = NestedLayout | FlatLayout | SceneFilesLayout;
