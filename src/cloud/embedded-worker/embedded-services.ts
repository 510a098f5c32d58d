import { PlayerAgentWorkerEventType } from '../../core/cloud/agent-worker-messages';
import type { WorkerService } from '../worker/agent-worker-host';
import { HcmsTokenService } from '../worker/content/hcms-token-service';
import { EmailService } from '../worker/email/email-service';
import { LoggerConfigHandler } from '../worker/logger-config-handler';
import type { PushEvent } from '../worker/player-services';
import { ZorvaneCredentialsService } from '../worker/settings/zorvane-credentials-service';
import { DatapointUploadService } from '../worker/usage/datapoint-upload-service';
import { ExperienceAccessService } from './experience-access-service';

const { ExperienceAccessUpdated, EmailSent } = PlayerAgentWorkerEventType;

/** In the order in which they hear of a new grant. */
export function createEmbeddedServices(push: PushEvent): WorkerService[] {
  return [
    new LoggerConfigHandler(),
    new ExperienceAccessService((result) => push({ eventType: ExperienceAccessUpdated, result })),
    new HcmsTokenService(),
    new DatapointUploadService(),
    new EmailService(() => push({ eventType: EmailSent })),
    new ZorvaneCredentialsService(),
  ];
}
