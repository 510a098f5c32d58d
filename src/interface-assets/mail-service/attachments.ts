/*
 * Turns an item of the sharing queue into a file with a name, ready to attach to an e-mail. For a
 * workbook it asks first for the copy that was edited in the experience, after waiting for saves
 * still under way. Other items, and workbooks without such a copy, come from the cache. The blob
 * then gets a type if it has none, and its name comes from the address or, for a data address,
 * from that type.
 */
import type { SharingQueueItem } from '../../behaviors/sharing/sharing-queue';
import type { EmailAttachment } from '../../core/cloud/email-message';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ResourceService } from '../../core/resources/resource-service';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { withoutQuery } from '../../core/utils/without-query';
import { FetchService } from '../../loading/fetch/fetch-service';
import { finishWorkbookSaves } from '../shared/workbook-saves';

/** Of a workbook, what the experience has made of it. */
export async function readAttachment(
  { uri, contentType }: SharingQueueItem,
  isWorkbook: boolean,
): Promise<EmailAttachment> {
  // An empty result from the first reading leads on to the cache, so a workbook that nobody edited
  // is attached as it was loaded.
  const content = (isWorkbook && (await readEditedCopy(uri))) || (await readFromCache(uri));
  // A file system knows no types.
  const file = content.type ? content : new Blob([content], { type: contentType });
  return { file, fileName: findFileName(uri, file) };
}

async function readEditedCopy(address: string): Promise<Blob | undefined> {
  // The action before this one may have added the row that the e-mail is about.
  await finishWorkbookSaves();
  // Edited copies are kept under the original address, so the address from the queue has to be
  // traced back first.
  const key = await ResourceService.getResourceOriginalUrl(address);
  return key ? (await ResourceService.getUpdatedResource(key))?.fileContent : undefined;
}

async function readFromCache(address: string): Promise<Blob> {
  const options = {
    ...FetchService.getCacheOptionsPath(address),
    encoding: 'blob',
    ignoreSearch: true,
    useCacheAPI: !EnvironmentService.isScrivelPlayMode,
  };
  const message = `Cannot fetch ${address} from cache`;
  const response = await FetchService.fetch(
    SanitizerUtils.sanitizeUrl(address),
    undefined,
    options,
    undefined,
    false,
  ).catch((cause: unknown) => {
    LoggerService.error('MailService', 'failed to fetch file', cause);
    // The caller gets one error with the address in it, and the first failure stays attached as
    // its cause.
    throw new Error(`${message} : ${String(cause)}`, { cause });
  });
  if (!response?.ok) {
    throw new Error(message);
  }
  return response.blob();
}

/** The address of a snapshot is the picture itself, and holds no name. */
function findFileName(address: string, { type }: Blob): string {
  if (address.startsWith('data:')) {
    // A picture of type image/png becomes attachment.png, and a blob without a type becomes
    // attachment.bin.
    return `attachment.${/\/(\w+)/.exec(type)?.[1] ?? 'bin'}`;
  }
  // The query must go before the last slash is sought: notes.txt?v=a/b would otherwise be named b.
  const path = withoutQuery(address);
  return path.slice(path.lastIndexOf('/') + 1);
}
