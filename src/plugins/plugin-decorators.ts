import { Converter as declareConverter } from '../core/binding/converters/converter';
import { Asset as declareAsset } from '../core/declaration/asset';
import { PluginDeclarations } from '../core/declaration/plugin-declarations';
import { PTADictionary as declareDictionary } from '../core/dictionaries/pta-dictionary';
import { PTADictionaryService } from '../core/dictionaries/pta-dictionary-service';

// As plug-ins receive them: what is declared so is known to be theirs.

export const Asset: typeof declareAsset = (infos) => (type) => {
  PluginDeclarations.declare(() => {
    declareAsset(infos)(type);
  });
};

export const Converter: typeof declareConverter = (options) => (target, member, descriptor) => {
  PluginDeclarations.declare(() => {
    declareConverter(options)(target, member, descriptor);
  });
};

const typesOfPlugins = new Set<string>();

/**
 * Adds stored names, but replaces none of the player's. An experience is converted before its plug-ins are
 * loaded: only others would get them.
 */
export const PTADictionary: typeof declareDictionary = ({ oldType = '', ...declaration }) => {
  const { PropertiesDictionary, OldTypeDictionary } = PTADictionaryService;
  const { type } = declaration;
  if (type in PropertiesDictionary && !typesOfPlugins.has(type)) {
    return () => undefined;
  }
  typesOfPlugins.add(type);
  const isTaken = (OldTypeDictionary[oldType] ?? type) !== type;
  return declareDictionary(isTaken ? declaration : { ...declaration, oldType });
};
