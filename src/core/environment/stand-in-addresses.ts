type Settings = Record<string, unknown>;

/** Browsers take every name under ".localhost" for this machine, so one port serves all hosts. */
export function toStandInAddress(address: string, port: number): string {
  return address.replace(/^https:\/\/([^/:]+)(:\d+)?/, `http://$1.localhost:${port}`);
}

/** The addresses of the cloud's services, and all others in the same domains. */
export function listMakerAddresses(settings: Settings): string[] {
  const toDomain = (address: string) => new URL(address).hostname.split('.').slice(-2).join('.');
  const services = Object.values(settings).filter(
    (setting) => 'prod' in Object(setting) || 'production' in Object(setting),
  );
  const domains = new Set(listAddresses(services).map(toDomain));
  return listAddresses(settings).filter((address) => domains.has(toDomain(address)));
}

export function listAddresses(setting: unknown): string[] {
  if (typeof setting === 'string') {
    return setting.startsWith('https://') ? [setting] : [];
  }
  return Object.values(setting ?? {}).flatMap(listAddresses);
}

/** For development: the stand-in on this port takes the place of the maker's cloud. */
export function pointAtStandIn(settings: Settings, port: number): void {
  const addresses = listMakerAddresses(settings);
  const mapped = JSON.stringify(settings, (_name, value: string) =>
    addresses.includes(value) ? toStandInAddress(value, port) : value,
  );
  Object.assign(settings, JSON.parse(mapped));
}
