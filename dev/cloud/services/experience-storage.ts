/*
 * Published experiences are kept in one map, from which players get their lists, credentials,
 * thumbnails and files. A player lists experiences by kind, asks for credentials to one of them,
 * and then loads its files with the signature from those. The kinds that `findKinds` gives decide
 * both what is listed and who gets credentials. Downloads can be slowed down, and then all of them
 * share one simulated line.
 */
import { getMimeType } from 'hono/utils/mime';
import { decodeText } from '../../../src/core/utils/decode-text';
import type { StoredFile } from '../../../src/loading/conversion/stored-experience';
import { addressFor, storageAddress } from '../hosts';
import { Publication, toBytes, type Files, type Listing } from '../publication';
import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import { refuse, type CloudContext } from '../tokens';
import { ConnectionFailure, wait } from '../troubles';

/**
 * In bytes. A slowed download waits once per chunk, so smaller chunks make its progress smoother.
 */
const chunkLength = 16_384;

/** The lists of experiences, the credentials for their files, and the storage that holds those. */
export class ExperienceStorage {
  /** By their identifiers. */
  readonly publications = new Map<string, Publication>();
  /** How long all files of an experience take together, so that a person can watch the progress. */
  secondsPerDownload = 0;
  /**
   * The time in milliseconds until which chunks are already booked on the shared line. A time in
   * the past means that it is idle.
   */
  private lineBusyUntil = 0;

  constructor(private readonly cloud: StandInCloud) {
    cloud
      .routes('playerApi')
      .post('/experiences', (context) => this.list(context))
      .post('/experience/:id', (context) => this.giveCredentials(context));
    cloud
      .routes('storage')
      .get('/thumbnails/:id', (context) => this.sendThumbnail(context))
      .get('/experiences/:id/*', (context) => this.sendFile(context));
  }

  /** Adds an experience, or a newer version of it, which is listed as the one before unless told. */
  publish(stored: StoredFile, files: Files = {}, listing: Listing = {}): Publication {
    const previous = this.publications.get(stored.presentation.id);
    // The name and date of the version before are not carried over, so the new version takes the
    // name in its stored file and the current time. Other members stay, unless `listing` has them:
    // even an explicit undefined there clears the old value.
    const kept = { ...previous?.listing, name: undefined, date: undefined };
    const publication = new Publication(stored, files, { ...kept, ...listing }, previous);
    // Replacing a key keeps its place in a Map, so an update doesn't move the experience within
    // the lists.
    this.publications.set(publication.id, publication);
    return publication;
  }

  find(id = ''): Publication {
    return this.publications.get(id) ?? refuse(404, 'There is no such experience.');
  }

  /** Where the files of an experience lie and what opens them, for the sender of this request. */
  open({ req }: CloudContext, id: string, seconds: number) {
    return {
      // The player finds an experience's cache by this last segment.
      experienceDomain: addressFor(req, `${storageAddress}/experiences`),
      credentials: this.cloud.tokens.signPath(`/experiences/${id}/`, seconds),
    };
  }

  private async list(context: CloudContext): Promise<Response> {
    const { userId } = this.cloud.tokens.authorize(context);
    const { kinds } = await readBody<{ kinds: string }>(context, 'kinds');
    const storage = addressFor(context.req, storageAddress);
    const experiences = [...this.publications.values()]
      .filter((publication) => this.findKinds(publication, userId).includes(kinds))
      .map(({ id, name, owner, lastModificationDate, listing }) => ({
        id,
        name,
        lastModificationDate,
        description: listing.description ?? '',
        location: `${storage}/experiences/${id}/${id}.kvx`,
        // With a query, since the player appends to one.
        thumbnail: listing.thumbnail
          ? `${storage}/thumbnails/${id}?v=${Date.parse(lastModificationDate)}`
          : '',
        sharedBy: kinds === 'SHAREDWITHME' ? { SharedBy: owner.email } : undefined,
      }));
    return context.json({ experiences });
  }

  /**
   * One publication can be of several kinds at once: an example that belongs to a staff account is
   * both MINE and MARKET for that account. An empty result means that the user has no access.
   */
  private findKinds({ owner, listing }: Publication, userId: string): string[] {
    const kinds = {
      MINE: owner.userId === userId,
      SHAREDWITHME: listing.sharedWith?.some((account) => account.userId === userId),
      MARKET: listing.isExample && this.cloud.accounts.find(userId)?.isStaff,
    };
    return Object.entries(kinds).flatMap(([kind, applies]) => (applies ? [kind] : []));
  }

