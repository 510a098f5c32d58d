import type { ResourceDownloadItem } from '../../core/storage/database-records';
import { withoutQuery } from '../../core/utils/without-query';
import { watchBody } from '../fetch/watched-body';

/** Pictures, videos, sounds, fonts and documents, which are never HTML or JSON. */
const mediaName =
  /\.(a?png|avif|bmp|gif|hei[cf]|ico|jpe?g?|svgz?|tiff?|webp|3gp|mkv|m?ts|m4v|mp4v?|mpe?g|ogv|mov|webm|aac|flac|m4a|mp[23]|og[ag]|opus|wav|weba|kvfc?|kvo|otf|tt[cf]|woff2?|pdf)$/i;

/**
 * Fails when a network's sign-in page or a service's error has come in place of the file, with status 200. A
 * server that only calls a picture a page delivers it in the declared length.
 */
export async function refuseSubstitute(
  response: Response,
  { url, length }: ResourceDownloadItem,
  onBytes: () => void,
): Promise<Response> {
  const type = response.headers.get('content-type') ?? '';
  const isSuspicious =
    response.ok &&
    mediaName.test(withoutQuery(url)) &&
    /^(text\/html|application\/json)\b/i.test(type);
  if (!isSuspicious) {
    return response;
  }
  const body = await watchBody(response, null, false, onBytes).response.blob();
  if (body.size !== length) {
    throw new Error(`'${url}' came as "${type}".`);
  }
  return new Response(body, response);
}
