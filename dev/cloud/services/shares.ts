import type { StandInCloud } from '../stand-in-cloud';
import { refuse, type CloudContext } from '../tokens';

export interface Share {
  experienceId: string;
  mode: 'view' | 'license';
  /** Until when it may be played offline. */
  retentionLimit?: string;
  /** It asks for a sign-in on the web, which nobody has here. */
  isPrivate?: boolean;
}

/** Grants access to the experiences that their owners have shared on the web. */
export class Shares {
  /** By their identifiers, which a player gives with a "/" before them. */
  readonly all = new Map<string, Share>();

  constructor(private readonly cloud: StandInCloud) {
    cloud
      .routes('webApplication')
      .get('/experiences/requestAccess/:id', (context) => this.grant(context));
  }

  private grant(context: CloudContext): Response {
    const { tokens, storage } = this.cloud;
    if (context.req.header('korvel-access-method') !== 'signed-url') {
      refuse(400, 'The access method is unknown.');
    }
    const share = this.all.get(context.req.param('id') ?? '');
    if (!share) {
      const texts = { title: 'Experience not found', error: 'Nothing is shared under this link.' };
      return context.json({ ...texts, icon: 'link_off', errorCode: 20201 }, 404);
    }
    const { experienceId, mode, retentionLimit, isPrivate } = share;
    if (isPrivate) refuse(401, 'The experience is private.');
    const { userId, licenseId } = storage.find(experienceId).owner;
    const access = storage.open(context, experienceId, tokens.lifetimes.grant);
    const [environment] = context.env.environments;
    const claims = { userId, licenseId, environment, mode, retentionLimit };
    return context.json({
      token: tokens.issue('grant', { ...claims, tokens: access.credentials }),
      kvx: `${experienceId}.kvx.json`,
      experienceId,
      sourceDomain: access.experienceDomain,
    });
  }
}
