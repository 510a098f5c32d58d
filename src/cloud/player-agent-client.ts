import { AgentActionType } from '../core/cloud/agent-action-type';
import type { AgentJob } from '../core/cloud/agent-job';
import type {
  AgentDevice,
  AgentEvent,
  PlayingExperienceInfo,
  SnapshotParams,
} from '../core/cloud/agent-reports';
import { AgentWorkerClient } from '../core/cloud/agent-worker-client';
import { PlayerAgentWorkerEventType } from '../core/cloud/agent-worker-messages';
import { EnvironmentService } from '../core/environment/environment-service';
import { LoggerService } from '../core/logging/logger-service';
import { waitForDeviceId } from '../core/platform/device-id';
import type { UpdateProgress } from '../core/platform/player-update-service';
import { SystemInfoService } from '../core/platform/system-info-service';
import { PromiseUtils } from '../core/utils/promise-utils';

/** Its code is 0 and its time now, unless it says otherwise. */
type PlayerEvent = Partial<AgentEvent> & Pick<AgentEvent, 'eventName'>;
/** Carries a job out on the page. */
type JobCommand = (job: AgentJob) => Promise<void>;

const progressPause = 1500;
const farewellPatience = 5000;

/** The page's end of the remote-management agent. It does nothing while the authoring tool plays. */
export class PlayerAgentClient {
  private static carryOut: JobCommand | undefined;
  /** Reports wait for it, since some devices take seconds to tell who they are. */
  private static introduction: Promise<void> | undefined;
  private static lastProgressSendDate = 0;

  /** Starts the agent. It never fails. */
  static async initialize(carryOut: JobCommand): Promise<void> {
    this.carryOut = carryOut;
    if (EnvironmentService.isScrivelPlayMode || this.introduction) {
      return;
    }
    this.introduction = this.introduceDevice().catch(logAs('Fail to initialize the agent.'));
    await this.introduction;
  }

  static async executeJob(job: AgentJob): Promise<void> {
    try {
      if (job.command) {
        await this.carryOut?.(job);
      }
    } catch (failure) {
      LoggerService.error(
        'agent',
        `Fail to execute job ${job.command} (${job.arguments})`,
        failure,
      );
      this.postEvent({
        eventName: 'playerError',
        eventMessage: 'Unknown error',
        eventCode: -1,
        forceJobEnded: true,
        jobContext: job,
      });
    }
  }

  /** Without a job of its own, the event concerns the one that the agent is running. */
  static async sendEvent(event: PlayerEvent): Promise<void> {
    const complete: AgentEvent = { eventCode: 0, eventTime: new Date(), ...event };
    await this.send(AgentActionType.SendEvent, complete);
  }

  /** `sendEvent` for those who don't wait. */
  static postEvent(event: PlayerEvent): void {
    this.sendEvent(event).catch(logAs(`Fail to send ${event.eventName} event.`));
  }

  static sendError(eventCode: number, eventMessage?: string, forceJobEnded = false) {
    return this.sendEvent({ eventName: 'playerError', eventMessage, eventCode, forceJobEnded });
  }

  /** A silent network must not keep the player from closing. The event is stored for the next start. */
  static async sendPlayerStopped(): Promise<void> {
    const sending = this.sendEvent({ eventName: 'playerStopped', eventMessage: '' }).catch(
      logAs('Fail to send playerStopped event.'),
    );
    await PromiseUtils.waitUntil(sending, farewellPatience, false);
  }

  /** Without information nothing is playing. */
  static sendFullStatus(playingExperienceInfo?: PlayingExperienceInfo): void {
    this.post(AgentActionType.SetFullStatus, { playingExperienceInfo }, 'full status');
  }

  /** @param startTime when the download began */
  static sendJobProgress(report: UpdateProgress, jobContext: AgentJob, startTime: number): void {
    const { totalBytes, totalDownloaded } = report;
    const now = Date.now();
    if (totalDownloaded < totalBytes && now - this.lastProgressSendDate < progressPause) {
      return;
    }
    this.lastProgressSendDate = now;
    const seconds = Math.ceil((now - startTime) / 1000);
    const progress = `Total=${totalBytes}&Downloaded=${totalDownloaded}&Since=${seconds}`;
    this.post(AgentActionType.SetJobProgress, { progress, jobContext }, 'job progress');
  }

  static sendSnapshot(params: SnapshotParams): void {
    this.post(AgentActionType.Snapshot, params, 'snapshot');
  }

  private static async introduceDevice(): Promise<void> {
    AgentWorkerClient.addEventListener(
      PlayerAgentWorkerEventType.JobExecutionRequested,
      ({ job }) => void this.executeJob(job),
    );
    const systemInfo = SystemInfoService.getInstance();
    systemInfo.addOnlineListener(() => {
      LoggerService.info('agent', 'Device is back online. Player Agent will send full status.');
      this.post(AgentActionType.SetFullStatus, undefined, 'full status');
    });
    const params: AgentDevice = {
      DeviceKey: await waitForDeviceId(),
      DeviceName: await systemInfo.getDeviceName(),
      Application: systemInfo.getApplicationName(),
      Version: systemInfo.getApplicationVersion(),
    };
    const action = AgentActionType.InitializeAgentWorker;
    const { environment } = EnvironmentService;
    await AgentWorkerClient.sendRequestToWorker({ action, environment, params });
  }

  private static post(action: AgentActionType, params: object | undefined, subject: string): void {
    this.send(action, params, false).catch(logAs(`Fail to send ${subject}.`));
  }

  private static async send(action: AgentActionType, params?: object, mustWait = true) {
    const { environment, isScrivelPlayMode } = EnvironmentService;
    if (isScrivelPlayMode) {
      return;
    }
    if (this.introduction) {
      await this.introduction;
    }
    await AgentWorkerClient.sendRequestToWorker({ action, environment, params }, mustWait);
  }
}

function logAs(text: string): (failure: unknown) => void {
  return (failure) => LoggerService.error('agent', text, failure);
}
