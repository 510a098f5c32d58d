/*
 * Puts an experience on the device for one test: its text goes into a cache of its own, its record
 * into the experiences database, and both go again when the test finishes. The cached address and
 * the record's `experiencePath` come from one function, so they agree unless the given record
 * brings another path.
 */
import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../core/environment/environment-service';
import type { ExperienceRecord } from '../core/storage/database-records';
import { DatabaseService } from '../core/storage/database-service';
import { EExperienceKind } from '../core/storage/experience-kind';
import type { StoredExperience } from '../loading/conversion/stored-experience';

export function experiencePath(id: string): string {
  return `https://files.test/${id}`;
}

/** Until the test ends the experience is on the device, as a download leaves it. A text stands for a damaged file. */
export async function keepExperience(
  id: string,
  content: Partial<StoredExperience> | string,
  record: Partial<ExperienceRecord> = {},
  fileName = 'kvx.json',
): Promise<void> {
  const database = DatabaseService.experiencesDB(EnvironmentService.environment);
  const cacheName = `experiences/${id}`;
  // Registered before the first write, so that a set-up which fails halfway is cleared as well.
  onTestFinished(async () => {
    await caches.delete(cacheName);
    await database.experiences.delete(id);
    await database.convertedKVX.delete(id);
  });
  // Given fields win over the defaults: `{ width: 400 }` makes a presentation of 400 by 600.
  const text =
    typeof content === 'string'
      ? content
      : JSON.stringify({ presentation: { id, name: id, width: 800, height: 600, ...content } });
  const cache = await caches.open(cacheName);
  await cache.put(`${experiencePath(id)}/${fileName}`, new Response(text));
  await database.experiences.put({
    experienceId: id,
    experienceInfo: { id, name: id },
    experienceKind: EExperienceKind.MINE,
    experiencePath: experiencePath(id),
    cacheVersion: 3,
    ...record,
  });
}
