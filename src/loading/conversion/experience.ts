/*
 * Converts a whole stored experience, in an order that matters. Interface assets come first, then
 * the experience itself, its scenes and its layers, and this order sets their identifiers. Then
 * conversion.finish closes the phase in which values are deferred, and the scene order and the
 * style are worked out last. The Conversion passed in is changed on the way: it receives the
 * resources, the experience and the named assets.
 */
import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type {
  ExperienceConfiguration,
  InterfaceAssetConfiguration,
} from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import type { Conversion, NamedConfiguration } from './conversion';
import { convertContentsLater, convertElement, createContainer } from './elements';
import { convertExperienceStyle } from './experience-style';
import { describeExternalAsset, describeSharedContract, listPlugIns } from './interface-assets';
import { convertSequences } from './scene-order';
import type { StoredElement, StoredExperience, StoredSharedContract } from './stored-experience';

export function convertExperience(
  presentation: StoredExperience,
  conversion: Conversion,
): ExperienceConfiguration {
  const { id, name, creatorId, lastModificationDate, width, height } = presentation;
  const { startUpSpaceName, sequences, spaces, layers, templates } = presentation;

  const interfaceAssets = convertInterfaceAssets(presentation, conversion);
  // The scripts are appended to the conversion's own array, which the experience then shares as
  // its resources. The count of stored resources lets the numbering of the scripts go on from
  // there.
  conversion.resources.push(
    ...listPlugIns(presentation.resources?.length ?? 0, interfaceAssets, conversion),
  );
  const experience: ExperienceConfiguration & NamedConfiguration = {
    type: 'Experience',
    korvelId: conversion.createIdentifier(),
    name,
    experienceId: id,
    creatorId,
    lastModificationDate,
    properties: { width, height, ...(startUpSpaceName && { startupScene: startUpSpaceName }) },
    container: createContainer(presentation),
    interfaceAssets,
    resources: conversion.resources,
  };
  // Set before any scene or layer is converted; the interface assets are already built, but their
  // values are still waiting.
  conversion.experience = experience;
  conversion.register(experience, name);

  // Paths start with the name of the experience, so a scene 'Intro' in 'XP' is registered as
  // 'XP/Intro'.
  const convert = (stored: StoredElement) =>
    convertElement(stored, conversion, { parentPath: name });
  experience.scenes = (spaces ?? []).map(convert);
  // The stored layerType is kept beside the converted layer for the selection below. A layer of
  // another type is still converted and registered, but appears in neither list.
  const ownLayers = (layers ?? []).map((layer) => ({
    layer: convert(layer),
    type: layer.layerType,
  }));
  const selectLayers = (layerType: string) =>
    ownLayers.filter(({ type }) => type === layerType).map(({ layer }) => layer);
  experience.backgroundLayers = selectLayers('experienceBackground');
  experience.foregroundLayers = selectLayers('experienceForeground');
  convertContentsLater(presentation, experience, name, conversion);

  // Must follow the conversion of all scenes and layers, since deferred values may refer to any of
  // them.
  conversion.finish();
  if (sequences) {
    convertSequences(experience.scenes, sequences, conversion);
  }
  const style = templates && convertExperienceStyle(templates, conversion);
  if (style) {
    experience.style = style;
  }
  return experience;
}

/** Elements and bindings find interface assets by their names. */
function convertInterfaceAssets(
  { externalAssets, sharedContracts }: StoredExperience,
  conversion: Conversion,
): InterfaceAssetConfiguration[] {
  const register = <Asset extends NamedConfiguration>(asset: Asset) => {
    // The first asset with a name keeps it; a later one of the same name stays in the list but
    // can't be found by that name.
    if (isPresent(asset.name) && !conversion.interfaceAssets.has(asset.name)) {
      conversion.interfaceAssets.set(asset.name, asset);
    }
    return asset as Asset & InterfaceAssetConfiguration;
  };
  const convertAsElement = (stored: StoredElement, externalAssetName: string) => {
    // The spread comes first, so the derived visual replaces a stored one. Passing on
    // externalAssetName makes the element go without a container.
    const visual = PTADictionaryService.convertExternalAssetName(externalAssetName);
    return convertElement({ ...stored, externalAssetName, visual }, conversion);
  };
  // Each asset is first tried as a described one, and becomes an ordinary element when that gives
  // undefined. For contracts the domain stands in for the asset name.
  return [
    ...(externalAssets ?? []).map((stored) =>
      register(
        describeExternalAsset(stored, conversion) ??
          convertAsElement(stored, stored.externalAssetName),
      ),
    ),
    ...(sharedContracts ?? []).map((stored) =>
      register(
        describeSharedContract(stored, conversion) ??
          convertAsElement(completeFromContract(stored), stored.contract.domain),
      ),
    ),
  ];
}

/** A shared contract may keep what makes an element in its contract only. */
function completeFromContract(stored: StoredSharedContract): StoredSharedContract {
  // An empty name or an empty list on the outside counts as missing, so the one in the contract is
  // used.
  const { name, properties, attachments } = stored.contract;
  return {
    ...stored,
    name: stored.name || name,
    properties: stored.properties?.length ? stored.properties : properties,
    attachments: stored.attachments?.length ? stored.attachments : attachments,
  };
}
