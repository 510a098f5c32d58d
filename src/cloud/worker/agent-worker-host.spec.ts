import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../core/cloud/agent-worker-messages';
import { EnvironmentService } from '../../core/environment/environment-service';
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { recordLog } from '../../testing/recorded-log';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { TestClock } from '../../testing/test-clock';
import { TestWorker } from '../../testing/test-worker';
import { ApiTokenConsumer, ApiTokenHub, type ApiToken } from './api-token';
import { cloudFetch } from './cloud-fetch';

const { ListJobs } = AgentActionType;

class Probe extends ApiTokenConsumer {
  readonly heard: ApiToken[] = [];
  work: () => Promise<unknown> = async () => undefined;

  canHandleRequest({ action }: AgentRequest): boolean {
    return action === ListJobs;
  }

  processAgentRequest(): Promise<unknown> {
    return this.work();
  }

  protected override handleApiTokenChanged(token: ApiToken): void {
    this.heard.push(token);
  }
}

function start() {
  const clock = TestClock.install();
  const server = useWebServer();
  const probes: Probe[] = [];
  // The factory makes a new probe on each call and hands over the newest alone. `probes[0]` is
  // read right after, so it must have run once by the time `TestWorker.start` returns.
  const worker = TestWorker.start(clock, () => {
    probes.push(new Probe());
    return probes.slice(-1);
  });
  return { clock, server, worker, probe: probes[0] };
}

const setToken = (token: ApiToken) =>
  ApiTokenHub.setApiToken(token, EnvironmentService.environment);

it('answers with dates as dates, failures as text, and an empty record for an unknown request', async () => {
  const log = recordLog();
  const { worker, probe } = start();
  const date = new Date();
  // An expected failure resolves with a record. Its `exception` arrives as text, while the date
  // beside it stays a `Date`.
  probe.work = async () => ({ ok: false, date, exception: new TypeError('no line') });
  expect(await worker.ask(ListJobs)).toEqual({ ok: false, date, exception: 'TypeError: no line' });
  // No service takes action 99, so the host answers with an empty record and no error.
  expect(await worker.ask(99 as AgentActionType)).toEqual({});

  // A rejection takes the other path: the answer carries an error text in place of a result, and
  // the failure is logged.
  probe.work = () => Promise.reject(new Error('broken'));
  await expect(worker.ask(ListJobs)).rejects.toBe('Error: broken');
  expect(log.at(-1)?.args[0]).toBe('Error handling request');
});

it('lets requests wait for an unknown token, and not for one that is known to be missing', async () => {
  const { worker, probe } = start();
  // `catch(String)` is attached at once, so the rejection is handled while the clock is still
  // being moved.
  const limited = probe.waitApiToken(1000).catch(String);
  const patient = probe.waitApiToken();
  await worker.advance(1000);
  expect(await limited).toContain('Api Token wait timeout');
  // Null is an answer too: it ends the wait of `patient`, and the later wait completes without a
  // further token.
  setToken(null);
  setToken(null);
  await patient;
  await probe.waitApiToken();

  // From here on a known null no longer satisfies a new wait, which then lasts an hour without
  // being released.
  ApiTokenHub.allowConsumerWaitingToken();
  const released = vi.fn();
  void probe.waitApiToken().then(released);
  await worker.advance(3_600_000);
  expect(released).not.toHaveBeenCalled();
  setToken(null);
  setToken('key');
  await worker.settle();
  expect(released).toHaveBeenCalled();
  // Four calls set a token but three are heard, so a repeated null is not passed on each time.
  expect(probe.heard).toEqual([null, null, 'key']);
});

it('shows a token to no other environment than its own', () => {
  const { probe } = start();
  ApiTokenHub.setApiToken('key', PlayerEnvironment.Production);
  expect(probe.getAuthorization(PlayerEnvironment.Production).authorization).toBe('Bearer key');
  expect(probe.getAuthorization(PlayerEnvironment.Integration).authorization).toBe('Bearer null');
});

it('gives a silent server up after five minutes, unless a restart came first', async () => {
  const { clock, server, worker } = start();
  // This promise never settles, so nothing but the time limit can end the request.
  server.files['https://cloud.test/'] = () => new Promise(() => undefined);
  const fail = vi.fn();
  cloudFetch('https://cloud.test/').catch(fail);
  // 299,999 ms and 1 ms make 300,000 ms, five minutes, which pins the limit to the millisecond.
  await worker.advance(299_999);
  expect(fail).not.toHaveBeenCalled();
  await worker.advance(1);
  expect(fail).toHaveBeenCalledOnce();

  cloudFetch('https://cloud.test/').catch(fail);
  await worker.restart();
  expect(clock.waitingTimers).toBe(0);
});

it('hands on an answer without body', async () => {
  const { server } = start();
  // `Response` refuses a body with status 204, so null is required here.
  server.files['https://cloud.test/'] = () => new Response(null, { status: 204 });
  expect((await cloudFetch('https://cloud.test/')).status).toBe(204);
});
