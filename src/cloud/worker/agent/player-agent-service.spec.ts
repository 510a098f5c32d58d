import { staffAccount } from '../../../../dev/cloud/services/accounts';
import type { Trouble } from '../../../../dev/cloud/troubles';
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { startAgentInWorker, useTimeZone } from '../../../testing/test-agent';
import { PlayerAgentClient } from '../../player-agent-client';

const poll = 30_000;
const minute = 60_000;
const database = () => DatabaseService.agentDB(EnvironmentService.environment);
const received = 'jobSentToPlayer scheduled';

/** The test clock starts at 10:00. */
function at(time: string, Cron?: string) {
  return { Schedule: { StartDate: `2026-03-02T${time}`, Cron, DateReference: 'UTC' } };
}

async function start() {
  const agent = await startAgentInWorker();
  const commands = () => agent.page.requested.map(({ command }) => command);
  return { ...agent, jobs: agent.monitoring.jobs, commands };
}

describe('the queue', () => {
  it('is held by a job until its end, but not by one that has none', async () => {
    const { worker, jobs, commands, historyOf } = await start();
    jobs.add('STOP', '', { Priority: 3, JobType: 'USER' });
    const play = jobs.add('PLAY', 'id=X1', { Priority: 2 });
    jobs.add('SNAPSHOT', '', { Priority: 1, JobType: 'USER' });
    await worker.advance(5 * minute);
    expect(commands()).toEqual(['SNAPSHOT', 'PLAY']);
    await PlayerAgentClient.sendEvent({ eventName: 'playingExperience' });
    await worker.settle();
    expect(commands()).toEqual(['SNAPSHOT', 'PLAY', 'STOP']);
    expect(historyOf(play)).toEqual([received, 'playingExperience succeeded']);
  });

  it('runs the jobs of one instant by priority, and reports those that another held up', async () => {
    const { worker, jobs, commands, historyOf } = await start();
    const late = jobs.add('REBOOT', '', { ...at('10:10:00', '10 * * * *'), Priority: 3 });
    jobs.add('PLAY', '', { ...at('10:10:00'), Priority: 2 });
    jobs.add('LOGS', '', { ...at('10:10:00'), Priority: 1 });
    await worker.advance(20 * minute);
    expect(commands()).toEqual(['LOGS', 'PLAY']);
    expect(historyOf(late)).toEqual([received, 'playerError failed 11001']);
  });

  it.each(['1970-01-01T00:00:30Z', '2030-01-01T00:00:30Z'])(
    'neither loses a job nor reports a false failure after a start in %s',
    async (wrongDate) => {
      const { clock, worker, jobs, commands, historyOf, restart, device } = await start();
      const earlier = jobs.add('LOGS', '', at('10:00:00', '10 10 * * *'));
      const later = jobs.add('SNAPSHOT', '', at('10:00:00', '30 10 * * *'));
      await worker.advance(12 * minute);
      clock.setDate(new Date(wrongDate));
      await restart();
      await worker.advance(2 * minute);
      clock.setDate(new Date('2026-03-02T10:20:00Z'));
      await worker.ask(AgentActionType.RestoreSession, device);
      await worker.advance(12 * minute);
      expect(commands()).toEqual(['LOGS', 'SNAPSHOT']);
      if (wrongDate < '2026') {
        expect([earlier, later].map(historyOf)).toEqual([[received], [received]]);
      }
    },
  );

  it('goes on when the platform does not restart, and never reports that as a success', async () => {
    const { worker, jobs, commands, historyOf, restart } = await start();
    const reboot = jobs.add('REBOOT');
    jobs.add('PLAY');
    await worker.advance(poll + minute);
    expect(commands()).toEqual(['REBOOT', 'PLAY']);
    await restart();
    expect(historyOf(reboot)).toEqual([received]);
  });

  it('follows a new schedule and a deletion, also one in the reply that brings the job', async () => {
    const { worker, jobs, commands, historyOf } = await start();
    const moved = jobs.add('STOP', '', at('10:05:00'));
    const deleted = jobs.add('PLAY', '', at('10:06:00'));
    jobs.add('DELETE_JOB', `jobId=${deleted.JobId}`);
    jobs.add('DELETE_JOB', 'jobId=unknown');
    const broken = jobs.add('PLAY', '', at('10:00:00', 'every day'));
    await worker.advance(poll);
    jobs.reschedule(moved, at('10:20:00').Schedule);
    await worker.advance(19 * minute);
    expect(commands()).toEqual([]);
    await worker.advance(minute);
    expect(commands()).toEqual(['STOP']);
    expect(historyOf(moved)).toEqual([received, 'jobScheduleChanged scheduled']);
    expect(historyOf(deleted)).toEqual([received, 'jobDeleted deleted']);
    expect(historyOf(broken)).toEqual([received, 'playerError failed 11010']);
  });

  it('is cleared together with the running download', async () => {
    const { worker, jobs, page } = await start();
    const download = jobs.add('UPDATE_EXP');
    jobs.add('PLAY');
    await worker.advance(poll);
    jobs.add('CLEAR_JOBS');
    await worker.advance(poll);
    expect(page.requested.slice(1)).toMatchObject([
      { command: 'UPDATE_EXP_CANCEL', arguments: `jobid=${download.JobId.toLowerCase()}` },
    ]);
    expect(await database().jobs.count()).toBe(0);
  });

  it('keeps only what is newer than a clearance in the same reply', async () => {
    const { worker, jobs, commands, historyOf } = await start();
    const cleared = jobs.add('PLAY');
    jobs.add('STOP', '', { ...at('10:05:00'), CreationDate: '2026-03-02T10:00:01' });
    jobs.add('FULL_STATUS');
    jobs.add('CLEAR_JOBS');
    jobs.add('LOGS', '', at('10:06:00'));
    await worker.advance(10 * minute);
    expect(commands()).toEqual(['STOP', 'LOGS']);
    expect(historyOf(cleared)).toEqual([]);
  });

  it.each(['CLEAR_JOBS', 'DELETE_JOB'])(
    'learns of a %s from before a new start',
    async (command) => {
      const { worker, jobs, commands, signIn } = await start();
      const job = jobs.add('PLAY', '', at('10:05:00'));
      await worker.advance(poll);
      await worker.ask(AgentActionType.Logout);
      jobs.add(command, `jobId=${job.JobId}`);
      await signIn();
      await worker.advance(10 * minute);
      expect(commands()).toEqual([]);
    },
  );
});

