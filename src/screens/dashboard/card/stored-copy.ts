import { EnvironmentService } from '../../../core/environment/environment-service';
import type { ExperienceRecord } from '../../../core/storage/database-records';
import { DatabaseService } from '../../../core/storage/database-service';

let nextRead: { ids: string[]; records: Promise<(ExperienceRecord | undefined)[]> } | undefined;

/** The device's record of an experience. All cards that are made in one go share one read. */
export async function findStoredCopy(id: string): Promise<ExperienceRecord | undefined> {
  nextRead ??= planRead();
  const place = nextRead.ids.push(id) - 1;
  return (await nextRead.records)[place];
}

function planRead() {
  const ids: string[] = [];
  const records = Promise.resolve().then(() => {
    nextRead = undefined;
    return DatabaseService.experiencesDB(EnvironmentService.environment).experiences.bulkGet(ids);
  });
  return { ids, records };
}
