import { useDevice } from '../../testing/stand-ins/device';
import { PlayerEnvironment } from '../environment/player-environment';
import { AgentActionType } from './agent-action-type';
import { AgentWorkerClient } from './agent-worker-client';
import {
  PlayerAgentWorkerEventType,
  type AgentRequest,
  type AgentWorkerRequest,
} from './agent-worker-messages';

class FakeWorker extends EventTarget {
  readonly posted: AgentWorkerRequest[] = [];
  isTerminated = false;

  postMessage(message: AgentWorkerRequest): void {
    this.posted.push(message);
  }

  terminate(): void {
    this.isTerminated = true;
  }

  say(data: unknown): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }

  answer(request: AgentWorkerRequest | undefined, answer: object): void {
    this.say({
      eventType: PlayerAgentWorkerEventType.RequestResponse,
      requestId: request?.requestId,
      ...answer,
    });
  }
}

const request: AgentRequest = {
  action: AgentActionType.GetSettings,
  environment: PlayerEnvironment.Integration,
  params: { platform: 'web' },
};

const workers: FakeWorker[] = [];

// The client keeps its worker, so these tests share one from the first that starts.
beforeEach(() => {
  useDevice();
  AgentWorkerClient.createWorker = () => {
    const worker = new FakeWorker();
    workers.push(worker);
    return worker as unknown as Worker;
  };
});

/** A request that the worker has received, and what becomes of it. */
function send(): {
  worker: FakeWorker;
  message: AgentWorkerRequest | undefined;
  end: Promise<unknown>;
} {
  const end = AgentWorkerClient.sendRequestToWorker(request).catch((error: unknown) => ({ error }));
  const worker = workers.at(-1) as FakeWorker;
  return { worker, message: worker.posted.at(-1), end };
}

it('fails what waits for a worker that can’t start, and then tries a new one', async () => {
  const first = send();
  expect(first.worker.posted).toMatchObject([
    { requestId: 1, data: { action: AgentActionType.InitializeEnvironment } },
    { requestId: 2, data: request },
  ]);
  first.worker.dispatchEvent(new ErrorEvent('error'));

  expect(await first.end).toEqual({ error: 'Cloud worker could not be started.' });
  expect(first.worker.isTerminated).toBe(true);

  const second = send();
  expect(workers).toHaveLength(2);
  expect(second.worker.posted.map(({ data }) => data.action)).toEqual([
    AgentActionType.InitializeEnvironment,
    AgentActionType.GetSettings,
  ]);
  first.worker.dispatchEvent(new ErrorEvent('error'));
  second.worker.answer(second.worker.posted[0], {});
  second.worker.dispatchEvent(new ErrorEvent('error', { message: 'a later fault' }));
  second.worker.answer(second.message, { result: 'settings' });

  expect(await second.end).toBe('settings');
  expect(second.worker.isTerminated).toBe(false);
});

it('gives every request its own answer, in whatever order they come', async () => {
  const first = send();
  const second = send();
  first.worker.answer(second.message, { error: 'refused' });
  first.worker.answer(second.message, { result: 'too late' });
  first.worker.answer(first.message, { result: { ok: true } });

  expect(await Promise.all([first.end, second.end])).toEqual([{ ok: true }, { error: 'refused' }]);
  expect(await AgentWorkerClient.sendRequestToWorker(request, false)).toBeUndefined();
});

it('hands what the worker tells to the listeners of its kind', async () => {
  const heard: string[] = [];
  const first = () => heard.push('first');
  const second = () => heard.push('second');
  const { worker, message, end } = send();
  AgentWorkerClient.addEventListener(PlayerAgentWorkerEventType.EmailSent, first);
  AgentWorkerClient.addEventListener(PlayerAgentWorkerEventType.EmailSent, second);

  worker.say({ eventType: PlayerAgentWorkerEventType.EmailSent });
  worker.say({ eventType: PlayerAgentWorkerEventType.ExperienceAccessUpdated, result: {} });
  worker.say(null);
  AgentWorkerClient.removeEventListener(PlayerAgentWorkerEventType.EmailSent, first);
  worker.say({ eventType: PlayerAgentWorkerEventType.EmailSent });
  AgentWorkerClient.removeEventListener(PlayerAgentWorkerEventType.EmailSent, second);

  expect(heard).toEqual(['first', 'second', 'second']);
  worker.answer(message, {});
  await end;
});
