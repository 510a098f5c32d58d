import type {
  DescriptorSchema,
  InterfaceAssetDescriptor,
  RestMethodParameter,
  StoredAction,
  StoredAttachment,
  StoredElement,
  StoredExperience,
  StoredExternalAsset,
  StoredResource,
  StoredSharedContract,
} from '../src/loading/conversion/stored-experience';
import { action, toProperties, type Values } from './stored';

// The stored records of interface assets, from a few lines.

/** What an interface asset adds to an experience. */
export interface StoredInterfaceAsset {
  record: StoredExternalAsset;
  resources?: StoredResource[];
  /** By their paths under "player://data/". */
  descriptors?: Record<string, InterfaceAssetDescriptor>;
}

export interface InterfaceAssetParts {
  properties?: Values;
  attachments?: StoredAttachment[];
}

export interface RestRequest {
  baseUrl: string;
  /** Holds the names of path parameters in braces. */
  path: string;
  httpMethod?: string;
  /** Also the name of the action that sends anything but a GET. */
  methodName?: string;
  protocol?: 'rest' | 'rest_xml';
  /** Each with its `location`: "header", "query", "path" or "body". */
  parameters?: Record<string, RestMethodParameter>;
  /** An example of the answer; only its shape counts. */
  response?: unknown;
}

/** An asset that needs no descriptor, such as a "SimpleCounter". */
export function interfaceAsset(
  type: string,
  name: string,
  { properties, attachments }: InterfaceAssetParts = {},
): StoredInterfaceAsset {
  const stored = toProperties('Visual', properties);
  return { record: { name, externalAssetName: type, properties: stored, attachments } };
}

/** The answer to a GET is its member "Result". */
export function restAsset(
  name: string,
  request: RestRequest,
  parts?: InterfaceAssetParts,
): StoredInterfaceAsset {
  const { baseUrl, path, parameters, response } = request;
  const { httpMethod = 'GET', methodName = 'request', protocol = 'rest' } = request;
  return describe(interfaceAsset(name, name, parts), {
    protocol,
    baseUrl,
    resources: { [name]: { methods: { [methodName]: { httpMethod, path, parameters } } } },
    schemas: { ResponseType: toSchema(response ?? {}) },
  });
}

/**
 * One sheet of a workbook; its rows are its member "Rows".
 * @param workbook its path under "player://data/"
 * @param lastModificationDate edits that the player has stored count only when they are newer
 */
export function excelAsset(
  name: string,
  workbook: string,
  sheetName: string,
  lastModificationDate = '2024-01-01T00:00:00Z',
): StoredInterfaceAsset {
  const URI = `player://data/${workbook}`;
  const descriptor = { protocol: 'excel', dependencies: workbook.split('/').slice(-1) };
  return {
    ...describe(interfaceAsset(sheetName, name), descriptor, [{ URI }]),
    resources: [{ type: 'uri', defaultValue: URI, lastModificationDate }],
  };
}

/**
 * An asset of one of the maker's services, for the experience's `sharedContracts`.
 * @param domain "HCMSBase", "Zorvanet", or "Dravik" with the name "Data Tracking"
 */
export function sharedContract(
  domain: string,
  name: string,
  { properties, attachments }: InterfaceAssetParts = {},
): StoredSharedContract {
  const stored = toProperties('Visual', properties);
  return { name, contract: { domain, name, properties: stored, attachments } };
}

/** The members of the experience that hold these assets, and the files that belong under "Files". */
export function interfaceAssets(...assets: StoredInterfaceAsset[]) {
  const resources = assets.flatMap((asset) => asset.resources ?? []);
  const descriptors = assets.flatMap((asset) => Object.entries(asset.descriptors ?? {}));
  const parts = {
    externalAssets: assets.map((asset) => asset.record),
    // The sheets of one workbook share its resource.
    resources: [...new Map(resources.map((entry) => [entry.defaultValue, entry])).values()],
  } satisfies Partial<StoredExperience>;
  const files = Object.fromEntries(
    descriptors.map(([path, descriptor]) => [path, JSON.stringify(descriptor, null, 2)]),
  );
  return { parts, files };
}

/**
 * Names an interface asset, or binds to its data.
 * @param member such as "Count", or "Result/items/[1]/title"
 */
export function external(name: string, member = '') {
  return `player://externals/${name}/${member}`;
}

export function externalAction(name: string, assetName: string, parameters?: Values): StoredAction {
  return { ...action(name, undefined, parameters), target: external(assetName) };
}

/**
 * The part of a collection that shows a list, each item by the template.
 * @param list made by `external`
 */
export function dataFeed(list: string, assetTemplate: StoredElement) {
  const feed = { dataSource: { contract: { uri: list } }, master: { assetTemplate } };
  return { dataSourceProvider: [feed] } satisfies Partial<StoredElement>;
}

/** Inside a template, binds to a member of the item's data. */
export function itemData(member: string) {
  return `current://DomainComponent/${member}`;
}

function describe(
  { record }: StoredInterfaceAsset,
  descriptor: InterfaceAssetDescriptor,
  dependencies?: { URI: string }[],
): StoredInterfaceAsset {
  const path = `InterfaceAssets/${record.name}.kvd`;
  return {
    record: { ...record, descriptorPath: { defaultValue: `player://data/${path}`, dependencies } },
    descriptors: { [path]: descriptor },
  };
}

function toSchema(example: unknown): DescriptorSchema {
  if (Array.isArray(example)) {
    return { type: 'array', items: toSchema(example[0]) };
  }
  if (typeof example === 'object' && example !== null) {
    const members = Object.entries(example).map(
      ([name, value]) => [name, toSchema(value)] as const,
    );
    return { type: 'object', properties: Object.fromEntries(members) };
  }
  return { type: typeof example };
}
