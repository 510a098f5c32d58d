/*
 * Describes the interface assets that aren't ordinary elements: REST requests, spreadsheets,
 * plug-ins and two kinds of shared contract. The protocol of the descriptor or the domain of the
 * contract picks the kind, and undefined tells the caller to convert the asset as an element
 * instead. Apart from spreadsheets, the kinds pass through complete, which fills in properties and
 * triggers later, when references can be resolved. listPlugIns then derives the scripts to load
 * from the types of the finished assets.
 */
import type {
  ConfigurationValues,
  ExcelConfiguration,
  InterfaceAssetConfiguration,
  ResourceConfiguration,
} from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { isPresent } from '../../core/utils/is-present';
import { bindValue } from './bound-values';
import type { Conversion, NamedConfiguration } from './conversion';
import { convertPropertyName } from './property-names';
import { describeRestMethod } from './rest-methods';
import type {
  InterfaceAssetDescriptor,
  StoredAttachment,
  StoredExternalAsset,
  StoredSharedContract,
} from './stored-experience';
import { parseResource, storeValue } from './stored-values';
import { readTriggers } from './trigger-sources';
import { convertTriggers } from './triggers';

type InterfaceAsset = InterfaceAssetConfiguration & NamedConfiguration;
type NamedValues = readonly { name: string; value?: unknown }[];

/** The numbers under which the data protocols are registered; plug-ins have none. */
const protocols = { rest: 0, excel: 1, plugIn: 3, hcms: 4 };

/** The settings of the analytics contract, by their stored names. */
const trackingSettings = new Map([
  ['enableDataTracking', 'enableDataTracking'],
  ['enableSceneNavigationDataTracking', 'enableSceneNavigationEvent'],
  ['includeExperienceStartedAndStopped', 'enableExperienceStartedAndStoppedEvent'],
]);

/**
 * These types have a script although no descriptor names it.
 */
const plugInsOfBuiltInTypes: [type: string, name: string][] = [
  ['TextToSpeech', 'text-to-speech'],
  ['SpeechRecognition', 'speech-recognition'],
];

/** Nothing for an asset that is an ordinary element. */
export function describeExternalAsset(
  stored: StoredExternalAsset,
  conversion: Conversion,
): InterfaceAsset | undefined {
  // The descriptors must have been loaded into the conversion beforehand, under the stored path;
  // nothing is fetched here.
  const descriptor = conversion.descriptors.get(stored.descriptorPath?.defaultValue ?? '');
  switch (descriptor?.protocol) {
    case 'rest':
    case 'rest_xml':
      return describeRest(stored, descriptor, conversion);
    case 'excel':
      return describeExcel(stored, descriptor, conversion);
    case 'ts':
      return describePlugIn(stored, descriptor, conversion);
    default:
      return undefined;
  }
}

/** Nothing for a contract that is an ordinary element. */
export function describeSharedContract(
  { contract }: StoredSharedContract,
  conversion: Conversion,
): InterfaceAsset | undefined {
  // Drawn before the domain is known, so a contract that turns out to be an element uses up this
  // number and gets another one in convertElement.
  const korvelId = conversion.createIdentifier();
  const { domain, name, attachments } = contract;
  const properties = contract.properties ?? [];
  if (domain === 'Dravik') {
    const asset = { korvelId, name, type: name, protocol: protocols.plugIn };
    // Unknown settings and those without a value are left out. A value of false is present and
    // stays.
    const settings = properties.filter(
      (property) => trackingSettings.has(property.name) && isPresent(property.value),
    );
    const getName = (storedName: string) => trackingSettings.get(storedName) ?? storedName;
    return complete(asset, settings, getName, attachments, conversion);
  }
  if (domain === 'HCMSBase') {
    const type = domain;
    const asset = { korvelId, name, type, protocol: protocols.hcms };
    const getName = (storedName: string) => convertPropertyName(storedName, asset);
    // Compared by the converted name, so a property stored as 'HCMSBaseId' is found too.
    const base = properties.find((property) => getName(property.name) === 'hcmsBaseId');
    // The identifier is kept twice: raw on the asset, with null if it is missing, and among the
    // properties, where it passes through bindValue like the others.
    return complete(
      { ...asset, hcmsBaseId: base?.value ?? null },
      properties,
      getName,
      attachments,
      conversion,
    );
  }
  return undefined;
}

