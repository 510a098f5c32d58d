/*
 * Sends an e-mail through the cloud worker and reports the outcome as triggers. A send cleans the
 * headers, checks addresses and queue size, reads the attachments from the sharing queue and only
 * then hands everything to the worker, so a refused e-mail costs no reading. Apart from single
 * e-mails, the service steers the worker's own queue: it resumes on start and whenever the device
 * comes online, and stops when the device goes offline or the asset is disposed. An e-mail that
 * the worker sends later comes back as an event and raises the same trigger as a direct success.
 */
import { countBytesOfUnit, SharingBehavior } from '../../behaviors/sharing/sharing-behavior';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { AgentWorkerClient } from '../../core/cloud/agent-worker-client';
import { PlayerAgentWorkerEventType } from '../../core/cloud/agent-worker-messages';
import type { EmailAttachment } from '../../core/cloud/email-message';
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { PlatformsUtils } from '../../core/utils/platforms-utils';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { isAddressList } from './address-lists';
import { readAttachment } from './attachments';

/**
 * The values are the very texts that the failure trigger carries, so rewording one changes what an
 * experience shows or compares.
 */
export enum MailServiceError {
  RecipientNotDefined = 'No recipient defined',
  NoValidRecipientDefined = 'No valid recipient defined',
  ReplyToAddressIsInvalid = 'Reply-to address is invalid',
  MailTooBig = 'mail too big',
  GetAttachmentFailed = 'Unable to send this email because its attachement is not valid or is a URL. Only existing local files can be attached to an email.',
}

type Text = string | null;

/** The attachments of one e-mail must stay below it. */
const byteLimit = 5 * 1024 * 1024;

/**
 * Makes the decorator for one text parameter of send. The default is an empty text, which the
 * checks treat like a missing value.
 */
const text = (name: string, displayName: string, description: string) =>
  Parameter({ name, displayName, description, type: String, defaultValue: '' });

/**
 * TypeScript merges this interface with the class of the same name, so that the members of the
 * behavior are known on it. It creates nothing at run time.
 */
export interface MailService extends SharingBehavior {}

/** Sends e-mails, with the media of its sharing queue attached. */
@Asset({ name: 'MailService', behaviors: [SharingBehavior] })
export class MailService extends KorvelElement {
  static override readonly className: string = 'MailService';

