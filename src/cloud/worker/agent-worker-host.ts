import {
  PlayerAgentWorkerEventType,
  type AgentRequest,
  type AgentWorkerMessage,
  type AgentWorkerRequest,
} from '../../core/cloud/agent-worker-messages';
import { LoggerService } from '../../core/logging/logger-service';
import { CloneUtils } from '../../core/utils/clone-utils';
import { isPlainRecord } from '../../core/utils/is-plain-record';
import { isPresent } from '../../core/utils/is-present';

export interface WorkerService {
  canHandleRequest(request: AgentRequest): boolean;
  /** Gives a plain record or nothing. Expected failures are records with `ok` false. */
  processAgentRequest(request: AgentRequest): Promise<unknown>;
}

/** The worker's end of its line to the page. */
export interface WorkerPort {
  addEventListener(
    type: 'message',
    listener: (event: MessageEvent<AgentWorkerRequest>) => void,
  ): void;
  postMessage(message: AgentWorkerMessage): void;
}

/** Answers each request of the page exactly once. No request waits for another. */
export class AgentWorkerHost {
  constructor(
    private readonly port: WorkerPort,
    private readonly services: readonly WorkerService[],
  ) {}

  /** Must run before the script's first `await`: what the page posts until then is lost. */
  listen(): void {
    this.port.addEventListener('message', ({ data }) => void this.answer(data));
  }

  private async answer({ requestId, data }: AgentWorkerRequest): Promise<void> {
    const eventType = PlayerAgentWorkerEventType.RequestResponse;
    try {
      const service = this.services.find((candidate) => candidate.canHandleRequest(data));
      const result = service ? await service.processAgentRequest(data) : {};
      this.port.postMessage({ eventType, requestId, result: copyResult(result) });
    } catch (failure) {
      LoggerService.error('worker', 'Error handling request', failure);
      this.port.postMessage({ eventType, requestId, error: toText(failure) });
    }
  }
}

function copyResult(result: unknown): unknown {
  const hasException = isPlainRecord(result) && 'exception' in result;
  return CloneUtils.deepCopy(
    hasException ? { ...result, exception: toText(result['exception']) } : result,
  );
}

function toText(failure: unknown): string | undefined {
  return isPresent(failure) ? String(failure) : undefined;
}