  private giveCredentials(context: CloudContext): Response {
    const { tokens } = this.cloud;
    const { userId } = tokens.authorize(context);
    if (context.req.header('korvel-access-method') !== 'aws-cf') {
      refuse(400, 'The access method is unknown.');
    }
    const publication = this.find(context.req.param('id'));
    // Any kind is enough here, whichever list the player found the experience in.
    if (this.findKinds(publication, userId).length === 0) {
      refuse(403, 'The experience is not open to this account.');
    }
    // The signature inside is limited to this experience's folder and to the storage lifetime. It
    // travels within a token, not as plain JSON.
    const access = this.open(context, publication.id, tokens.lifetimes.storage);
    return context.json({ storageConfToken: tokens.issue('storage', access) });
  }

  private sendThumbnail({ req }: CloudContext): Response {
    const { fileName, content } =
      this.find(req.param('id')).listing.thumbnail ?? refuse(404, 'There is no thumbnail.');
    const bytes = toBytes(content);
    return new Response(bytes, { headers: describeFile(fileName, bytes) });
  }

  private sendFile(context: CloudContext): Response {
    this.cloud.tokens.requireSignature(context);
    const { req } = context;
    const { id, name, storedFile, files } = this.find(req.param('id'));
    // Drops the empty part before the first slash, "experiences" and the identifier:
    // "/experiences/x1/Files/a.png" becomes "Files/a.png", and the file is then found as "a.png".
    const path = decodeText(new URL(req.url).pathname.split('/').slice(3).join('/'));
    // A player that knows only the identifier asks for the second.
    if (path === `${id}.kvx.json` || path === 'kvx.json') {
      this.cloud.report(`a player reads "${name}"`);
      return context.body(storedFile, 200, { 'content-type': 'application/json' });
    }
    const file = path.startsWith('Files/') ? files.get(path.slice('Files/'.length)) : undefined;
    const { bytes } = file ?? refuse(404, 'There is no such file.');
    // The sum over all files of the experience, so that each takes its share of
    // `secondsPerDownload`. The stored JSON is not counted, as it is sent without delay.
    const total = [...files.values()].reduce((sum, { bytes }) => sum + bytes.length, 0);
    // An empty file is sent directly. If all files were empty, the total would be 0 and the
    // division in `trickle` would give no number.
    const isSlow = this.secondsPerDownload > 0 && bytes.length > 0;
    const body = isSlow ? this.trickle(req.url, bytes, total) : bytes;
    return new Response(body, { headers: describeFile(path, bytes) });
  }

  /** All files share one line, however many a player asks for at once. */
  private trickle(address: string, bytes: Uint8Array, total: number): ReadableStream {
    let sent = 0;
    return new ReadableStream({
      pull: async (stream) => {
        // `subarray` stops at the end of the data: 20,000 bytes give chunks of 16,384 and 3,616.
        // `sent` may then exceed the length, hence the `>=` below.
        const chunk = bytes.subarray(sent, (sent += chunkLength));
        const duration = (chunk.length / total) * this.secondsPerDownload * 1000;
        // Books the chunk behind those already waiting, before the first await, so that parallel
        // downloads can't take the same slot. With 65,536 bytes in total and 8 seconds, a full
        // chunk takes 2,000 ms; two that are asked for at once on an idle line arrive after about
        // 2 and 4 seconds.
        this.lineBusyUntil = Math.max(this.lineBusyUntil, Date.now()) + duration;
        await wait(this.lineBusyUntil - Date.now());
        // Checked after each wait, so that a trouble which begins during a download breaks it off
        // midway. The throw puts the stream into its error state.
        if (this.cloud.troubles.refuses(address)) throw new ConnectionFailure();
        stream.enqueue(chunk);
        if (sent >= bytes.length) stream.close();
      },
    });
  }
}

/**
 * The length is that of the whole file, also when the body is sent in slow chunks.
 */
function describeFile(name: string, bytes: Uint8Array): Record<string, string> {
  return {
    'content-type': getMimeType(name) ?? 'application/octet-stream',
    'content-length': String(bytes.length),
  };
}
