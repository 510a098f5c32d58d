import type { EmailAttachment, EmailMessage } from '../../../core/cloud/email-message';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { DatabaseService } from '../../../core/storage/database-service';
import type { User } from '../authoring-tool-user';

export interface EmailQueue {
  add(message: EmailMessage, user: User): Promise<void>;
  /** Of the messages that this user may send, oldest first. */
  listIds(user: User): Promise<number[]>;
  get(id: number): Promise<EmailMessage | undefined>;
  remove(id: number): Promise<void>;
}

/** Outlives restarts. A message belongs to the user who wrote it, so without one none is kept. */
export class StoredEmails implements EmailQueue {
  private readonly database;

  constructor(environment: PlayerEnvironment) {
    this.database = DatabaseService.emailsDB(environment);
  }

  /** A visitor who taps "Send" again and again while the network is down sends one. */
  async add(message: EmailMessage, { userId, licenseId }: User): Promise<void> {
    if (!userId) {
      return;
    }
    const body = { ...message };
    if (message.isSafari && message.attachments) {
      body.attachments = await Promise.all(message.attachments.map(moveContentOut));
    }
    const { emails } = this.database;
    await this.database.transaction('rw', emails, async () => {
      const twin = emails.where({ userId }).filter((row) => areEqual(row.body, body));
      if (!(await twin.first())) {
        await emails.add({ body, userId, licenseId });
      }
    });
  }

  async listIds({ userId }: User): Promise<number[]> {
    return userId ? this.database.emails.where({ userId }).primaryKeys() : [];
  }

  async get(id: number): Promise<EmailMessage | undefined> {
    const body = (await this.database.emails.get(id))?.body;
    return body && { ...body, attachments: body.attachments?.map(moveContentIn) };
  }

  remove(id: number): Promise<void> {
    return this.database.emails.delete(id);
  }
}

export class EmailsInMemory implements EmailQueue {
  private readonly messages = new Map<number, EmailMessage>();
  private nextId = 0;

  async add(message: EmailMessage): Promise<void> {
    this.messages.set(this.nextId++, message);
  }

  async listIds(): Promise<number[]> {
    return [...this.messages.keys()];
  }

  async get(id: number): Promise<EmailMessage | undefined> {
    return this.messages.get(id);
  }

  async remove(id: number): Promise<void> {
    this.messages.delete(id);
  }
}

async function moveContentOut({ file, fileName }: EmailAttachment): Promise<EmailAttachment> {
  return {
    fileName,
    file: new Blob([], { type: file.type }),
    arrayBuffer: await file.arrayBuffer(),
  };
}

function moveContentIn({ file, fileName, arrayBuffer }: EmailAttachment): EmailAttachment {
  return { fileName, file: arrayBuffer ? new Blob([arrayBuffer], { type: file.type }) : file };
}

function areEqual(first: EmailMessage, second: EmailMessage): boolean {
  const describe = (message: EmailMessage, name: string) =>
    JSON.stringify(
      name === 'attachments'
        ? (message.attachments ?? []).map(describeAttachment).sort()
        : (message[name] ?? null),
    );
  return Object.keys({ ...first, ...second }).every(
    (name) => describe(first, name) === describe(second, name),
  );
}

function describeAttachment({ file, fileName, arrayBuffer }: EmailAttachment): string {
  return `${arrayBuffer?.byteLength ?? file.size} ${fileName}`;
}
