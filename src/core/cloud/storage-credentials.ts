import { ErrorCode } from '../errors/error-code';
import { PlayerError } from '../errors/player-error';

export interface StorageCredentialsProvider {
  /**
   * Obtains the credentials that sign the addresses of an experience's files, and gives the base
   * address of these files. Fails with a `PlayerError`.
   */
  updateExperienceCredentials(
    experienceId: string,
    isRefreshedAutomatically?: boolean,
  ): Promise<string>;
  stopExperienceCredentialRefresh(experienceId: string): void;
}

/** Where the loading of experiences finds the cloud layer's credentials. */
export class StorageCredentials {
  /** Installed by the cloud layer. */
  static instance: StorageCredentialsProvider | undefined;

  static getInstance(): StorageCredentialsProvider {
    if (!StorageCredentials.instance) {
      throw new PlayerError(
        ErrorCode.ExperienceGetCredentialsFailed_20411,
        undefined,
        'No provider of storage credentials is installed.',
      );
    }
    return StorageCredentials.instance;
  }
}
