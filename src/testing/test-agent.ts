/*
 * Sets up a signed-in worker whose agent has been initialized, and lets the test act as the page
 * that receives its jobs. A job event passes through one listener, which notes the job and hands
 * it to a function the test can replace. Starting and restarting share the same initialization. A
 * separate helper overrides the browser's time zone, and both undo their changes when the test
 * ends.
 */
import { onTestFinished, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import type { Job } from '../../dev/cloud/services/monitoring-jobs';
import { AgentActionType } from '../core/cloud/agent-action-type';
import type { AgentJob } from '../core/cloud/agent-job';
import { AgentWorkerClient } from '../core/cloud/agent-worker-client';
import { PlayerAgentWorkerEventType } from '../core/cloud/agent-worker-messages';
import { startSignedInWorker } from './signed-in-worker';

const { JobExecutionRequested } = PlayerAgentWorkerEventType;

/** The signed-in worker with its agent polling every 30 s. The test plays the page. */
export async function startAgentInWorker(start?: Date) {
  // Set before the worker starts, so that random numbers drawn on the page during the start are 0
  // too. A test can give other values through the returned spy.
  const random = vi.spyOn(Math, 'random').mockReturnValue(0);
  const signedIn = await startSignedInWorker(start);
  const { cloud, worker } = signedIn;
  const { monitoring } = cloud;
  monitoring.pollingInterval = undefined;
  const page = { requested: [] as AgentJob[], carryOut: (_job: AgentJob): unknown => undefined };
  const listener = ({ job }: { job: AgentJob }) => {
    // Noted first, so the job is listed even if carrying it out throws.
    page.requested.push(job);
    page.carryOut(job);
  };
  // Listens before the agent is initialized, so that a job requested during that step is not
  // missed.
  AgentWorkerClient.addEventListener(JobExecutionRequested, listener);
  onTestFinished(() => {
    random.mockRestore();
    AgentWorkerClient.removeEventListener(JobExecutionRequested, listener);
  });
  const initialize = async () => {
    const device = { DeviceKey: 'D1', DeviceName: 'Lobby', Application: 'K', Version: '1.2.3+4' };
    await worker.ask(AgentActionType.InitializeAgentWorker, device);
    await worker.advance(0);
  };
  await initialize();
  return {
    ...signedIn,
    monitoring,
    page,
    random,
    // Replaces the spread-in restart, because the agent has to be initialized again. Jobs
    // requested earlier stay in the list.
    restart: async () => {
      await signedIn.restart();
      await initialize();
    },
    /** What the service has heard of the job: the name of each event, with its status and code. */
    historyOf: (job: Job) =>
      monitoring
        .eventsOf(job)
        .map((event) => [event.EventName, event.JobExecutionStatus?.Name, event.EventCode])
        .map((parts) => parts.filter(Boolean).join(' ')),
  };
}

/** Moves the device there until the test ends. */
export async function useTimeZone(timezoneId: string): Promise<void> {
  const session = cdp() as { send(method: string, params: object): Promise<unknown> };
  await session.send('Emulation.setTimezoneOverride', { timezoneId });
  onTestFinished(async () => {
    await session.send('Emulation.setTimezoneOverride', { timezoneId: '' });
  });
}