/** The scripts of the plug-ins that interface assets need, one for each asset. */
export function listPlugIns(
  resourceCount: number,
  interfaceAssets: readonly InterfaceAssetConfiguration[],
  conversion: Conversion,
): ResourceConfiguration[] {
  // Maps the type of an asset to the name of its script. A plug-in with a descriptor has that name
  // as its type, hence the equal key and value below.
  const names = new Map(plugInsOfBuiltInTypes);
  for (const { protocol, name } of conversion.descriptors.values()) {
    if (protocol === 'ts' && name) {
      names.set(name, name);
    }
  }
  // Assets without a script are filtered out before numbering, so the numbers have no gaps: with
  // one stored resource and three plug-ins they are r-2, r-3 and r-4. Two assets of one type give
  // two entries.
  return interfaceAssets
    .map((asset) => names.get(asset.type))
    .filter(isPresent)
    .map((name, index) => ({
      korvelId: `r-${resourceCount + index + 1}`,
      type: 'interface-asset',
      name,
      uri: parseResource(`player://data/InterfaceAssets/${name}/${name}.js`, conversion.settings),
    }));
}

function describeRest(
  { name, properties, attachments }: StoredExternalAsset,
  descriptor: InterfaceAssetDescriptor,
  conversion: Conversion,
): InterfaceAsset | undefined {
  const korvelId = conversion.createIdentifier();
  const method = describeRestMethod(descriptor);
  // Without a usable method the asset falls back to an ordinary element, which draws a new
  // identifier.
  if (!method) {
    return undefined;
  }
  // The fields of the method are part of the asset that convertPropertyName gets, so a stored name
  // can be matched with a parameter, as city is with City.
  const asset = { korvelId, name, type: 'Rest', protocol: protocols.rest, ...method };
  const getName = (storedName: string) => convertPropertyName(storedName, asset);
  return complete(asset, properties, getName, attachments, conversion);
}

function describeExcel(
  { name, externalAssetName, descriptorPath }: StoredExternalAsset,
  descriptor: InterfaceAssetDescriptor,
  conversion: Conversion,
): InterfaceAsset & ExcelConfiguration {
  const dependencies = descriptorPath?.dependencies;
  const workbook = dependencies?.find(({ URI }) =>
    descriptor.dependencies?.includes(decodeText(URI.slice(URI.lastIndexOf('/') + 1))),
  );
  // A list of dependencies rules out the address in the descriptor, even when no file in it
  // matches.
  const excelFile = dependencies
    ? parseResource(workbook?.URI ?? '', conversion.settings)
    : descriptor.excelFile;
  return {
    korvelId: conversion.createIdentifier(),
    name,
    type: 'Excel',
    protocol: protocols.excel,
    excelFile,
    properties: { sheetName: externalAssetName, source: excelFile },
  };
}

function describePlugIn(
  { name, properties, attachments }: StoredExternalAsset,
  descriptor: InterfaceAssetDescriptor,
  conversion: Conversion,
): InterfaceAsset {
  const korvelId = conversion.createIdentifier();
  // The type is the plug-in's own name, by which listPlugIns finds the script.
  const asset = { korvelId, name, type: descriptor.name ?? '', protocol: protocols.plugIn };
  // Names stay as stored, because they belong to the plug-in and not to the player.
  return complete(asset, properties, (storedName) => storedName, attachments, conversion);
}

/** Adds the properties, under their new names, and the triggers. */
function complete(
  asset: InterfaceAsset,
  storedProperties: NamedValues | undefined,
  getName: (storedName: string) => string,
  attachments: readonly StoredAttachment[] | undefined,
  conversion: Conversion,
): InterfaceAsset {
  const triggers = attachments && readTriggers(attachments, conversion);
  const properties: ConfigurationValues = {};
  // The object is attached while still empty and filled by the callback, so the asset must keep
  // this very object; a copy of the properties made before then would stay empty.
  asset.properties = properties;
  // Waits because a value or a trigger may refer to elements, or to the experience, that are
  // created after the interface assets.
  conversion.convertLater(asset.name ?? '', () => {
    for (const { name, value } of storedProperties ?? []) {
      storeValue(properties, getName(name), bindValue(value, asset, conversion));
    }
    if (triggers) {
      convertTriggers(triggers, asset, conversion);
    }
  });
  return asset;
}
