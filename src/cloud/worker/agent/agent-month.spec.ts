import type { Job } from '../../../../dev/cloud/services/monitoring-jobs';
import type { Trouble } from '../../../../dev/cloud/troubles';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { startAgentInWorker, useTimeZone } from '../../../testing/test-agent';
import { PlayerAgentClient } from '../../player-agent-client';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

/** A job, when it is due by the test's own reckoning, and when the page was at it. */
interface Plan {
  job: Job;
  occurrences: number[];
  /**
   * Time in milliseconds from the start until the page reports that it is playing.
   */
  duration: number;
  runs: { start: number; end: number }[];
}

/** By the day on which it begins. The clocks go back in the night to the 25th. */
const outages = new Map<number, [Trouble | 'power cut', number]>([
  [3, ['refuse', 7 * minute]],
  [5, [{ status: 503 }, 5 * hour]],
  [7, ['power cut', 3 * minute]],
  [9, ['refuse', 3 * day]],
  [14, ['silence', 3 * hour]],
  [16, ['power cut', 2 * day]],
  [20, [{ status: 401 }, 90 * minute]],
  [22, ['power cut', 5 * hour]],
  [24, ['refuse', day]],
  [27, ['power cut', 40 * minute]],
]);

/**
 * Months count from zero, so 9 is October. The time is local, so the time zone must be set first.
 * Day 32 rolls over: `october(32, 0, 10)` is 1 November, 0:10.
 */
const october = (date: number, hours = 0, minutes = 0) =>
  new Date(2026, 9, date, hours, minutes).getTime();

it('runs or reports every occurrence of a month, and none twice', async () => {
  await useTimeZone('Europe/Paris');
  const first = october(1);
  const last = october(32, 0, 10);
  const agent = await startAgentInWorker(new Date(first));
  const { clock, cloud, worker, monitoring, page } = agent;
  const advanceTo = (time: number) => worker.advance(time - clock.now);
  cloud.keepsRequests = false;
  monitoring.jobs.add('POLLING_SLOW', String(5 * minute));

  const plans = new Map<string, Plan>();
  const plan = (
    occurrences: number[],
    duration: number,
    Schedule: Job['Schedule'],
    Priority = 5,
  ) => {
    const job = monitoring.jobs.add('PLAY', '', { Schedule, Priority });
    // `carryOut` finds the plan by the job id that the agent hands to the page, which is in lower
    // case.
    plans.set(job.JobId.toLowerCase(), { job, occurrences, duration, runs: [] });
    return plans.get(job.JobId.toLowerCase())!;
  };
  page.carryOut = ({ jobId }) => {
    const { runs, duration } = plans.get(jobId)!;
    // The end is at first the planned one, and moves to the real one once `sendEvent` completes.
    const run = { start: clock.now, end: clock.now + duration };
    runs.push(run);
    setTimeout(() => {
      // The run lasts until the service has its end, or has been given up on.
      void PlayerAgentClient.sendEvent({ eventName: 'playingExperience' }).then(
        () => (run.end = clock.now),
      );
    }, duration);
  };
  // Built from wall clock times, so the distance between two days may be 25 hours. On the 25th
  // 2:30 comes twice, and `Date` takes the first.
  const daily = (hours: number, minutes: number) =>
    Array.from({ length: 31 }, (_, index) => october(index + 1, hours, minutes));
  // The extra hour comes from the clocks going back: 31 * 24 + 1 = 745 steps lead from 1 October,
  // 1:00, to 1 November, 0:00.
  const hours = Array.from({ length: 31 * 24 + 1 }, (_, index) => first + (index + 1) * hour);
  const StartDate = '2026-10-01T00:10:00';
  const night = plan(daily(2, 30), 0, { StartDate, Cron: '0 30 2 * * ?' });
  const hourly = plan(hours, 20_000, { StartDate, Cron: '0 * * * *' });
  // Runs from 8:00 to 9:10 and so collides with the hourly job at 8:00 and 9:00.
  plan(daily(8, 0), 70 * minute, { StartDate, Cron: '0 8 * * *' }, 1);

  const database = DatabaseService.agentDB(EnvironmentService.environment);
  const takeStock = async () => [
    clock.waitingTimers,
    await database.jobs.count(),
    await database.events.count(),
  ];
  // Taken at 0:10 after a day without outages, and compared with the same time of day at the end,
  // so that a leftover timer or record shows.
  await advanceTo(october(2, 0, 10));
  const quietStock = await takeStock();

  const unscheduled: Plan[] = [];
  for (let date = 2; date <= 30; date++) {
    // Skips days that an outage has swallowed. The one of the 9th ends on the 12th at 10:40, so
    // the loop goes on with the 13th.
    if (clock.now > october(date, 7)) continue;
    await advanceTo(october(date, 7));
    const tomorrow = `2026-10-${String(date + 1).padStart(2, '0')}T12:15:00`;
    plan([october(date + 1, 12, 15)], minute, { StartDate: tomorrow });
    // Without a schedule there is no due time to compare. Such a job must simply run once, which
    // is checked after the loop over the plans.
    unscheduled.push(plan([], 2 * minute, null));
    await advanceTo(october(date, date === 27 ? 8 : 10, 40));
    const [trouble, duration = 0] = outages.get(date) ?? [];
    if (trouble === 'power cut') {
      // The worker goes down first, then time passes with no agent, and only then does the agent
      // come back.
      await worker.restart();
      await worker.advance(duration);
      await agent.restart();
    } else if (trouble) {
      cloud.fail(trouble);
      await worker.advance(duration / 2);
      // Halfway through its three days the agent has to start while the service still refuses.
      if (date === 9) await agent.restart();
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
    // Events with code 11015 are not counted as answers for a due time. `UtcTime` has no zone mark
    // and would be read as local time without the added `Z`.
    const missed = reports
      .filter(({ EventCode }) => EventCode !== 11015)
      .map(({ UtcTime }) => Date.parse(`${UtcTime}Z`));
    const starts = runs.map(({ start }) => start);
    const answered = [...starts, ...missed];
    // Runs and reports must carry exact due times. A run that starts late fails here.
    expect(answered.filter((time) => !occurrences.includes(time))).toEqual([]);
    // A time that was both run and reported, or run twice, makes the set smaller than the list.
    expect(new Set(answered).size).toBe(answered.length);
    // A report stands for all that follows it until the job runs again.
    let isInGap = false;
    // With a report for 11:00 and the next run at 14:00, the times 12:00 and 13:00 count as
    // reported. From 14:00 on, each time needs an answer again. A time that falls within a run of
    // the same job is not lost either.
    const lost = occurrences.filter((time) => {
      isInGap = missed.includes(time) || (isInGap && !starts.includes(time));
      return !isInGap && !runs.some(({ start, end }) => start <= time && time <= end);
    });
    expect(lost.map((time) => new Date(time))).toEqual([]);
  }
  expect([...codes].sort()).toEqual([11001, 11002, 11015]);
  expect(unscheduled.map(({ runs }) => runs.length)).toEqual(unscheduled.map(() => 1));
  // Only two power cuts and the job at 8:00 keep these from running.
  expect(night.runs).toHaveLength(29);
  // Of 745 hours more than 620 must really run, so reporting everything as missed would not pass.
  expect(hourly.runs.length).toBeGreaterThan(620);
  expect(await takeStock()).toEqual(quietStock);
}, 600_000);
