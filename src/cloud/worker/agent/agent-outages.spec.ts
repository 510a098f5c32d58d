import type { Job } from '../../../../dev/cloud/services/monitoring-jobs';
import type { Trouble } from '../../../../dev/cloud/troubles';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { startAgentInWorker, useTimeZone } from '../../../testing/test-agent';
import { PlayerAgentClient } from '../../player-agent-client';

const minute = 60_000;
const hour = 60 * minute;

/** A job, when it is due by the test's own reckoning, and when the page was at it. */
interface Plan {
  job: Job;
  occurrences: number[];
  duration: number;
  runs: { start: number; end: number }[];
}

/**
 * A 'power cut' stops the worker itself. With the other troubles the agent goes on running and
 * only its service fails.
 */
interface Outage {
  trouble: Trouble | 'power cut';
  duration: number;
  /** It begins 40 minutes later. */
  startHour?: number;
}

/** By the day on which it begins. The clocks go back in the night to the 25th. */
const outages = new Map<number, Outage>([
  [21, { trouble: 'refuse', duration: 7 * minute }],
  [22, { trouble: { status: 503 }, duration: 2 * hour }],
  [23, { trouble: 'silence', duration: hour }],
  [24, { trouble: 'refuse', duration: 5 * hour, startHour: 22 }],
  [25, { trouble: { status: 401 }, duration: 90 * minute }],
  [26, { trouble: 'power cut', duration: 26 * hour }],
  // While the job of 8:00 runs.
  [28, { trouble: 'power cut', duration: 40 * minute, startHour: 8 }],
  [29, { trouble: 'power cut', duration: 3 * minute }],
]);

/**
 * Gives local time in milliseconds, so it depends on the time zone set at the start of the test.
 */
const october = (date: number, hours = 0, minutes = 0) =>
  new Date(2026, 9, date, hours, minutes).getTime();

