import { PromiseUtils } from '../../../core/utils/promise-utils';
import type { Hardware } from './shell-modules';

interface Part {
  text: string;
  /** Whether the machine has answered: a query that fails gives empty fields. */
  isTold: boolean;
}

const storageKey = 'deviceIdentifier';
/** Stands before each stored part that the machine has not told. */
const untoldMark = '?';
/** Among the parts of the identifier. */
const diskPart = 1;
const systemParts = [2, 3, 5];
const emptyAnswers: unknown[] = [undefined, '', '-'];
/** In milliseconds from the start of the page. */
const settlingTime = 30_000;
/** The library itself gives a query up after a minute, though not on every system. */
const patience = 90_000;

/**
 * The cloud knows the device by this text: any change to it makes a new device of every machine. So it stays
 * as it was told last, unless the machine contradicts it. Just after a start that is a failure: its queries
 * may not work yet. Later, its hardware has really changed. Where both its disk and its system contradict,
 * all that is stored was copied from another machine.
 */
export async function identifyDevice(installationId: string, hardware: Hardware): Promise<string> {
  const parts = await computeParts(installationId, hardware);
  const lastParts = readLastParts();
  const contradictions = parts.map(({ text, isTold }, index) => {
    const last = lastParts.at(index);
    return isTold && last?.isTold && last.text !== text;
  });
  const isContradicted = contradictions.includes(true);
  const isOtherMachine =
    contradictions[diskPart] && systemParts.some((index) => contradictions[index]);
  if (isContradicted && !isOtherMachine && performance.now() < settlingTime) {
    throw new Error('The hardware does not answer as it did before.');
  }
  const current = parts.map((part, index) =>
    isOtherMachine || (isContradicted && part.isTold) ? part : (lastParts.at(index) ?? part),
  );
  const stored = current.map(({ text, isTold }) => (isTold ? text : untoldMark + text));
  localStorage.setItem(storageKey, stored.join('|'));
  return current.map(({ text }) => text).join('|');
}

async function computeParts(installationId: string, hardware: Hardware): Promise<Part[]> {
  const [devices = [], system = {}, cpu = {}, bios = {}] = await Promise.all([
    ask(hardware.blockDevices()),
    ask(hardware.system()),
    ask(hardware.cpu()),
    ask(hardware.bios()),
  ]);
  const fixedDisk = devices.find(({ type, removable }) => type === 'disk' && !removable);
  const diskSerial = fixedDisk
    ? fixedDisk.serial
    : (await ask(hardware.diskLayout()))?.at(0)?.serialNum;
  return Promise.all([
    createPart(installationId, [installationId], '5-'),
    createPart(fixedDisk?.serial, [diskSerial]),
    createPart(cpu.processors && system.uuid, [cpu.processors, system.uuid]),
    createPart(system.manufacturer, [system.manufacturer, system.model]),
    createPart(bios.vendor, [bios.vendor, bios.version]),
    createPart(system.serial, [system.serial], '1-'),
  ]);
}

/** A query that never answers tells nothing. */
function ask<Answer>(query: Promise<Answer>): Promise<Answer | undefined> {
  return PromiseUtils.waitUntil(query, patience, false);
}

/** @param answer is missing when the query for the fields has failed */
async function createPart(
  answer: string | number | undefined,
  fields: (string | number | undefined)[],
  version = '',
): Promise<Part> {
  return { text: version + (await hash(fields)), isTold: !emptyAnswers.includes(answer) };
}

function readLastParts(): Part[] {
  const stored = localStorage.getItem(storageKey)?.split('|') ?? [];
  return stored.map((text) => ({
    text: text.replace(untoldMark, ''),
    isTold: !text.startsWith(untoldMark),
  }));
}

/** A UUID of version 5 without dashes, and without the namespace that libraries insist on. */
async function hash(fields: (string | number | undefined)[]): Promise<string> {
  // Joining leaves out what a machine doesn't tell.
  const digest = await crypto.subtle.digest('SHA-1', new TextEncoder().encode(fields.join('')));
  const bytes = new Uint8Array(digest, 0, 16);
  bytes[6] = (bytes[6] & 0x0f) | 0x50;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
