import type { PushedEvents, PushedEventType } from '../../core/cloud/agent-worker-messages';
import { AccountService } from './account/account-service';
import type { WorkerService } from './agent-worker-host';
import { LoggerConfigHandler } from './logger-config-handler';

/** Tells the page something that it has not asked for. */
export type PushEvent = (event: PushedEvents[PushedEventType]) => void;

/** In the order in which they hear of a new token. */
export function createPlayerServices(_push: PushEvent): WorkerService[] {
  return [new LoggerConfigHandler(), new AccountService()];
}
