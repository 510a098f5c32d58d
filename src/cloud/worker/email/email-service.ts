import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import type { EmailMessage } from '../../../core/cloud/email-message';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import { ApiTokenConsumer, type ApiToken } from '../api-token';
import type { User } from '../authoring-tool-user';
import { Sender } from '../sender';
import { deliverEmail, type EmailResult } from './email-delivery';
import { EmailsInMemory, StoredEmails, type EmailQueue } from './email-queue';

const { SendEmail, ResumeSendingEmails, StopSendingEmails } = AgentActionType;

const SEND_INTERVAL = 30_000;

/** Sends e-mails. Those that meet no network are queued, and tried again one at a tick. */
export class EmailService extends ApiTokenConsumer {
  private readonly sender = new Sender();
  private readonly inMemory = new EmailsInMemory();
  private readonly idsUnderWay = new Set<number>();
  private lastTriedId = -1;
  private timer: ReturnType<typeof setInterval> | undefined;

  /** @param onQueuedEmailSent the page has long had its answer by then */
  constructor(private readonly onQueuedEmailSent: () => void) {
    super();
  }

  canHandleRequest({ action }: AgentRequest): boolean {
    return [SendEmail, ResumeSendingEmails, StopSendingEmails].includes(action);
  }

  async processAgentRequest(request: AgentRequest): Promise<EmailResult | void> {
    this.sender.takeRequest(request);
    switch (request.action) {
      case SendEmail:
        return this.send(request.params as EmailMessage);
      case ResumeSendingEmails:
        return this.startTimer();
      default:
        return this.stopTimer();
    }
  }

  protected override handleApiTokenChanged(token: ApiToken): void {
    if (token) {
      this.sender.takeToken(token);
    } else {
      this.sender.forgetUser();
    }
  }

  private get queue(): EmailQueue {
    const { keepsInMemory, environment } = this.sender;
    return keepsInMemory ? this.inMemory : new StoredEmails(environment);
  }

  private async send(message: EmailMessage): Promise<EmailResult> {
    await this.waitApiToken();
    const { queue } = this;
    const { environment } = this.sender;
    const user = await this.sender.getUser();
    const { outcome, result } = await this.deliver(message, user, environment);
    if (outcome === 'unreached') {
      await queue.add(message, user);
      this.startTimer();
    }
    return result;
  }

  private deliver(message: EmailMessage, user: User, environment: PlayerEnvironment) {
    const headers = this.getAuthorization(environment);
    return deliverEmail(message, { environment, user, headers });
  }

  private startTimer(): void {
    this.timer ??= setInterval(() => {
      this.retryNext().catch((failure: unknown) => {
        LoggerService.error('mail service', 'Failed to send email ', failure);
      });
    }, SEND_INTERVAL);
  }

  private stopTimer(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  /** In turn, so that a message which the relay never takes doesn't hold up those behind it. */
  private async retryNext(): Promise<void> {
    const { queue } = this;
    const { environment } = this.sender;
    const user = await this.sender.getUser();
    const ids = await queue.listIds(user);
    if (ids.length === 0) {
      this.stopTimer();
    }
    const waiting = ids.filter((id) => !this.idsUnderWay.has(id));
    const id = waiting.find((candidate) => candidate > this.lastTriedId) ?? waiting.at(0);
    if (id === undefined) {
      return;
    }
    this.lastTriedId = id;
    this.idsUnderWay.add(id);
    try {
      await this.retry(id, queue, user, environment);
    } finally {
      this.idsUnderWay.delete(id);
    }
  }

  private async retry(id: number, queue: EmailQueue, user: User, environment: PlayerEnvironment) {
    await this.waitApiToken();
    const message = await queue.get(id);
    // The token may be that of the next one to sign in.
    if (!message || (await this.sender.getUser()).userId !== user.userId) {
      return;
    }
    const { outcome } = await this.deliver(message, user, environment);
    if (outcome === 'sent' || outcome === 'rejected') {
      await queue.remove(id);
    }
    if (outcome === 'sent') {
      this.onQueuedEmailSent();
    }
  }
}
