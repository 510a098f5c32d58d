import { onTestFinished } from 'vitest';
import { ServiceRegistry } from '../../core/declaration/service-registry';

/** The service of that name is this one until the test ends, whether or not the real one is loaded. */
export function replaceService(name: string, service: unknown): void {
  const { getService } = ServiceRegistry;
  ServiceRegistry.getService = (asked) =>
    asked === name ? service : getService.call(ServiceRegistry, asked);
  onTestFinished(() => {
    ServiceRegistry.getService = getService;
  });
}
