export interface UpdateProgress {
  totalBytes: number;
  totalDownloaded: number;
}

/** The base of what the platforms do to replace the player by another version. */
export class CommonPlayerUpdateService {
  /** Without an address the platform takes its default package. */
  async updatePlayer(
    _url?: string,
    _onStarted?: (version: string | null) => void,
    _onProgress?: (progress: UpdateProgress) => void,
  ): Promise<null> {
    return null;
  }

  async cancelUpdatePlayer(): Promise<void> {}

  rebootDevice(): void {}
}

/** A success would let the caller wait for a restart that never comes. */
class MissingPlayerUpdateService extends CommonPlayerUpdateService {
  override async updatePlayer(): Promise<null> {
    throw new Error('Method not implemented.');
  }
}

export class PlayerUpdateService {
  /** Installed by the start-up where the player can update itself. */
  static instance: CommonPlayerUpdateService | undefined;

  static getInstance(): CommonPlayerUpdateService {
    PlayerUpdateService.instance ??= new MissingPlayerUpdateService();
    return PlayerUpdateService.instance;
  }
}
