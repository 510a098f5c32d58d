import type { AgentDevice } from '../../../core/cloud/agent-reports';
import type { AccountInfo } from '../../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { DateUtils } from '../../../core/utils/date-utils';
import type { ApiTokenConsumer } from '../api-token';
import { cloudFetch, jsonHeaders } from '../cloud-fetch';

const tokenWait = 1000;

/** Who speaks to the monitoring service, and how. */
export class MonitoringLink {
  device: Partial<AgentDevice> = {};
  account: AccountInfo | undefined;

  constructor(
    readonly environment: PlayerEnvironment,
    private readonly tokens: ApiTokenConsumer,
  ) {}

  /** What every poll and event begins with. */
  describeSender(time: Date) {
    const { DeviceKey, DeviceName, Application, Version } = this.device;
    return {
      DeviceKey,
      DeviceId: this.account?.playerId,
      DeviceName,
      UserId: this.account?.userId,
      LicenseId: this.account?.licenseId,
      Application,
      Version,
      LocalTime: DateUtils.toLocalTime(time),
      UtcTime: DateUtils.toUtcTime(time),
    };
  }

  /** Whether the device is online and has a token, for which it waits only a moment. */
  async isReady(): Promise<boolean> {
    return navigator.onLine && this.waitForToken(tokenWait).catch(() => false);
  }

  /** Whether there is one, once that is known. */
  async waitForToken(milliseconds?: number): Promise<boolean> {
    await this.tokens.waitApiToken(milliseconds);
    return this.tokens.getApiToken(this.environment) !== null;
  }

  /** A form goes without time limit; anything else as JSON. */
  post(path: string, content: object): Promise<Response> {
    const address = PlayerAPIService.getMonitoringUrl(this.environment) + path;
    const authorization = this.tokens.getAuthorization(this.environment);
    if (content instanceof FormData) {
      return cloudFetch(address, { method: 'POST', headers: authorization, body: content }, false);
    }
    const headers = { ...jsonHeaders, ...authorization };
    return cloudFetch(address, { method: 'POST', headers, body: JSON.stringify(content) });
  }
}
