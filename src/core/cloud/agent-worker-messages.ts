import type { AgentActionType } from './agent-action-type';

export interface AgentRequest {
  action: AgentActionType;
  /** The cloud environment: "dev", "int" or "prod". */
  environment: string;
  params?: object;
}

/** From the page to the worker. */
export interface AgentWorkerRequest {
  data: AgentRequest;
  requestId: number;
}

/** The kinds of messages from the worker to the page. */
export enum PlayerAgentWorkerEventType {
  RequestResponse = 0,
  JobExecutionRequested = 2,
  /** A waiting e-mail was sent. */
  EmailSent = 4,
  /** The access to the shared experience has changed. */
  ExperienceAccessUpdated = 5,
}

export interface RequestResponse {
  eventType: PlayerAgentWorkerEventType.RequestResponse;
  requestId: number;
  result?: unknown;
  /** Given when the request failed. */
  error?: string;
}

/** A job of the remote-management agent, as far as the page reads it. */
export interface RequestedJob {
  jobId: string;
  command: string;
  /** Read with `parseJobArgumentsString`. */
  arguments?: string | null;
}

/** What the worker tells on its own, by kind. */
export interface PushedEvents {
  [PlayerAgentWorkerEventType.JobExecutionRequested]: {
    eventType: PlayerAgentWorkerEventType.JobExecutionRequested;
    job: RequestedJob;
  };
  [PlayerAgentWorkerEventType.EmailSent]: {
    eventType: PlayerAgentWorkerEventType.EmailSent;
  };
  [PlayerAgentWorkerEventType.ExperienceAccessUpdated]: {
    eventType: PlayerAgentWorkerEventType.ExperienceAccessUpdated;
    result: unknown;
  };
}

export type PushedEventType = keyof PushedEvents;

/** From the worker to the page. */
export type AgentWorkerMessage = RequestResponse | PushedEvents[PushedEventType];
