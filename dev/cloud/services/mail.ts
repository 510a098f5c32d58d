import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import { refuse, type CloudContext } from '../tokens';

interface Email {
  /** The texts of the form, by their names. */
  fields: Record<string, string>;
  /** HTML. */
  body: string;
  attachments: File[];
}

/** Gives a token for each e-mail, and relays it no further than `sent`. */
export class Mail {
  readonly sent: Email[] = [];
  /** The relay answers a message to one of these with a refusal of its own. */
  readonly refusedRecipients = new Set<string>();

  constructor(private readonly cloud: StandInCloud) {
    cloud.routes('playerApi').post('/email/sendEmail', async (context) => {
      const { userId, environment } = cloud.tokens.authorize(context);
      const { to } = await readBody<{ to: string; userId: string }>(context, 'to', 'userId');
      return context.json({ emailToken: cloud.tokens.issue('email', { userId, environment, to }) });
    });
    cloud
      .routes('accountPortal')
      .post('/korvel/v1/player/sendemail', (context) => this.relay(context));
  }

  private async relay(context: CloudContext): Promise<Response> {
    const claims = this.cloud.tokens.authorize(context, 'email');
    this.cloud.tokens.spend(claims);
    const email: Email = { fields: {}, body: '', attachments: [] };
    (await context.req.raw.formData()).forEach((value, name) => {
      if (typeof value === 'string') email.fields[name] = value;
      else if (name === 'attachments') email.attachments.push(value);
    });
    const { to, subject, userId, body = '' } = email.fields;
    if (to !== String(claims['to']) || userId !== claims.userId) {
      refuse(403, 'The token is for another message.');
    }
    if (this.refusedRecipients.has(to)) {
      const Message = 'The recipient is refused ([CURRENT:ERROR_CODE]).';
      return context.json({ Result: false, Code: 8001, Title: 'E-mail not sent', Message });
    }
    this.sent.push({ ...email, body: atob(body) });
    this.cloud.report(`e-mail "${subject}" to ${to}, ${email.attachments.length} attached`);
    return context.json({ Result: true, Code: 0, Title: '', Message: '' });
  }
}
