import { EnvironmentService, type ApplicationKind } from '../environment/environment-service';
import { LoggerService } from '../logging/logger-service';
import { ListenerList } from '../observation/listener-list';
import { SystemInfoService } from '../platform/system-info-service';
import { isPresent } from '../utils/is-present';
import { AgentActionType } from './agent-action-type';
import {
  PlayerAgentWorkerEventType,
  type AgentRequest,
  type AgentWorkerMessage,
  type AgentWorkerRequest,
  type PushedEvents,
  type PushedEventType,
  type RequestResponse,
} from './agent-worker-messages';

interface PendingRequest {
  resolve: (result: unknown) => void;
  reject: (error: string) => void;
}

const pendingRequests = new Map<number, PendingRequest>();
const listeners = new Map<PushedEventType, ListenerList<[never]>>();
let worker: Worker | undefined;
let isWorkerIntroduced = false;
let nextRequestId = 1;

/** The page's only way to the cloud: a worker that starts with the first request at the latest. */
export class AgentWorkerClient {
  /** Starts the worker's script. Installed by the start-up, before the first request. */
  static createWorker: (applicationKind: ApplicationKind) => Worker;

  /** Lets the worker load its script before anybody waits for it. The platform need not be known yet. */
  static start(): void {
    worker ??= startWorker();
  }

  /**
   * Gives the worker's answer, or fails with the text of the worker's failure. There is no time limit:
   * some answers wait for a network or for somebody to sign in. Without `mustWait` the answer is dropped.
   */
  static async sendRequestToWorker<Result = unknown>(
    request: AgentRequest,
    mustWait = true,
  ): Promise<Result | undefined> {
    worker ??= startWorker();
    if (!isWorkerIntroduced) {
      post(worker, createInitialization());
      isWorkerIntroduced = true;
    }
    const requestId = post(worker, request);
    return mustWait
      ? new Promise<Result>((resolve, reject) => {
          pendingRequests.set(requestId, { resolve: resolve as PendingRequest['resolve'], reject });
        })
      : undefined;
  }

  static addEventListener<Type extends PushedEventType>(
    eventType: Type,
    listener: (event: PushedEvents[Type]) => void,
  ): void {
    let list = listeners.get(eventType);
    if (!list) {
      list = new ListenerList();
      listeners.set(eventType, list);
    }
    list.add(listener);
  }

  static removeEventListener<Type extends PushedEventType>(
    eventType: Type,
    listener: (event: PushedEvents[Type]) => void,
  ): void {
    listeners.get(eventType)?.removeFirst(listener);
  }
}

function startWorker(): Worker {
  const started = AgentWorkerClient.createWorker(EnvironmentService.applicationKind);
  started.addEventListener('message', ({ data }: MessageEvent<AgentWorkerMessage | null>) => {
    if (data) {
      receive(data);
    }
  });
  // Only a worker that never spoke has failed to start; a later error leaves it working.
  started.addEventListener('error', giveUp, { once: true });
  const trust = () => {
    started.removeEventListener('error', giveUp);
  };
  started.addEventListener('message', trust, { once: true });
  isWorkerIntroduced = false;
  return started;
}

function createInitialization(): AgentRequest {
  const { applicationKind, environment, forceDebugMode } = EnvironmentService;
  return {
    action: AgentActionType.InitializeEnvironment,
    environment,
    params: {
      applicationKind,
      version: SystemInfoService.getInstance().getApplicationVersion(),
      applicationEnvironment:
        applicationKind === 'player' ? EnvironmentService.getApplicationEnvironment() : null,
      debugEnabled: forceDebugMode,
      session: LoggerService.session,
    },
  };
}

function post(receiver: Worker, data: AgentRequest): number {
  const requestId = nextRequestId++;
  receiver.postMessage({ data, requestId } satisfies AgentWorkerRequest);
  return requestId;
}

function receive(message: AgentWorkerMessage): void {
  if (message.eventType === PlayerAgentWorkerEventType.RequestResponse) {
    complete(message);
  } else {
    listeners.get(message.eventType)?.deliver(message as never);
  }
}

function complete({ requestId, result, error }: RequestResponse): void {
  const request = pendingRequests.get(requestId);
  pendingRequests.delete(requestId);
  if (isPresent(error)) {
    request?.reject(error);
  } else {
    request?.resolve(result);
  }
}

/** The next request tries again with a new worker. */
function giveUp({ message }: ErrorEvent): void {
  worker?.terminate();
  worker = undefined;
  const requests = [...pendingRequests.values()];
  pendingRequests.clear();
  for (const { reject } of requests) {
    reject(message || 'Cloud worker could not be started.');
  }
}
