import type { PlayerEnvironment } from '../environment/player-environment';
import type { AgentActionType } from './agent-action-type';
import type { AgentJob } from './agent-job';

export interface AgentRequest {
  action: AgentActionType;
  /** The page's address can name one that doesn't exist. */
  environment: PlayerEnvironment;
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

/** What the worker tells on its own, by kind. */
export interface PushedEvents {
  [PlayerAgentWorkerEventType.JobExecutionRequested]: {
    eventType: PlayerAgentWorkerEventType.JobExecutionRequested;
    job: AgentJob;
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
