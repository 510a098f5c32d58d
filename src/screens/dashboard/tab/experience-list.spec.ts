/*
 * Tries ExperienceList on four experiences, two of which are also in the experiences table, so
 * that it has something downloaded and something not. Zoo and its twin share a name and a date,
 * which shows how ties fall and how a name can count as downloaded. The tests compare the ids in
 * the order in which the list shows them.
 */
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { EExperienceKind } from '../../../core/storage/experience-kind';
import { categories, ExperienceList } from './experience-list';

const table = () => DatabaseService.experiencesDB(EnvironmentService.environment).experiences;
const info = (id: string, name: string, year: number) => ({
  id,
  name,
  lastModificationDate: `${year}-01-01`,
});
const zoo = info('zoo', 'Zoo', 2024);
const twin = info('twin', 'Zoo', 2024);
const atlas = info('atlas', 'atlas', 2020);
const local = info('local', 'École', 2026);

/**
 * Zoo and local are downloaded, twin and atlas are not, and local is the one that the account does
 * not list. The rows must be stored before the list takes anything in, as it reads the table to
 * sort out the categories.
 */
async function createList() {
  await table().bulkPut(
    [zoo, local].map((experienceInfo) => ({
      experienceId: experienceInfo.id,
      experienceInfo,
      experienceKind: EExperienceKind.MINE,
    })),
  );
  const list = new ExperienceList();
  await list.takeIn([zoo, twin, atlas, local], [local]);
  return {
    list,
    shown: () =>
      list
        .experiences()
        .map(({ id }) => id)
        .join(),
  };
}

// The table outlives a test, so its rows would count as downloaded in the next one.
afterEach(() => table().clear());

it('sorts by date or name, and each order remembers its direction', async () => {
  const { list, shown } = await createList();
  const [byName, byDate] = list.sorts;
  const orders = [shown()];
  // The date order is chosen from the start, so choosing it first turns it to "Oldest". It is
  // still turned when it comes back after the two choices by name.
  for (const sort of [byDate, byName, byName, byDate]) {
    await list.sortBy(sort);
    orders.push(`${sort.label()}: ${shown()}`);
  }
  expect(orders).toEqual([
    'local,zoo,twin,atlas',
    'Oldest: atlas,twin,zoo,local',
    'A-Z: atlas,local,zoo,twin',
    'Z-A: twin,zoo,local,atlas',
    'Oldest: atlas,twin,zoo,local',
  ]);
});

it('finds and sorts one that the cloud lists without a name', async () => {
  const { list, shown } = await createList();
  await list.takeIn([zoo, { ...twin, name: null as never }, atlas], []);
  await list.sortBy(list.sorts[0]);
  // The twin's missing name becomes an empty text, which sorts before "atlas".
  expect(shown()).toBe('twin,atlas,zoo');
  await list.search('o');
  expect(shown()).toBe('zoo');
});

it.each([
  [[], ''],
  [['On this device'], 'local,zoo'],
  [['In the cloud'], 'zoo,twin,atlas'],
  [['To be downloaded'], 'atlas'],
  [['On this device', 'To be downloaded'], 'local,zoo,atlas'],
] as const)('shows for the categories %j: %s', async (checked, expected) => {
  const { list, shown } = await createList();
  await list.check(categories, false);
  await list.check(checked, true);
  expect(shown()).toBe(expected);
});

it('shows the result of the latest choice, though an earlier one takes longer', async () => {
  const { list, shown } = await createList();
  // Unchecking all has to wait for the table, while the two later calls need no read and finish
  // first. The late result of the first must not empty the list.
  await Promise.all([
    list.check(categories, false),
    list.check(categories, true),
    list.search('TLA'),
  ]);
  expect(shown()).toBe('atlas');
  // Twin and atlas are counted, though the search leaves just atlas on screen.
  expect(await list.getNbXPNotDownloaded()).toBe(2);
});

it('drops a deleted experience only when the account does not list it', async () => {
  const { list, shown } = await createList();
  // Zoo stays because the account lists it, downloaded or not; local was on the device alone and
  // goes.
  await list.experienceDeleted(zoo);
  await list.experienceDeleted(local);
  expect(shown()).toBe('zoo,twin,atlas');
});
