import { Service } from '../core/declaration/service-registry';

/** Loading a view's module registers its model and itself. One line a type, by the name in element JSON. */
const modules = new Map<string, () => Promise<unknown>>([
  ['AssetGrid', () => import('./collections/asset-grid/asset-grid-component')],
  ['RichText', () => import('./basic/rich-text/rich-text-component')],
  ['Text', () => import('./basic/text/text-component')],
]);

/** Loads the code of a type only when an experience uses it. */
@Service({ name: 'ComponentResolverService' })
export class ComponentResolverService {
  /** Whether the player has such a type. */
  static async importComponentForType(type: string): Promise<boolean> {
    const load = modules.get(type);
    await load?.();
    return load !== undefined;
  }
}
