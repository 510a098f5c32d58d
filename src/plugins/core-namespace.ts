// What plug-ins receive as "@korvel/core". Published ones load against it: add, but never rename or remove.
export * from '../behaviors/index';
export * from '../core/index';
export { CacheService } from '../loading/cache/cache-service';
export * from '../runtime/index';

// The classes, not the core's records of the same names.
export {
  DropTargetTriggerConfiguration,
  InactivityTriggerConfiguration,
  TimerTriggerConfiguration,
} from '../behaviors/index';

export { Asset, Asset as Collection, Converter, PTADictionary } from './plugin-decorators';
