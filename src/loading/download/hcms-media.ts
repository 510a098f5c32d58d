import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { withoutQuery } from '../../core/utils/without-query';
import type { FetchOptions } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';

/** An entry of a base's manifest whose content is a file of its own. */
export interface MediaElement {
  /** "longText", or the kind of a media file. */
  elementType?: string;
  media: {
    mediaId: string;
    /** Bytes. */
    size: number;
    bucketName: string;
    category: string;
    fileName: string;
    fileExtension: string;
    /** Set when a download starts. */
    mediaUrl?: string;
  };
}

export function isLongText({ elementType }: MediaElement): boolean {
  return elementType === 'longText';
}

export function getContentHost(): string {
  return PlayerAPIService.getHCMSUrl(EnvironmentService.environment);
}

/** The address of the media, without the query that opens it. */
export function createMediaFilePath(baseId: string, { media }: MediaElement): string {
  const folder = [media.bucketName, baseId, 'media', media.category, media.mediaId].join('/');
  return `${getContentHost()}/${folder}/${encodeURIComponent(media.fileName)}.${media.fileExtension}`;
}

/** Fails on an error page, which must not be shown as the text. Writes no row of the cache index. */
export async function fetchLongText(
  request: string,
  options: FetchOptions,
  signal?: AbortSignal,
): Promise<string> {
  const address = SanitizerUtils.sanitizeUrl(request);
  const response = await FetchService.fetch(address, { signal }, options, undefined, false);
  if (!response?.ok) {
    throw new Error(`Request failed: ${withoutQuery(address)}(${response?.status})`);
  }
  return response.text();
}
