import { onTestFinished, vi } from 'vitest';
import { AgentWorkerClient } from '../../core/cloud/agent-worker-client';
import type { AgentRequest } from '../../core/cloud/agent-worker-messages';

/** Answers in place of the cloud worker until the test ends. Gives the list of what it is asked. */
export function answerCloudRequests(
  answer: (request: AgentRequest) => unknown = () => undefined,
): AgentRequest[] {
  const requests: AgentRequest[] = [];
  const client = vi
    .spyOn(AgentWorkerClient, 'sendRequestToWorker')
    .mockImplementation(async (request) => {
      requests.push(request);
      return answer(request);
    });
  onTestFinished(() => {
    client.mockRestore();
  });
  return requests;
}
