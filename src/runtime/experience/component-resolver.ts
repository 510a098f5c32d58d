import { ServiceRegistry } from '../../core/declaration/service-registry';

/** Loads the model and the view of element types; registered under the name "ComponentResolverService". */
export interface ComponentResolver {
  /** Answers whether there is a module for the type. */
  importComponentForType(type: string): Promise<boolean>;
}

export function findComponentResolver(): ComponentResolver | undefined {
  return ServiceRegistry.getService('ComponentResolverService') as ComponentResolver | undefined;
}
