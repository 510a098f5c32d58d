import type { Class } from './metadata-store';

const services = new Map<string, unknown>();

/** Single services that lower layers reach by name, without depending on their code. */
export class ServiceRegistry {
  static registerService(name: string, service: unknown): void {
    if (services.has(name)) {
      console.error(`Service ${name} already registered`);
      return;
    }
    services.set(name, service);
  }

  static getService(name: string): unknown {
    return services.get(name);
  }
}

/** Registers the class itself under the name. */
export function Service(options: { name: string }): (type: Class) => void {
  return (type) => {
    ServiceRegistry.registerService(options.name, type);
  };
}
