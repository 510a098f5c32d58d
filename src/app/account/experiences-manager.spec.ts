/*
 * Checks how the manager joins the cloud's lists with the downloaded entries, upgrades old entries
 * and opens the player. Entries go into the real experiences table, while the cloud's replies are
 * set test by test. A fresh manager reports every delivery into one record, keyed by kind, so a
 * comparison also shows which kinds were notified. Page addresses steer the player's route and the
 * options it is given.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import type { ExperienceRecord } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { ExperiencesManager } from './experiences-manager';

const { MINE, SHAREDWITHME, MARKET } = EExperienceKind;
const date = '2026-01-01T00:00:00.000Z';
const table = () => DatabaseService.experiencesDB(EnvironmentService.environment).experiences;
const info = (id: string) => ({ id, name: `Name ${id}`, lastModificationDate: date });
const entry = (id: string, more?: object): ExperienceRecord => ({
  experienceId: id,
  experienceInfo: info(id),
  experienceKind: MINE,
  cacheVersion: 3,
  ...more,
});

function createManager() {
  useDevice();
  // With "closed" in the page's address the guard refuses, so navigation resolves to false. That
  // is how a test makes the player fail to open.
  const routes = [
    { path: 'player', canActivate: [() => !location.search.includes('closed')], children: [] },
  ];
  TestBed.configureTestingModule({ providers: [provideRouter(routes)] });
  const manager = TestBed.inject(ExperiencesManager);
  const heard: Record<string, unknown> = {};
  for (const kind of Object.values(EExperienceKind)) {
    // Keeps just the latest delivery of a kind, as identifiers joined by commas: the whole list,
    // the part that only the device has, and whether the cloud answered.
    manager.subscribeToExperiencesChanged(kind, (list, localOnly, ok) => {
      heard[kind] = [list.map(({ id }) => id).join(), localOnly.map(({ id }) => id).join(), ok];
    });
  }
  return { manager, heard, router: TestBed.inject(Router) };
}

// The table outlives a test, so entries left in it would turn up in the next one's lists.
afterEach(() => table().clear());

// B and C are on the device. When the cloud lists A and B, B is shown once and C alone is local:
// "A,B,C" and "C". An empty list and a refusal show the same entries and differ only in the last
// value. D is of another kind and must stay out.
it.each([
  ['a list', () => ({ ok: true, experiences: [info('A'), info('B')] }), ['A,B,C', 'C', true]],
  ['an empty list', () => ({ ok: true, experiences: [] }), ['B,C', 'B,C', true]],
  ['a refusal', () => ({ ok: false, code: 500 }), ['B,C', 'B,C', false]],
  ['a failure', () => Promise.reject(new Error('unreadable')), ['B,C', 'B,C', false]],
])('merges %s of the cloud with what is downloaded', async (_, answer, lists) => {
  const { manager, heard } = createManager();
  await table().bulkPut([entry('B'), entry('C'), entry('D', { experienceKind: MARKET })]);
  answerCloudRequests(answer);
  await manager.getExperienceList(MINE);
  expect(heard).toEqual({ [MINE]: lists });
});

it('keeps the list of a later request when an earlier one fails at last', async () => {
  const { manager, heard } = createManager();
  const replies: ((reply: unknown) => void)[] = [];
  answerCloudRequests(() => new Promise((resolve) => replies.push(resolve)));
  const requests = [manager.getExperienceList(MINE), manager.getExperienceList(MINE)];
  // A request reaches the cloud only after the table has been read, so the replies can't be given
  // at once.
  await expect.poll(() => replies.length).toBe(2);
  replies[1]({ ok: true, experiences: [info('A')] });
  await requests[1];
  // The first request ends last. Its number, 1, is below that of the answered request, 2, so its
  // empty result is dropped and "A" stays.
  replies[0]({ ok: false });
  await requests[0];
  expect(heard).toEqual({ [MINE]: ['A', '', true] });
});

it('gives entries of earlier versions their kind before any list is shown', async () => {
  const { manager, heard } = createManager();
  // Both entries claim to be MINE until the cloud lists them as shared. Shown too early, the list
  // of MINE would be "A,old,older".
  await table().bulkPut([
    entry('old', { cacheVersion: 2, lastModificationDate: '2020-01-01' }),
    entry('older', { cacheVersion: 1 }),
  ]);
  const shared = [{ ...info('old'), thumbnail: 'picture?id=1' }, info('older')];
  answerCloudRequests(({ params }) => {
    const { kinds } = params as { kinds: EExperienceKind };
    return kinds === MARKET
      ? Promise.reject(new Error('unreadable'))
      : { ok: true, experiences: kinds === MINE ? [info('A')] : shared };
  });
  // The kinds must be asked for together. The request for MINE waits until every kind is ready, so
  // awaiting one after the other would never end. The failing MARKET request counts as ready too.
  await Promise.all([MINE, SHAREDWITHME, MARKET].map((kind) => manager.getExperienceList(kind)));

  expect(heard).toMatchObject({ [MINE]: ['A', '', true], [SHAREDWITHME]: ['old,older', '', true] });
  // The date stored with "old" wins over the cloud's 2026 date, as it tells which version was
  // downloaded. "older" gets its kind but keeps number 1, by which the next update knows that its
  // files must still be moved.
  expect(await table().toArray()).toMatchObject([
    {
      cacheVersion: 3,
      experienceKind: SHAREDWITHME,
      experienceInfo: { thumbnail: 'picture?id=1&w=600&vrk=1', lastModificationDate: '2020-01-01' },
    },
    { cacheVersion: 1, experienceKind: SHAREDWITHME },
  ]);
});

it('opens the player with the page’s options, and lets no identifier add one', async () => {
  setPageAddress('?local=true&splashscreen=false');
  const { manager, router } = createManager();
  await table().put(entry('A&kiosk=true'));
  // Both values carry an "&" that would start a new parameter if it were not encoded. In the
  // address they stay one value each, as in "A%26kiosk%3Dtrue".
  await manager.playExperience('A&kiosk=true', 'job&env=dev');
  expect(router.url).toMatch(
    /^\/player\?id=A%26kiosk%3Dtrue&local=true&splashscreen=false&job=job%26env%3Ddev&t=\d+$/,
  );
});

// The stored entry has the 2026 date. If the same version plays, the agent hears so with code 0
// and no navigation is tried. With the 2025 date the player should open anew, but the closed route
// refuses, which gives code -1.
it.each([
  [date, ['playingExperience', "Latest version of 'Name A' was already playing", 0]],
  ['2025-01-01', ['playExperienceFailed', 'Name A', -1]],
])('tells the agent why it opens nothing while the version of %s plays', async (day, event) => {
  setPageAddress('?closed');
  const { manager } = createManager();
  const requests = answerCloudRequests();
  await table().put(entry('A'));
  const service = ExperienceService.getInstance();
  service.experience = {
    experienceId: 'A',
    lastModificationDate: new Date(day),
    updateVirtualKeyboardScale: vi.fn(),
  };
  // The experience service is a shared instance, so what it plays here would still be playing in
  // later tests.
  onTestFinished(() => service.reset());
  await manager.playExperience('A');
  const [eventName, eventMessage, eventCode] = event;
  expect(requests).toMatchObject([
    { action: AgentActionType.SendEvent, params: { eventName, eventMessage, eventCode } },
  ]);
});
