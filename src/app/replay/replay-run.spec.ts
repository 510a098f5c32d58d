/*
 * Plays whole lists of scenarios with a test clock, a web server that gives their texts, and a
 * router that answers for the player screen. `prepare` sets these up, and its `startPlayer` makes
 * a new run over the same `localStorage`, as a page does that starts again after a crash. The
 * tests then compare the opened addresses and the reported results.
 */
import { onTestFinished, vi } from 'vitest';
import { SceneNavigationRequests } from '../../core/experience/scene-navigation-requests';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { TestClock } from '../../testing/test-clock';
import { ReplayRun } from './replay-run';

const toEntry = (name: string, xpId = 'xp') => ({
  name,
  xpId,
  kvxUrl: `https://store.test/${name}.kvx`,
  record: `https://tests.test/${name}`,
});

/**
 * "early" exits at 100 ms, before its own turn at 5000. "endless" never exits. "blank" holds no
 * action.
 */
function prepare() {
  useWebServer({
    'https://tests.test/early': 'action:Exit, time:100\naction:Next, time:5000',
    'https://tests.test/endless': 'action:Previous, time:1000',
    'https://tests.test/blank': 'nothing',
  });
  const turns = vi.spyOn(SceneNavigationRequests, 'requestSceneNavigation');
  onTestFinished(() => {
    turns.mockRestore();
    localStorage.clear();
  });
  const opened: string[] = [];
  const results: unknown[][] = [];
  const startPlayer = () => {
    const run: ReplayRun = new ReplayRun({
      router: {
        url: '/dashboard',
        // Answers while the navigation is still pending, so the run must await its scenario before
        // it navigates. After "/dashboard" nothing is awaited, and the call does nothing.
        navigateByUrl: async (address) => {
          opened.push(String(address));
          if (String(address).endsWith('id=gone')) run.failAwaitedScenario('Not found');
          else run.startScenarioReplay();
          return true;
        },
      },
      reports: {
        sendSnapshotToQuillon: async () => {},
        sendScenarioEndedInfosToQuillon: async (...result) => void results.push(result),
      },
      login: async () => {},
      stateChanged: () => {},
    });
    return run;
  };
  const clock = TestClock.install();
  const isPlaying = (run: ReplayRun) => clock.until(() => run.currentState === 'PlayingScenario');
  return { clock, turns, opened, results, startPlayer, isPlaying };
}

it('skips what it cannot play, and lets no action outlive its scenario', async () => {
  const { clock, turns, opened, results, startPlayer, isPlaying } = prepare();
  const run = startPlayer();
  // One has no text to fetch, one no experience and one no action. They are logged and skipped,
  // without a result.
  const unplayable = [toEntry('missing'), toEntry('early', ''), toEntry('blank')];
  run.start([...unplayable, toEntry('early', 'a&kiosk=true'), toEntry('endless')]);
  run.start([toEntry('ignored')]);
  await isPlaying(run);
  await clock.advance(100);
  await isPlaying(run);
  // "endless" is playing by now, so the run must count as busy again after the end of "early".
  run.start([toEntry('ignored')]);
  // The only action comes at 1000 ms, and the limit of 600,000 ms counts from there: 601,000 in
  // all.
  await clock.advance(601_000);
  expect(opened).toContain('/player?quillon=true&scenario=early&id=a%26kiosk%3Dtrue');
  expect(results).toEqual([
    ['early', undefined],
    ['endless', 'Blocked on Scenario, no activity since 10min.'],
  ]);
  // The one turn is that of "endless". The one of "early" at 5000 ms was cancelled by its exit.
  expect([turns.mock.calls, clock.waitingTimers]).toEqual([[[1]], 0]);
});

it('reports a scenario whose experience does not come, and goes on', async () => {
  const { clock, results, startPlayer, isPlaying } = prepare();
  const run = startPlayer();
  run.start([toEntry('endless', 'gone'), toEntry('early')]);
  await isPlaying(run);
  // The scenario is already playing and no longer awaited, so this must not end it.
  run.failAwaitedScenario('Too late');
  await clock.advance(100);
  expect(results).toEqual([
    ['endless', 'Not found'],
    ['early', undefined],
  ]);
});

it('gives a scenario four attempts', async () => {
  const { clock, opened, results, startPlayer, isPlaying } = prepare();
  // The stored count goes from 1 to 4 over these runs. The fifth finds 4, which is more than 3,
  // and reports instead of opening.
  for (let attempt = 1; attempt <= 4; attempt++) {
    const run = startPlayer();
    run.start([toEntry('endless')]);
    await isPlaying(run);
  }
  startPlayer().start([toEntry('endless')]);
  await clock.until(() => results.length > 0);
  expect([opened.length, results]).toEqual([4, [['endless', 'Crashed more than 3 times!']]]);
});

it('forgets the actions and the list of a run that is stopped', async () => {
  const { clock, opened, startPlayer, isPlaying } = prepare();
  const run = startPlayer();
  run.start([toEntry('endless'), toEntry('blank')]);
  await isPlaying(run);
  run.stop();
  expect(clock.waitingTimers).toBe(0);
  run.start([toEntry('early')]);
  await isPlaying(run);
  // "blank" was still in the list when the run stopped, and must not be opened.
  expect(opened.slice(1)).toEqual(['/player?quillon=true&scenario=early&id=xp']);
});