it('ends a download neither for a visitor who plays nor for a late cancel of another job', async () => {
  const { worker, jobs, page, historyOf } = await start();
  const download = jobs.add('UPDATE_EXP', 'play=true');
  await worker.advance(poll);
  const cancel = { jobId: 'c', command: 'UPDATE_EXP_CANCEL', arguments: 'jobid=former' };
  const [job] = page.requested;
  await PlayerAgentClient.sendEvent({ eventName: 'playingExperience' });
  await PlayerAgentClient.sendEvent({
    eventName: 'jobCancelFailed',
    eventCode: 1,
    requestorJob: cancel,
  });
  await PlayerAgentClient.sendEvent({ eventName: 'pushExperienceSucceeded', jobContext: job });
  await PlayerAgentClient.sendEvent({ eventName: 'playingExperience' });
  expect(historyOf(download)).toEqual([
    received,
    'pushExperienceSucceeded',
    'playingExperience succeeded',
  ]);
});

it.each([
  ['RESTART', '', ['playerStarted succeeded']],
  ['REBOOT', '', ['playerStarted', 'rebootDeviceSucceeded succeeded']],
  ['UPDATE_PLAYER', 'url=a/1.2.3-4/p.zip', ['playerStarted', 'updatePlayerSucceeded succeeded']],
  ['UPDATE_PLAYER', 'url=a/1.2.4/p.zip', ['playerStarted', 'updatePlayerFailed failed -2']],
  ['PLAY', '', ['playerError failed 11015']],
])('ends %s %s at the next start, before the next job', async (command, values, events) => {
  const { worker, jobs, commands, historyOf, restart } = await start();
  const job = jobs.add(command, values);
  const next = jobs.add('UPDATE_EXP');
  await worker.advance(poll);
  await PlayerAgentClient.sendEvent({ eventName: 'rebootingDevice' });
  await worker.advance(5 * minute);
  await restart();
  await worker.advance(poll);
  expect(historyOf(job).slice(2)).toEqual(events);
  expect(historyOf(next)).toEqual([received]);
  expect(commands()).toEqual([command, 'UPDATE_EXP']);
});

