import {
  PlayerAgentWorkerEventType,
  type AgentWorkerRequest,
  type RequestResponse,
} from '../../core/cloud/agent-worker-messages';

// No cloud service answers here yet. An empty record is what the page gets for a request that no service
// takes; its callers go on as they do offline.
addEventListener('message', ({ data: { requestId } }: MessageEvent<AgentWorkerRequest>) => {
  postMessage({
    eventType: PlayerAgentWorkerEventType.RequestResponse,
    requestId,
    result: {},
  } satisfies RequestResponse);
});
