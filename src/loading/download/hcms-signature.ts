import { AgentActionType } from '../../core/cloud/agent-action-type';
import { AgentWorkerClient } from '../../core/cloud/agent-worker-client';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { longestTimerDelay } from '../../core/utils/long-timers';
import { withoutQuery } from '../../core/utils/without-query';

interface SignatureReply {
  /** Only the query. */
  signedUrl?: string;
  /** Milliseconds. */
  expireDelay?: number;
}

const defaultValidity = 300_000;
const renewalPoint = 0.95;

/** Asks the cloud worker about a base, in the name of this device and the running experience. */
export async function requestToWorker<Reply>(
  baseId: string,
  action: AgentActionType,
): Promise<Reply> {
  const device = SystemInfoService.getInstance();
  const params = {
    baseId,
    experienceId: ExperienceService.getInstance().experienceId,
    deviceId: await device.getDeviceId(),
    application: device.getApplicationName(),
    version: device.getApplicationVersion(),
    deviceName: await device.getDeviceName(),
    isScrivel: EnvironmentService.isScrivelPlayMode,
    scrivelPortNumber: EnvironmentService.playModePort,
  };
  const { environment } = EnvironmentService;
  return (await AgentWorkerClient.sendRequestToWorker({ action, environment, params })) as Reply;
}

/** The query that opens the media of one base. Once asked for, it is renewed before it expires. */
export class MediaSignature {
  private query: string | undefined;
  private renewal: ReturnType<typeof setTimeout> | undefined;
  private isDisposed = false;

  constructor(private readonly baseId: string) {}

  /** The address as it is while no query is known. */
  sign(address: string): string {
    return this.query ? `${withoutQuery(address)}?${this.query}` : address;
  }

  async renew(): Promise<void> {
    const validity = (await this.requestQuery()) ?? defaultValidity;
    if (!this.isDisposed) {
      clearTimeout(this.renewal);
      const delay = Math.min(validity * renewalPoint, longestTimerDelay);
      this.renewal = setTimeout(() => void this.renew(), delay);
    }
  }

  dispose(): void {
    this.isDisposed = true;
    clearTimeout(this.renewal);
  }

  /** Gives how long the new query is valid. After a failure the former one stays in use. */
  private async requestQuery(): Promise<number | undefined> {
    try {
      const reply = await requestToWorker<SignatureReply | null | undefined>(
        this.baseId,
        AgentActionType.GetHCMSSignedUrlForMedias,
      );
      if (reply?.signedUrl) {
        this.query = reply.signedUrl;
        return Number(reply.expireDelay) > 0 ? Number(reply.expireDelay) : undefined;
      }
    } catch (failure) {
      LoggerService.debug(LogLevel.Error, 'hcms', 'Fail to get signedUrl.', failure);
    }
    return undefined;
  }
}