it('polls fast for a minute when told, and keeps the intervals over a restart', async () => {
  const { cloud, worker, jobs, restart } = await start();
  const countPolls = async () => {
    const before = cloud.requestsTo('/getJobs').length;
    await worker.advance(minute - 1);
    return cloud.requestsTo('/getJobs').length - before;
  };
  jobs.add('POLLING_SLOW', '10000');
  jobs.add('POLLING_FAST', '2000');
  await worker.advance(poll);
  expect([await countPolls(), await countPolls()]).toEqual([29, 5]);
  jobs.add('POLLING_FAST', 'abc');
  await restart();
  expect(await countPolls()).toBe(29);
});

it('tells what plays in every full status, also one asked for before the token came', async () => {
  await useTimeZone('Asia/Kolkata');
  const { cloud, worker, monitoring, restart } = await start();
  cloud.fail('refuse');
  await restart();
  const lastOpeningDate = new Date();
  PlayerAgentClient.sendFullStatus({
    experienceId: 'X1',
    experienceName: 'É • 星',
    lastOpeningDate,
  });
  await worker.settle();
  cloud.recover();
  await worker.advance(minute);
  expect(monitoring.statuses.slice(1)).toMatchObject([
    { DeviceId: 'D1', ExperienceName: 'É • 星', UtcOffsetInMinutes: 330, UserId: 'user-demo' },
  ]);
});

describe('a logout', () => {
  it.each([true, false])('leaves no timer and no job (cloud in reach: %s)', async (isInReach) => {
    const { clock, cloud, worker, jobs, commands, historyOf, signIn, restart } = await start();
    cloud.tokens.lifetimes.api = 150;
    await restart();
    const current = jobs.add('UPDATE_EXP', '', at('10:01:00', '1 * * * *'));
    jobs.add('REBOOT', '', at('10:07:00'));
    jobs.add('PLAY', '', at('10:00:00', '8 * * * *'));
    await worker.advance(minute);
    cloud.fail(isInReach ? 'hold' : 'refuse');
    await worker.advance(isInReach ? poll : 4 * minute);
    jobs.add('STOP', '', { UserId: 'user-demo' });
    await worker.ask(AgentActionType.Logout);
    await worker.settle();
    cloud.recover();
    await worker.advance(1000);
    expect(clock.waitingTimers).toBe(0);
    expect(await database().jobs.count()).toBe(0);

    await signIn(staffAccount);
    await worker.advance(10 * minute);
    expect(commands()).toEqual(['UPDATE_EXP']);
    expect(historyOf(current)).toEqual([received, 'playerError failed 11015']);
  });

  it('cancels the next scheduled job, and a start that is still waiting', async () => {
    const { clock, cloud, worker, jobs, random, restart } = await start();
    jobs.add('REBOOT', '', at('13:00:00'));
    await worker.advance(poll);
    random.mockReturnValue(0.5);
    await restart();
    const { length } = cloud.requests;
    await worker.ask(AgentActionType.Logout);
    await worker.advance(minute);
    expect([clock.waitingTimers, cloud.requests.length]).toEqual([0, length]);
  });
});

