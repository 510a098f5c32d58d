import { Converter as declareConverter } from '../core/binding/converters/converter';
import { Asset as declareAsset } from '../core/declaration/asset';
import { PluginDeclarations } from '../core/declaration/plugin-declarations';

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
