import { AgentActionType } from '../core/cloud/agent-action-type';
import type { AgentJob } from '../core/cloud/agent-job';
import { AgentWorkerClient } from '../core/cloud/agent-worker-client';
import { EnvironmentService } from '../core/environment/environment-service';
import { LoggerService } from '../core/logging/logger-service';

export interface PlayingExperienceInfo {
  experienceId?: string | null;
  experienceName: string;
  lastModificationDate?: Date | string | null;
  downloadDate?: Date;
  lastOpeningDate: Date;
}

/** Tells the remote-management agent what the player does, unless the authoring tool plays. It takes no jobs yet. */
export class PlayerAgentClient {
  /** Without a job of its own, the event concerns the one that the agent is running. */
  static async sendEvent(
    eventName: string,
    eventMessage: string | undefined,
    eventCode: number,
    requestorJob?: AgentJob,
    forceJobEnded?: boolean,
    jobContext?: AgentJob,
  ): Promise<void> {
    await send(AgentActionType.SendEvent, {
      eventName,
      eventMessage,
      eventCode,
      eventTime: new Date(),
      requestorJob,
      forceJobEnded,
      jobContext,
    });
  }

  static sendError(code: number, message?: string, forceJobEnded = false): Promise<void> {
    return this.sendEvent('playerError', message, code, undefined, forceJobEnded);
  }

  /** Without information nothing is playing. Nobody waits for the answer. */
  static sendFullStatus(playingExperienceInfo?: PlayingExperienceInfo): void {
    send(AgentActionType.SetFullStatus, { playingExperienceInfo }, false).catch(
      (failure: unknown) => {
        LoggerService.error('agent', 'Fail to send full status.', failure);
      },
    );
  }

  static async sendPlayerStopped(): Promise<void> {
    try {
      await this.sendEvent('playerStopped', '', 0);
    } catch (failure) {
      LoggerService.error('agent', 'Fail to send playerStopped event.', failure);
    }
  }
}

async function send(action: AgentActionType, params: object, mustWait = true): Promise<void> {
  const { environment, isScrivelPlayMode } = EnvironmentService;
  if (!isScrivelPlayMode) {
    await AgentWorkerClient.sendRequestToWorker({ action, environment, params }, mustWait);
  }
}