describe('device events', () => {
  it('arrive exactly once across refusals, failures, expired tokens and restarts', async () => {
    const { cloud, worker, monitoring, restart } = await start();
    const troubles: [Trouble, string?][] = [
      ['refuse'],
      [{ status: 503 }],
      ['refuse', '/license/refresh'],
      ['silence'],
      ['portal'],
      [{ delay: 70_000 }, '/deviceEvents'],
    ];
    cloud.tokens.lifetimes.api = 90;
    await restart();
    for (let round = 0; round < 20; round++) {
      const [trouble, only] = troubles[round % troubles.length];
      cloud.fail(trouble, { only });
      for (let event = 0; event < 10; event++) {
        PlayerAgentClient.postEvent({ eventName: 'playerWarning', eventCode: round * 10 + event });
        await worker.advance(15_000);
      }
      // A reply that is on its way at a power cut rightly leads to a repeat.
      const cutsPower = round % 4 === 0 && only !== '/deviceEvents';
      cloud.recover();
      await (cutsPower ? restart() : worker.advance(2 * minute));
    }
    await worker.advance(30 * minute);
    const warnings = monitoring.events.filter(({ EventName }) => EventName === 'playerWarning');
    const codes = warnings.map(({ EventCode }) => EventCode).sort((a, b) => a - b);
    expect(codes).toEqual(Array.from({ length: 200 }, (_, code) => code));
    expect(await database().events.count()).toBe(0);
  });

  it('hold up no closing player, and are sent after its next start', async () => {
    const { cloud, worker, monitoring, restart } = await start();
    cloud.fail('silence', { times: 1 });
    const close = vi.fn();
    void PlayerAgentClient.sendPlayerStopped().then(close);
    await worker.advance(5000);
    expect(close).toHaveBeenCalled();
    await restart();
    await worker.advance(poll);
    expect(monitoring.events.at(-1)?.EventName).toBe('playerStopped');
  });

  it('are resent ten at a time', async () => {
    const { cloud, worker, log } = await start();
    cloud.fail('refuse', { times: 11 });
    for (let event = 0; event < 11; event++) {
      await PlayerAgentClient.sendEvent({ eventName: 'playerWarning' });
    }
    await worker.advance(3 * poll);
    const batches = cloud.requestsTo('/deviceEvents').slice(12);
    expect(batches.map(({ body }) => JSON.parse(body).length)).toEqual([10, 1]);
    expect(JSON.stringify(log)).toContain('All events from DB have been sent (11 events)');
  });

  it('hold up no others: a refused one is dropped, a failed one waits', async () => {
    const { cloud, worker, monitoring, log } = await start();
    cloud.fail('refuse', { times: 13 });
    for (let code = 0; code < 13; code++) {
      // The service takes no event without name.
      await PlayerAgentClient.sendEvent({
        eventName: code === 4 ? '' : 'playerWarning',
        eventCode: code,
      });
    }
    cloud.fail({ status: 500 }, { times: 1, only: '/deviceEvents' });
    await worker.advance(3 * poll);
    const codes = monitoring.events.slice(1).map(({ EventCode }) => EventCode);
    expect(codes).toEqual([10, 11, 12, 0, 1, 2, 3, 5, 6, 7, 8, 9]);
    expect(await database().events.count()).toBe(0);
    expect(JSON.stringify(log)).toContain('The monitoring service refuses an event:');
  });

  it('leave out what another page has sent meanwhile', async () => {
    const { cloud, worker } = await start();
    cloud.fail('refuse', { times: 2 });
    await PlayerAgentClient.sendEvent({ eventName: 'playerWarning', eventCode: 1 });
    await PlayerAgentClient.sendEvent({ eventName: 'playerWarning', eventCode: 2 });
    const { events } = database();
    const read = events.bulkGet.bind(events);
    const reading = vi.spyOn(events, 'bulkGet').mockImplementation((keys) => {
      return events.delete(keys[0] as number).then(() => read(keys));
    });
    onTestFinished(() => void reading.mockRestore());
    await worker.advance(poll);
    expect(JSON.parse(cloud.requestsTo('/deviceEvents').at(-1)!.body)).toMatchObject([
      { EventCode: 2 },
    ]);
  });
});
