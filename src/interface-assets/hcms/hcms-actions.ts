/*
 * Declares the actions through which a base's collections can be filtered and sorted and its
 * variants chosen. Each action calls a method of the root wrapper with the identifier already
 * bound as first argument, so its declared parameters stand for the arguments after that. The root
 * calls in here when it gains a collection or a variant.
 */
import type { AnyFunction } from '../../core/declaration/parameters';
import { PTAInjector } from '../../core/declaration/pta-injector';
import type { VariantRecord } from '../../runtime/interface-assets/hcms-records';
import type { HCMSBaseWrapper } from './hcms-base-wrapper';

/** The name of an action is its prefix, a space, and the identifier of its variant or collection. */
enum EHCMSActionPrefix {
  SetVariant = 'set_variant',
  AddFilter = 'add_filter',
  AddRangeFilter = 'add_range_filter',
  ClearAllFilters = 'clear_all_filters',
  ClearPropertyFilters = 'clear_property_filters',
  Sort = 'sort',
}

const text = (name: string) => ({ name, displayName: name, type: String });
const flag = (name: string) => ({ name, displayName: name, type: Boolean });
const property = text('property');
const clear = flag('clear all filters');

/**
 * The parameters must keep the order of the method's arguments after the identifier. The const
 * assertion keeps the method names literal, so that root[method] can be checked.
 */
const collectionActions = [
  [EHCMSActionPrefix.AddFilter, 'addFilter', [property, text('filter'), text('value'), clear]],
  [
    EHCMSActionPrefix.AddRangeFilter,
    'addRangeFilter',
    [property, text('minimum value'), text('maximum value'), clear],
  ],
  [EHCMSActionPrefix.ClearAllFilters, 'clearAllFilters', []],
  [EHCMSActionPrefix.ClearPropertyFilters, 'clearPropertyFilters', [property]],
  [EHCMSActionPrefix.Sort, 'sort', [property, flag('ascending order')]],
] as const;

/**
 * For a collection "c1" the first action is named "add_filter c1" and displayed as "add filter".
 */
export function declareCollectionActions(root: HCMSBaseWrapper, componentId: string): void {
  for (const [prefix, method, parameters] of collectionActions) {
    const displayName = prefix.replaceAll('_', ' ');
    // Binding to the root is needed because its methods reach private fields through this. The
    // cast gives methods of different signatures one type.
    PTAInjector.injectAction(
      root,
      `${prefix} ${componentId}`,
      (root[method] as AnyFunction).bind(root, componentId),
      { displayName, description: displayName },
      parameters,
    );
  }
}

/**
 * The action is found by the variant's identifier, while its name is for display; renaming a
 * variant thus leaves the action's name as it is.
 */
export function declareVariantAction(root: HCMSBaseWrapper, { id, name }: VariantRecord): void {
  const displayName = `${EHCMSActionPrefix.SetVariant} ${name}`;
  PTAInjector.injectAction(
    root,
    `${EHCMSActionPrefix.SetVariant} ${id}`,
    root.setVariant.bind(root, id),
    { displayName, description: displayName },
    [text('variation')],
  );
}
