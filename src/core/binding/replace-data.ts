import type { SchemaWrapper } from './schema-wrapper';

/**
 * Gives an item, or a member of one, the data that now stands at its place. Plug-ins have wrappers of their
 * own, some of them derived from ours: these know only `update`, and hear of nothing that is missing.
 */
export function replaceData(wrapper: SchemaWrapper, data: unknown): void {
  const ownClass = Object.getPrototypeOf(wrapper) as SchemaWrapper;
  if (Object.hasOwn(ownClass, 'replaceData')) {
    wrapper.replaceData?.(data);
  } else if (data !== undefined) {
    wrapper.update(data);
  }
}
