import { Property } from '../../core/declaration/property';

/** Declares the text "<collection>-<item>" that an item hands down to everything in it. */
export const AutoscrollScopeProperty = Property({
  displayName: 'autoscroll scope',
  type: String,
  defaultValue: '',
  propagatingMethod: (local: string, inherited: string) => local || inherited,
});

/** Declares the types of media that the autoscroll starts, so that they don't start by themselves. */
export const DisabledAutoplayTypesProperty = Property({
  displayName: 'autoscrollDisabledAutoplayTypes',
  type: Array,
  itemType: String,
  defaultValue: null,
  propagatingMethod: (local: unknown, inherited: unknown) => local ?? inherited,
});

/** A part that is missing gives `NaN`, which names no collection and no item. */
export function parseScope(scope: string): { elementId: number; itemId: number } {
  const [elementId, itemId] = scope.split('-');
  return { elementId: Number.parseInt(elementId, 10), itemId: Number.parseInt(itemId, 10) };
}
