import { toPort } from '../../core/environment/url-parameters';
import { LoggerService } from '../../core/logging/logger-service';
import { cloudFetch, readJsonRecord } from './cloud-fetch';

export interface User {
  userId?: string;
  /** The account's seat. */
  licenseId?: string;
}

export interface PlayModeParams {
  isScrivel?: boolean;
  /** As the page's address has it. */
  scrivelPortNumber?: string | number | null;
}

/** Play mode has no session of its own: the author is signed in to the tool. Empty when that doesn't tell. */
export async function askAuthoringToolUser({ scrivelPortNumber }: PlayModeParams): Promise<User> {
  try {
    const response = await cloudFetch(`http://localhost:${toPort(scrivelPortNumber)}/korvel/user`);
    const user = response.ok ? await readJsonRecord<User>(response) : undefined;
    return { userId: user?.userId, licenseId: user?.licenseId };
  } catch (failure) {
    LoggerService.log('worker', 'The authoring tool did not tell its user.', failure);
    return {};
  }
}
