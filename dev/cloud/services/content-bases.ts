/*
 * Access to a base takes three steps. A player first gets a content token for one user and one
 * experience, then uses it to read the manifests of a base and to get a signature for the base's
 * folder, and finally loads files with that signature. `publish` fills the two stores that these
 * routes read, the manifests by base and the files by path.
 */
import { getMimeType } from 'hono/utils/mime';
import { decodeText } from '../../../src/core/utils/decode-text';
import { BasePublication, type BaseContent } from '../base-publication';
import { toBytes, type Files } from '../publication';
import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import { refuse, type CloudContext } from '../tokens';

interface Manifest {
  type: string;
  /** Only "published" ones are for players. */
  stage: string;
  /** Its path on the host of the content files, below "bases/<identifier>/". */
  key: string;
}

/** The headless content service: its tokens, what it tells of its bases, and their files. */
export class ContentBases {
  /** By the identifiers of their bases. */
  readonly manifests = new Map<string, Manifest[]>();
  /** How often a player may look for changes; without it, tokens don't tell. */
  refreshSeconds: number | undefined;
  /** Of all versions of all bases, by their paths. */
  readonly files: Files = {};

  constructor(private readonly cloud: StandInCloud) {
    // Both are read from the cloud once, here, so the cloud must have created them before it
    // creates this object.
    const { tokens, accounts } = cloud;
    cloud
      .routes('licenses')
      .post('/hcms/tokenforvrk', async (context) => {
        const { userId } = tokens.authorize(context);
        const body = await readBody<{ experienceId: string }>(context, 'experienceId');
        return this.giveToken(context, userId, body.experienceId);
      })
      .get('/hcms/token_app', (context) => {
        const { userId, licenseId, application, experienceId } = context.req.query();
        const account = accounts.find(userId);
        // This route reads no session token. The query has to name an account together with the
        // licenseId that belongs to it, and an application.
        if (!account || account.licenseId !== licenseId || !application) {
          refuse(403, 'The author has no such seat.');
        }
        return this.giveToken(context, userId, experienceId);
      });
    cloud
      .routes('headlessContentApi')
      .get('/bases/:id', (context) => context.json({ manifest: this.open(context) }))
      .get('/bases/:id/:kind{manifest|media}/token', (context) => {
        // Called for its checks alone: without a matching token or an existing base, no signature
        // is given.
        this.open(context);
        const expireDelay = tokens.lifetimes.content;
        // The signature is for the folder of the whole base, whichever of the two kinds was asked
        // for.
        const signCookies = tokens.signPath(`/bases/${context.req.param('id')}/`, expireDelay);
        return context.json({ cloudFront: { expireDelay, signCookies } });
      });
    cloud.routes('headlessContentFiles').get('/bases/*', (context) => {
      tokens.requireSignature(context);
      // Without the leading slash the path is a key of `files`: "/bases/b1/x.json" is looked up as
      // "bases/b1/x.json".
      const path = decodeText(new URL(context.req.url).pathname.slice(1));
      const bytes = toBytes(this.files[path] ?? refuse(404, 'There is no such file.'));
      const type = getMimeType(path) ?? 'application/octet-stream';
      return context.body(bytes, 200, {
        'content-type': type,
        'content-length': `${bytes.length}`,
      });
    });
  }

  publish(baseId: string, content: BaseContent): void {
    const { files, manifests } = new BasePublication(baseId, content);
    // Files add up over versions, and one with the same path is overwritten, while the manifests
    // of the base are replaced as a whole. Files of earlier versions thus stay available under
    // their own paths.
    Object.assign(this.files, files);
    this.manifests.set(baseId, manifests);
  }

  private giveToken({ env }: CloudContext, userId: string, experienceId: string): Response {
    const [environment] = env.environments;
    // The user and experience in these claims are what `open` later compares with the request's
    // headers.
    const claims = { userId, experienceId, environment, refreshHcmsBases: this.refreshSeconds };
    return Response.json({ token: this.cloud.tokens.issue('content', claims) });
  }

  /**
   * Gives the manifests of the base in the path, after checking that the headers name the same
   * user and experience as the content token. A mismatch ends in 403, an unknown base in 404.
   */
  private open(context: CloudContext): Manifest[] {
    const { userId, experienceId } = this.cloud.tokens.authorize(context, 'content');
    const { req } = context;
    if (req.header('user-id') !== userId || req.header('experience-id') !== experienceId) {
      refuse(403, 'The token is for another user or experience.');
    }
    return this.manifests.get(req.param('id') ?? '') ?? refuse(404, 'There is no such base.');
  }
}
