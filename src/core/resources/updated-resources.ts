import { EnvironmentService } from '../environment/environment-service';
import { ExperienceService } from '../experience/experience-service';
import type { ResourceRecord } from '../storage/database-records';
import type { ExperiencesDatabase } from '../storage/databases';
import { DatabaseService } from '../storage/database-service';
import { decodeText } from '../utils/decode-text';

/** What is stored of the running experience's files, by their addresses. */
export async function readStoredResources(): Promise<ResourceRecord | undefined> {
  const { experienceId } = ExperienceService.getInstance();
  return experienceId ? openDatabase().resources.get(experienceId) : undefined;
}

/** Keeps a file that the running experience has changed, where the file system can't be written. */
export async function saveUpdatedResourceToIndexedDB(
  address: string,
  content: Blob,
  experienceId = ExperienceService.getInstance().experienceId ?? '',
): Promise<void> {
  const database = openDatabase();
  // In one transaction: a file saved at the same time must not be lost.
  await database.transaction('rw', database.resources, async () => {
    const resources = (await database.resources.get(experienceId)) ?? {};
    const published = new Date(resources[address]?.lastModificationDate ?? 0).getTime();
    resources[address] = {
      ...resources[address],
      // Also on a device that begins in 1970 each time: the changed file counts while it is the newer one.
      lastUpdateDate: Math.max(Date.now(), (published || 0) + 1),
      updatedContent: content,
    };
    await database.resources.put(resources, experienceId);
  });
}

/** The address under which the running experience knows a cached file. */
export async function getResourceOriginalUrl(
  address: string | null | undefined,
): Promise<string | undefined> {
  if (!address) {
    return undefined;
  }
  const resources = await readStoredResources();
  if (!resources) {
    return decodeText(address, decodeURI);
  }
  const path = getPathInExperience(address);
  return path === undefined
    ? undefined
    : Object.keys(resources).find((known) => getPathInExperience(known) === path);
}

function openDatabase(): ExperiencesDatabase {
  return DatabaseService.experiencesDB(EnvironmentService.environment);
}

/** What follows the experience's identifier; an address without it has none. */
function getPathInExperience(address: string): string | undefined {
  const { experienceId } = ExperienceService.getInstance();
  const path = experienceId ? address.split(experienceId).at(1) : undefined;
  return path === undefined ? undefined : decodeText(path);
}
