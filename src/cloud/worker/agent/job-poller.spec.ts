import { vi } from 'vitest';
import type { AgentJob } from '../../../core/cloud/agent-job';
import { PlayerEnvironment } from '../../../core/environment/player-environment';
import { JobPoller } from './job-poller';
import type { MonitoringLink } from './monitoring-link';

it('leaves cleared jobs out that come in the late reply to an overtaken first poll', async () => {
  const play = { JobId: 'play', Command: 'PLAY', CreationDate: '2026-03-02T10:00:00' };
  const clearance = { JobId: 'clear', Command: 'CLEAR_JOBS', CreationDate: '2026-03-02T10:01:00' };
  const reply = (...Jobs: object[]) => Response.json({ GetResult: { Jobs } });
  let deliverLate!: (reply: Response) => void;
  const late = new Promise<Response>((resolve) => (deliverLate = resolve));
  const replies = [late, reply(play), reply(clearance), reply()];
  const link = {
    environment: PlayerEnvironment.Production,
    isReady: async () => true,
    describeSender: () => ({}),
    post: async () => replies.shift(),
  } as unknown as MonitoringLink;
  const takeJobs = vi.fn<(jobs: AgentJob[]) => void>();
  const controller = new AbortController();
  const listener = { takeJobs, needsPollingFast: () => false };
  const poller = new JobPoller(link, listener, controller.signal);
  poller.start();
  poller.start();
  await vi.waitFor(() => expect(takeJobs).toHaveBeenCalledTimes(2));
  deliverLate(reply(play));
  await vi.waitFor(() => expect(takeJobs.mock.calls.length).toBeGreaterThan(2));
  controller.abort();
  const commands = takeJobs.mock.calls.flatMap(([jobs]) => jobs.map(({ command }) => command));
  expect(commands).toEqual(['CLEAR_JOBS']);
});
