/*
 * Runs the schemas against stored databases: a helper builds one in an old layout and closes it,
 * then the current class opens it under the same name and the test looks at what the upgrade left.
 * The last test needs no old data and checks the compound key of the settings.
 */
import { Dexie } from 'dexie';
import { onTestFinished } from 'vitest';
import { finishTasks } from '../../testing/test-clock';
import { AgentDatabase, ExperiencesDatabase, LogsDatabase, SettingsDatabase } from './databases';

/** Leaves a database behind as an earlier player did. */
async function createOldDatabase(
  name: string,
  version: number,
  tables: Record<string, string>,
  records: Record<string, object[]>,
): Promise<void> {
  const database = new Dexie(name);
  database.version(version).stores(tables);
  for (const [table, rows] of Object.entries(records)) {
    await database.table(table).bulkAdd(rows);
  }
  // The data stays stored after closing, and no connection to the old version is left that the
  // upgrade would have to wait for.
  database.close();
}

function deleteAfterwards(database: Dexie): void {
  // Runs after a failed test too. Both cases below use the name "Old tables", so the first
  // database must be gone before the second is created at version 0.4.
  onTestFinished(async () => {
    // Its last transaction ends first.
    await finishTasks();
    await database.delete();
  });
}

it('describes the experiences that an earlier player has downloaded', async () => {
  await createOldDatabase(
    'Old experiences',
    1,
    { experiences: 'experienceId', resources: '', convertedKVX: 'experienceId' },
    {
      experiences: [{ experienceId: '7', experienceName: 'Zoo', lastModificationDate: '2020' }],
      convertedKVX: [{ experienceId: '7' }],
    },
  );
  const database = new ExperiencesDatabase('Old experiences');
  deleteAfterwards(database);

  expect(await database.experiences.get('7')).toMatchObject({
    experienceKind: 'MINE',
    experienceInfo: {
      id: '7',
      name: 'Zoo',
      lastModificationDate: '2020',
      thumbnail: expect.stringMatching(
        /^https:.*\/experiences\/xp-snapshot\.ashx\?id=7&q=600$/,
      ) as string,
    },
  });
  // The query uses the index on convertedVersion, which has no entry for a record without that
  // member. A count of 1 thus shows both the new index and the value that the upgrade filled in.
  expect(await database.convertedKVX.where({ convertedVersion: 1 }).count()).toBe(1);
});

it.each<[typeof LogsDatabase | typeof AgentDatabase, Record<string, string>]>([
  [LogsDatabase, { logs: 'date' }],
  [AgentDatabase, { jobs: '++', events: 'name' }],
])('replaces tables that had other keys (%#)', async (Database, tables) => {
  // Dexie multiplies versions by ten for IndexedDB: 0.4 is stored as 4, below the 5 of the step
  // that drops the tables, so that step runs before version 1 creates them anew.
  await createOldDatabase('Old tables', 0.4, tables, {});
  const database = new Database('Old tables');
  deleteAfterwards(database);

  await database.open();
  for (const table of Object.keys(tables)) {
    await expect(database.table(table).count()).resolves.toBe(0);
  }
  expect(database.backendDB().version).toBe(database.verno * 10);
});

it("keeps two users' values of one setting", async () => {
  const database = new SettingsDatabase('Settings of two users');
  deleteAfterwards(database);
  const setting = { name: 'notes', lastModificationDate: '2026', origin: 'player' };
  await database.settings.put({ ...setting, userId: 'Ana', value: 'old' });
  // Has the same user and name as the put before, so it replaces that record: three puts leave two
  // records.
  await database.settings.put({ ...setting, userId: 'Ana', value: 'new' });
  await database.settings.put({ ...setting, userId: 'Ben', value: 'other' });

  expect((await database.settings.get(['Ana', 'notes']))?.value).toBe('new');
  expect(await database.settings.count()).toBe(2);
});
