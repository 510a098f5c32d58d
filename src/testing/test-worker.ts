import { onTestFinished } from 'vitest';
import { AgentWorkerHost, type WorkerService } from '../cloud/worker/agent-worker-host';
import { ApiTokenHub } from '../cloud/worker/api-token';
import { createPlayerServices, type PushEvent } from '../cloud/worker/player-services';
import { AgentActionType } from '../core/cloud/agent-action-type';
import { AgentWorkerClient } from '../core/cloud/agent-worker-client';
import {
  PlayerAgentWorkerEventType,
  type AgentWorkerMessage,
  type AgentWorkerRequest,
  type PushedEvents,
  type PushedEventType,
} from '../core/cloud/agent-worker-messages';
import { EnvironmentService } from '../core/environment/environment-service';
import { PlayerEnvironment } from '../core/environment/player-environment';
import { DatabaseService } from '../core/storage/database-service';
import { observeCalls, watchRealWork } from './real-work';
import { useDevice } from './stand-ins/device';
import { finishTasks, type TestClock } from './test-clock';

/** The page keeps the first worker that it is given, so the workers of all tests stand behind this one. */
const pageEnd = Object.assign(new EventTarget(), {
  workerEnd: undefined as EventTarget | undefined,
  postMessage(request: AgentWorkerRequest): void {
    // Here page and worker have one logger, which belongs to the test.
    if (request.data.action !== AgentActionType.InitializeEnvironment) {
      deliver(request, pageEnd.workerEnd);
    }
  },
});

/**
 * The cloud worker inside the test's page, under the test clock, and behind the real `AgentWorkerClient`.
 * Start it after whatever answers `fetch`. When the test ends, it stops and its databases are emptied.
 */
export class TestWorker {
  /** What the worker has told the page on its own. */
  readonly pushed: PushedEvents[PushedEventType][] = [];
  /** Waits until everything is done that needs no time to pass. */
  readonly settle = watchRealWork();

  private readonly timers = new Set<number>();

  private constructor(
    private readonly clock: TestClock,
    private readonly createServices: (push: PushEvent) => WorkerService[],
  ) {}

  static start(clock: TestClock, createServices = createPlayerServices): TestWorker {
    if (!EnvironmentService.applicationKind) {
      useDevice();
    }
    AgentWorkerClient.createWorker = () => pageEnd as unknown as Worker;
    const worker = new TestWorker(clock, createServices);
    for (const name of ['setTimeout', 'setInterval']) {
      observeCalls(globalThis, name, (timer) => worker.timers.add(timer as number));
    }
    dropAnswersToStoppedWorkers();
    onTestFinished(async () => {
      await worker.stop();
      await clearDatabases();
    });
    worker.run();
    return worker;
  }

  /** Sends a request as the page does, and gives its result. */
  ask<Result = unknown>(
    action: AgentActionType,
    params?: object,
    environment = EnvironmentService.environment,
  ): Promise<Result | undefined> {
    return AgentWorkerClient.sendRequestToWorker<Result>({ action, environment, params });
  }

  /** Lets time pass. Each timer finds the work of the one before it done. */
  advance(milliseconds: number): Promise<void> {
    return this.clock.advance(milliseconds, this.settle);
  }

  /**
   * A fresh worker over the same databases, as after a power cut: all timers set since the start are
   * gone, the page's too, and no request under way is ever answered.
   */
  async restart(): Promise<void> {
    await this.stop();
    this.run();
  }

  private run(): void {
    const workerEnd = new EventTarget();
    const postMessage = (message: AgentWorkerMessage) => {
      if (message.eventType !== PlayerAgentWorkerEventType.RequestResponse) {
        this.pushed.push(structuredClone(message));
      }
      deliver(message, pageEnd);
    };
    const addEventListener = (type: string, listener: unknown) => {
      workerEnd.addEventListener(type, listener as EventListener);
    };
    pageEnd.workerEnd = workerEnd;
    const services = this.createServices(postMessage);
    new AgentWorkerHost({ addEventListener, postMessage }, services).listen();
  }

  private async stop(): Promise<void> {
    await this.settle();
    pageEnd.workerEnd = undefined;
    this.timers.forEach((timer) => clearTimeout(timer));
    this.timers.clear();
    ApiTokenHub['consumers'] = [];
    ApiTokenHub.apiToken = ApiTokenHub.environment = undefined;
  }
}

/** As between threads: a copy, in a later task. */
function deliver(message: unknown, receiver: EventTarget | undefined): void {
  const data = structuredClone(message);
  void finishTasks().then(() => receiver?.dispatchEvent(new MessageEvent('message', { data })));
}

function dropAnswersToStoppedWorkers(): void {
  const { fetch } = globalThis;
  globalThis.fetch = async (input, init) => {
    const { workerEnd } = pageEnd;
    const answer = fetch(input, init);
    await Promise.allSettled([answer]);
    return workerEnd === pageEnd.workerEnd ? answer : new Promise(() => undefined);
  };
  onTestFinished(() => {
    globalThis.fetch = fetch;
  });
}

async function clearDatabases(): Promise<void> {
  for (const environment of Object.values(PlayerEnvironment)) {
    const databases = { ...DatabaseService.getSegregatedDatabases(environment) };
    const tables = Object.values(databases).flatMap((database) => database.tables);
    await Promise.all(tables.map((table) => table.clear()));
  }
}
