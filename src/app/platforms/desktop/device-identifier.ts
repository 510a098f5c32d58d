import type { Hardware } from './shell-modules';

const storageKey = 'deviceIdentifier';
/** In milliseconds from the start of the page. */
const settlingTime = 30_000;

/** The cloud knows the device by this text: any change to it makes a new device of every machine. */
export async function computeDeviceIdentifier(
  installationId: string,
  hardware: Hardware,
): Promise<string> {
  const [diskSerial, system, cpu, bios] = await Promise.all([
    readDiskSerial(hardware),
    hardware.system(),
    hardware.cpu(),
    hardware.bios(),
  ]);
  return [
    `5-${await hash(installationId)}`,
    await hash(diskSerial),
    await hash(cpu.processors, system.uuid),
    await hash(system.manufacturer, system.model),
    await hash(bios.vendor, bios.version),
    `1-${await hash(system.serial)}`,
  ].join('|');
}

/**
 * Gives the identifier, but fails while a machine that was just switched on tells another than the last time:
 * a hardware query that fails gives an empty answer. Later, its hardware has really changed.
 */
export function confirmIdentifier(identifier: string): string {
  const lastIdentifier = localStorage.getItem(storageKey);
  if (lastIdentifier && lastIdentifier !== identifier && performance.now() < settlingTime) {
    throw new Error('The hardware does not answer as it did before.');
  }
  localStorage.setItem(storageKey, identifier);
  return identifier;
}

async function readDiskSerial(hardware: Hardware): Promise<string | undefined> {
  const devices = await hardware.blockDevices();
  const fixedDisk = devices.find(({ type, removable }) => type === 'disk' && !removable);
  return fixedDisk ? fixedDisk.serial : (await hardware.diskLayout()).at(0)?.serialNum;
}

/** A UUID of version 5 without dashes, and without the namespace that libraries insist on. */
async function hash(...fields: (string | number | undefined)[]): Promise<string> {
  // Joining leaves out what a machine doesn't tell.
  const digest = await crypto.subtle.digest('SHA-1', new TextEncoder().encode(fields.join('')));
  const bytes = new Uint8Array(digest, 0, 16);
  bytes[6] = (bytes[6] & 0x0f) | 0x50;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