it('runs or reports every occurrence across all outages, and none twice', async () => {
  await useTimeZone('Europe/Paris');
  const first = october(20);
  const last = october(31, 0, 10);
  const agent = await startAgentInWorker(new Date(first));
  const { clock, cloud, worker, monitoring, page } = agent;
  const advanceTo = (time: number) => worker.advance(time - clock.now);
  cloud.keepsRequests = false;
  monitoring.jobs.add('POLLING_SLOW', String(15 * minute));

  const plans = new Map<string, Plan>();
  const plan = (
    occurrences: number[],
    duration: number,
    Schedule: Job['Schedule'],
    Priority = 5,
  ) => {
    const job = monitoring.jobs.add('PLAY', '', { Schedule, Priority });
    // Keyed in lower case, since the ids of the jobs that reach `carryOut` are looked up here as
    // they come.
    plans.set(job.JobId.toLowerCase(), { job, occurrences, duration, runs: [] });
    return plans.get(job.JobId.toLowerCase())!;
  };
  page.carryOut = ({ jobId }) => {
    const { runs, duration } = plans.get(jobId)!;
    // `end` is provisional until the service has taken the event. During an outage the real end
    // can be much later than `duration` says.
    const run = { start: clock.now, end: clock.now + duration };
    runs.push(run);
    setTimeout(() => {
      // The run lasts until the service has its end, or has been given up on.
      void PlayerAgentClient.sendEvent({ eventName: 'playingExperience' }).then(
        () => (run.end = clock.now),
      );
    }, duration);
  };
  // Covers the 20th to the 30th. The 2:30 of the 25th exists twice, and `Date` gives the earlier
  // one, in summer time.
  const daily = (hours: number, minutes: number) =>
    Array.from({ length: 11 }, (_, index) => october(20 + index, hours, minutes));
  // Eleven days hold 265 hours here because of the clock change, so the last step is the 31st at
  // 0:00.
  const hours = Array.from({ length: 11 * 24 + 1 }, (_, index) => first + (index + 1) * hour);
  const StartDate = '2026-10-20T00:10:00';
  const night = plan(daily(2, 30), 0, { StartDate, Cron: '0 30 2 * * ?' });
  const hourly = plan(hours, 20_000, { StartDate, Cron: '0 * * * *' });
  // Keeps the page busy until 9:10, past two due times of the hourly job.
  plan(daily(8, 0), 70 * minute, { StartDate, Cron: '0 8 * * *' }, 1);

  const database = DatabaseService.agentDB(EnvironmentService.environment);
  const takeStock = async () => [
    clock.waitingTimers,
    await database.jobs.count(),
    await database.events.count(),
  ];
  // One quiet day has passed by now. The final count is taken at 0:10 as well, so both see the
  // agent at the same point of its day.
  await advanceTo(october(21, 0, 10));
  const quietStock = await takeStock();

  const unscheduled: Plan[] = [];
  for (let date = 21; date <= 29; date++) {
    // The power cut of the 26th lasts until 12:40 on the 27th, so the 27th is skipped. It has no
    // entry in `outages`, and the lookup below relies on that.
    if (clock.now > october(date, 7)) continue;
    await advanceTo(october(date, 7));
    const tomorrow = `2026-10-${date + 1}T12:15:00`;
    // Added a day ahead, so that the agent can know the job before an outage begins. The one for
    // the 27th at 12:15 falls into the power cut and can only be answered by a report.
    plan([october(date + 1, 12, 15)], minute, { StartDate: tomorrow });
    // Has no due time, and must run exactly once whatever the outage of that day.
    unscheduled.push(plan([], 2 * minute, null));
    const { trouble, duration, startHour = 10 } = outages.get(date)!;
    // On the 24th this is 22:40. Five hours later the clocks have gone back, so that outage ends
    // at 2:40 and covers the first 2:30.
    await advanceTo(october(date, startHour, 40));
    if (trouble === 'power cut') {
      await worker.restart();
      await worker.advance(duration);
      await agent.restart();
    } else {
      cloud.fail(trouble);
      await worker.advance(duration / 2);
      // Restarts the agent at 1:10 with the service still refusing, so it has to reach the job of
      // 2:30 with what it has stored.
      if (date === 24) await agent.restart();
      await worker.advance(duration / 2);
      cloud.recover();
    }
  }
  await advanceTo(last);

  const codes = new Set<number>();
  for (const { job, occurrences, runs } of plans.values()) {
    if (!job.Schedule) continue;
    const reports = monitoring.eventsOf(job).filter(({ EventCode }) => EventCode !== 0);
    reports.forEach(({ EventCode }) => codes.add(EventCode));
    // The remaining reports name the due time they stand for. `Z` is added because the text would
    // otherwise be parsed as Paris time.
    const missed = reports
      .filter(({ EventCode }) => EventCode !== 11015)
      .map(({ UtcTime }) => Date.parse(`${UtcTime}Z`));
    const starts = runs.map(({ start }) => start);
    const answered = [...starts, ...missed];
    // Nothing may run or be reported at a time that was not due, not even a little late.
    expect(answered.filter((time) => !occurrences.includes(time))).toEqual([]);
    // Duplicates show as a difference between set and list.
    expect(new Set(answered).size).toBe(answered.length);
    // A report stands for all that follows it until the job runs again.
    let isInGap = false;
    // Walks the due times in order, as the gap state carries over from one to the next. A report
    // opens a gap and a run that starts on a due time closes it. Outside a gap, a time must lie
    // within a run, both ends included.
    const lost = occurrences.filter((time) => {
      isInGap = missed.includes(time) || (isInGap && !starts.includes(time));
      return !isInGap && !runs.some(({ start, end }) => start <= time && time <= end);
    });
    // Turned into dates so that a failure shows readable times.
    expect(lost.map((time) => new Date(time))).toEqual([]);
  }
  expect([...codes].sort()).toEqual([11001, 11002, 11015]);
  expect(unscheduled.map(({ runs }) => runs.length)).toEqual(unscheduled.map(() => 1));
  // Only a power cut and the job at 8:00 keep these from running.
  expect(night.runs).toHaveLength(10);
  // Sets a floor of 211 runs out of 265 due times, so that reports cannot replace runs at will.
  expect(hourly.runs.length).toBeGreaterThan(210);
  expect(await takeStock()).toEqual(quietStock);
});
