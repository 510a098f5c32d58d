import {
  PlayerAgentWorkerEventType,
  type PushedEvents,
  type PushedEventType,
} from '../../core/cloud/agent-worker-messages';
import { AccountService } from './account/account-service';
import { PlayerAgentService } from './agent/player-agent-service';
import type { WorkerService } from './agent-worker-host';
import { HcmsTokenService } from './content/hcms-token-service';
import { EmailService } from './email/email-service';
import { LoggerConfigHandler } from './logger-config-handler';
import { SettingsSyncService } from './settings/settings-sync-service';
import { ZorvaneCredentialsService } from './settings/zorvane-credentials-service';
import { DatapointUploadService } from './usage/datapoint-upload-service';

/** Tells the page something that it has not asked for. */
export type PushEvent = (event: PushedEvents[PushedEventType]) => void;

/** In the order in which they hear of a new token. */
export function createPlayerServices(push: PushEvent): WorkerService[] {
  return [
    new LoggerConfigHandler(),
    new AccountService(),
    new PlayerAgentService((job) =>
      push({ eventType: PlayerAgentWorkerEventType.JobExecutionRequested, job }),
    ),
    new HcmsTokenService(),
    new DatapointUploadService(),
    new SettingsSyncService(),
    new EmailService(() => push({ eventType: PlayerAgentWorkerEventType.EmailSent })),
    new ZorvaneCredentialsService(),
  ];
}