  /** An e-mail that had to wait for the network has gone out. */
  readonly #onSentLater = () => {
    this.raiseMailSent();
  };
  /**
   * The handlers are arrow functions in fields because dispose must pass the same function objects
   * to remove them, and because they are called without the element as this.
   */
  readonly #resumeSending = () => {
    steerQueue(AgentActionType.ResumeSendingEmails);
  };
  readonly #stopSending = () => {
    steerQueue(AgentActionType.StopSendingEmails);
  };

  /**
   * Every listener added here has its counterpart in dispose. The queue is resumed at once,
   * without waiting for an online event, since a device that is already online may not raise one.
   */
  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.initializeSharingBehavior();
    this.#resumeSending();
    AgentWorkerClient.addEventListener(PlayerAgentWorkerEventType.EmailSent, this.#onSentLater);
    SystemInfoService.getInstance().addOfflineListener(this.#stopSending);
    SystemInfoService.getInstance().addOnlineListener(this.#resumeSending);
  }

  /**
   * The body stays empty because calling the decorated method is what raises the trigger.
   */
  @Trigger({
    name: 'MailSent',
    displayName: 'Email sent',
    description: 'Raised when email is successfully sent.',
  })
  raiseMailSent(): void {}

  @Trigger({
    name: 'MailFailure',
    displayName: 'Email error',
    description: 'Raised when attempt to send the email fails.',
  })
  raiseMailFailure(
    @Parameter({
      name: 'errorMessage',
      displayName: 'Error message',
      description: 'The error message',
      type: String,
    })
    _errorMessage: string,
  ): void {}

  @Trigger({
    name: 'MailTooBig',
    displayName: 'Email is too big',
    description: 'Raised when the attachements of the email exceeds 5 MB.',
  })
  raiseMailTooBig(): void {}

  /** Only declared: the service tells a used-up quota like any other refusal. */
  @Trigger({
    name: 'MailQuotaExceeded',
    displayName: 'Email quota is exceeded',
    description: 'Never raised: an exceeded quota is reported as an email error.',
  })
  raiseMailQuotaExceeded(): void {}

  @Action({ displayName: 'Send Email' })
  async send(
    @text('displayName', 'From name', 'Displayed name for the sender of the email') name?: Text,
    @text('to', 'To', 'Target of the email') to?: Text,
    @text('replyTo', 'Reply-to address', 'Email address for reply-to') replyTo?: Text,
    @text('displayReplyTo', 'Reply-to name', 'Displayed name for the reply-to address')
    replyToName?: Text,
    @text('subject', 'Subject', 'Subject of the email') subject?: Text,
    @text('body', 'Body', 'Body of the email') body?: Text,
  ): Promise<void> {
    // Cleaning comes before the checks, so the addresses that are checked are exactly those that
    // are sent. The body is left out because its line breaks must survive.
    const headers = {
      to: toHeader(to),
      senderName: toHeader(name),
      replyTo: toHeader(replyTo),
      replyToName: toHeader(replyToName),
      subject: toHeader(subject),
    };
    const refusal = this.#findRefusal(headers.to, headers.replyTo);
    if (refusal) {
      this.raiseMailFailure(refusal);
      // A queue that is too big raises two triggers: the general failure first, then its own.
      if (refusal === MailServiceError.MailTooBig) {
        this.raiseMailTooBig();
      }
      return;
    }
    // Nothing is sent when a single attachment fails. The failure is thrown again after the
    // trigger, so the action rejects too, whereas a refusal by the checks just returns.
    const attachments = await this.#readAttachments().catch((failure: unknown) => {
      this.raiseMailFailure(MailServiceError.GetAttachmentFailed);
      throw failure;
    });
    const message = { ...headers, body: String(body ?? '') };
    // Only a rejection lands here; an answer that reports a failure is handled below and does not
    // reject the action.
    const result = await handToWorker(message, attachments).catch((failure: unknown) => {
      this.raiseMailFailure(failure instanceof Error ? failure.message : String(failure));
      throw failure;
    });
    if (result?.ok) {
      this.raiseMailSent();
    } else {
      // A missing answer, or one without a message, still counts as a failure, with an empty text.
      this.raiseMailFailure(result?.errorMessage ?? '');
    }
  }

  override dispose(): void {
    super.dispose();
    // The worker outlives the asset, so its queue has to be stopped explicitly.
    this.#stopSending();
    AgentWorkerClient.removeEventListener(PlayerAgentWorkerEventType.EmailSent, this.#onSentLater);
    SystemInfoService.getInstance().removeOfflineListener(this.#stopSending);
    SystemInfoService.getInstance().removeOnlineListener(this.#resumeSending);
    this.disposeSharingBehavior();
  }

  /**
   * Returns the first reason not to send, or undefined. The order decides which one is told: an
   * empty recipient is reported before a wrong one, and the size comes last. An empty reply-to
   * address is allowed.
   */
  #findRefusal(to: string, replyTo: string): MailServiceError | undefined {
    if (!to) {
      return MailServiceError.RecipientNotDefined;
    }
    if (!isAddressList(to)) {
      return MailServiceError.NoValidRecipientDefined;
    }
    if (replyTo && !isAddressList(replyTo)) {
      return MailServiceError.ReplyToAddressIsInvalid;
    }
    // The size is counted in the unit of the behavior. With a unit of 1,048,576 bytes, a size of 5
    // makes 5,242,880, which is not below the limit and is refused, while 4.9 passes.
    const bytes = this.totalQueueSize * countBytesOfUnit(this.storageUnit);
    return bytes < byteLimit ? undefined : MailServiceError.MailTooBig;
  }

  /** Those of this moment: the next action may clear the queue. */
  async #readAttachments(): Promise<EmailAttachment[]> {
    // Workbooks are told apart by identity: the set holds the same item objects that the loop
    // meets. Without a sharing queue it is empty, and so is the result.
    const workbooks = new Set(this.sharingQueue?.excelFiles.items);
    const attachments: EmailAttachment[] = [];
    for (const item of this.sharingQueue?.allItems ?? []) {
      // Items are read one after another, which keeps the attachments in the order of the queue
      // and ends at the first failure.
      attachments.push(await readAttachment(item, workbooks.has(item)));
    }
    return attachments;
  }
}

/** A line break that a visitor has typed would begin another header. */
function toHeader(value: Text | undefined): string {
  // A whole run of breaks becomes one space, so "Hi", two line breaks and "you" give "Hi you".
  // Null and undefined become an empty text.
  return String(value ?? '').replace(/[\r\n]+/g, ' ');
}

/**
 * As an async function it also turns an error from the device calls into a rejection, which send
 * reports like one from the worker.
 */
async function handToWorker(message: object, attachments: EmailAttachment[]) {
  const device = SystemInfoService.getInstance();
  return VexaCommunicationService.sendEmail({
    ...message,
    deviceId: await device.getDeviceId(),
    application: device.getApplicationName(),
    version: device.getApplicationVersion(),
    deviceName: await device.getDeviceName(),
    attachments,
    applicationKind: EnvironmentService.applicationKind,
    isSafari: PlatformsUtils.isSafariBrowser(),
    ...describePlayMode(),
  });
}

/** Tells the worker where to ask for the author, in whose name e-mails are queued. */
function describePlayMode(): object | undefined {
  const { isScrivelPlayMode, playModePort } = EnvironmentService;
  // Outside play mode the result is undefined, which adds no fields when it is spread into the
  // message.
  return isScrivelPlayMode ? { isScrivel: true, scrivelPortNumber: playModePort } : undefined;
}

function steerQueue(action: AgentActionType): void {
  const request = {
    action,
    environment: EnvironmentService.environment,
    params: describePlayMode(),
  };
  // Nobody waits for the answer, so a failure has to be caught here; it is logged and raises no
  // trigger.
  AgentWorkerClient.sendRequestToWorker(request).catch((failure: unknown) => {
    LoggerService.error('player', 'Fail to steer the queue of e-mails.', failure);
  });
}
