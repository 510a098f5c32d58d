import { deploymentSettings } from '../../src/core/environment/deployment-settings';
import { listAddresses, toStandInAddress } from '../../src/core/environment/stand-in-addresses';

/** No setting: the player learns it from the cloud. */
export const storageAddress = 'https://storage.korvel.example';
/** Its setting is empty as the player ships. */
export const testServiceAddress = 'https://tests.korvel.example';

const settings = {
  ...deploymentSettings,
  storage: storageAddress,
  testService: testServiceAddress,
};

export type ServiceName = keyof typeof settings;

export interface Host {
  service: ServiceName;
  /** Those whose tokens it takes. */
  environments: string[];
}

const sharedEnvironments: Record<string, string[]> = {
  all: ['dev', 'int', 'prod'],
  test: ['dev', 'int'],
  production: ['prod'],
};

const hosts = new Map<string, Host>();
for (const [service, setting] of Object.entries(settings) as [ServiceName, unknown][]) {
  const table = typeof setting === 'object' ? { ...setting } : { all: setting };
  for (const [name, entry] of Object.entries(table)) {
    for (const address of listAddresses(entry)) {
      const { hostname } = new URL(address);
      const environments = sharedEnvironments[name] ?? [name];
      // A later setting may name a page on the host of a service.
      if (!hosts.has(hostname)) hosts.set(hostname, { service, environments });
    }
  }
}

/** The address may be that of the settings, or the stand-in's for it. */
export function findHost(address: string): Host | undefined {
  return hosts.get(new URL(address).hostname.replace(/\.localhost$/, ''));
}

/** An address of the settings, as the sender of this request reaches it. */
export function addressFor(request: { url: string }, address: string): string {
  const { hostname, port } = new URL(request.url);
  return hostname.endsWith('.localhost') ? toStandInAddress(address, Number(port)) : address;
}
