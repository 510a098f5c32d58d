import { AgentActionType } from '../cloud/agent-action-type';
import { AgentWorkerClient } from '../cloud/agent-worker-client';
import { EnvironmentService } from '../environment/environment-service';
import { SystemInfoService } from '../platform/system-info-service';

/** A record of how an experience is used. */
export type Datapoint = object;

let isInitialized = false;

/** Hands usage records to the cloud worker, which stores and uploads them. */
export class AnalyticsService {
  /** Lets the worker upload what it holds, now and whenever the device comes online. */
  static async init(): Promise<void> {
    if (isInitialized) {
      return;
    }
    isInitialized = true;
    const isSent =
      EnvironmentService.applicationKind === 'player' ? this.sendDatapoints() : undefined;
    const systemInfo = SystemInfoService.getInstance();
    systemInfo.addOnlineListener(() => void this.sendDatapoints());
    systemInfo.addOfflineListener(() => void this.stopSendToServer());
    await isSent;
  }

  static async send(...datapoints: Datapoint[]): Promise<void> {
    // Not one after the other: a worker that can't resume must still get the new records.
    await Promise.all([this.init(), this.sendDatapoints(...datapoints)]);
  }

  static async sendDatapoints(...datapoints: Datapoint[]): Promise<void> {
    await request(AgentActionType.SendDatapoints, { datapoints });
  }

  /** Uploads what the worker holds and gives its result. */
  static flush(): Promise<unknown> {
    return request(AgentActionType.FlushDatapoints, { datapoints: null });
  }

  static async stopSendToServer(): Promise<void> {
    await request(AgentActionType.StopSendingDatapoints);
  }
}

function request(
  action: AgentActionType,
  content?: { datapoints: Datapoint[] | null },
): Promise<unknown> {
  const { applicationKind, environment, isScrivelPlayMode, playModePort } = EnvironmentService;
  return AgentWorkerClient.sendRequestToWorker({
    action,
    environment,
    params: {
      applicationKind,
      isScrivel: isScrivelPlayMode,
      ...content,
      scrivelPortNumber: playModePort,
    },
  });
}
