import { recordLog } from '../../../testing/recorded-log';
import { useTimeZone } from '../../../testing/test-agent';
import { JobConverter } from './job-converter';
import { findMissedOccurrence, getJobNextDate } from './job-schedule';

const now = Date.parse('2026-03-02T10:00:00Z');

function createJob(Schedule: object) {
  return JobConverter.convertJobFromVexa({ JobId: 'J', Command: 'PLAY', Schedule });
}

beforeEach(() => useTimeZone('Europe/Paris'));

it.each([
  [{ Cron: '0 0 8 * * ? 2030' }, '2026-03-03T07:00'],
  [{ Cron: '0 8 * * *', DateReference: 'UTC' }, '2026-03-03T08:00'],
  [{ Cron: '0 * * * *' }, '2026-03-02T10:00'],
  [{ Cron: '0 8 * * *', StartDate: '2026-04-01T08:00:00' }, '2026-04-01T06:00'],
  [{ Cron: '0 8 * * *', EndDate: '2026-03-03T08:00:00' }, '2026-03-03T07:00'],
  [{ Cron: '0 8 * * *', EndDate: '2026-03-03T07:59:59' }, undefined],
  [{ Cron: '0 0 8 15W * ?' }, undefined],
  [{ Cron: '', StartDate: '2026-03-05T12:00:00', DateReference: 'UTC' }, '2026-03-05T12:00'],
  [{ StartDate: '2026-03-02T10:59:59' }, undefined],
  [{ Cron: '0 8 * * *', StartDate: 'soon' }, undefined],
  [{ StartDate: null, EndDate: '', Cron: '', DateReference: 'UTC' }, '2026-03-02T10:00'],
])('finds the next date of %j', (schedule, date) => {
  recordLog();
  expect(getJobNextDate(createJob(schedule), now)?.toISOString().slice(0, 16)).toBe(date);
});

it.each(['2026-03-28T22:00Z', '2026-10-24T22:00Z'])(
  'is due at 02:30 once in the night of %s, and every hour hourly',
  (evening) => {
    const countDates = (Cron: string) => {
      const times = Array.from({ length: 96 }, (_, poll) => Date.parse(evening) + poll * 300_000);
      const dates = times.map((time) => getJobNextDate(createJob({ Cron }), time)!.getTime());
      return new Set(dates.filter((date) => date <= times.at(-1)!)).size;
    };
    expect([countDates('30 2 * * *'), countDates('0 * * * *')]).toEqual([1, 8]);
  },
);

it('can miss the occurrence that falls on the start date', () => {
  const job = createJob({ Cron: '0 8 * * *', StartDate: '2026-03-02T08:00:00' });
  expect(findMissedOccurrence(job, now)).toEqual(new Date('2026-03-02T07:00Z'));
});
