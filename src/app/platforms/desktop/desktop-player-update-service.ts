import { deploymentSettings } from '../../../core/environment/deployment-settings';
import type { DesktopShellChannel } from '../../../core/platform/desktop-shell';
import {
  CommonPlayerUpdateService,
  type UpdateProgress,
} from '../../../core/platform/player-update-service';
import { SystemInfoService } from '../../../core/platform/system-info-service';
import { isTrustedUpdateAddress } from '../../../core/platform/update-address';

type ShellListener = Parameters<DesktopShellChannel['on']>[1];

/** The shell downloads the release, installs it and restarts the player. */
export class DesktopPlayerUpdateService extends CommonPlayerUpdateService {
  /** Ends the running update for its caller. */
  private finish: ((failure?: Error) => void) | undefined;

  constructor(private readonly channel: DesktopShellChannel) {
    super();
  }

  override async updatePlayer(
    url?: string,
    onStarted?: (version: string | null) => void,
    onProgress?: (progress: UpdateProgress) => void,
  ): Promise<null> {
    const defaultFolder = deploymentSettings.playerUpdates.windows;
    const folder = url ? url.slice(0, url.lastIndexOf('/') + 1) : defaultFolder;
    const version = url?.split('/').at(-2) ?? null;
    if (version === SystemInfoService.getInstance().getApplicationVersion().replaceAll('+', '-')) {
      throw createFailure('Same version is running');
    }
    if (!isTrustedUpdateAddress(folder, defaultFolder)) {
      throw createFailure('The address is not trusted');
    }
    if (this.finish) {
      throw createFailure('Another update is running');
    }
    return new Promise((resolve, reject) => {
      const listeners = Object.entries<ShellListener>({
        'update-player-failed': (_event, _value, reason) => this.finish?.(createFailure(reason)),
        'update-player-started': () => onStarted?.(version),
        'update-player-progress': (_event, information) => {
          const { transferred, total } = information as { transferred: number; total: number };
          onProgress?.({ totalDownloaded: transferred, totalBytes: total });
        },
        'update-player-ended': () => this.finish?.(),
      });
      this.finish = (failure) => {
        this.finish = undefined;
        // Only these: the dashboard listens to the same messages.
        listeners.forEach(([name, listener]) => this.channel.removeListener(name, listener));
        return failure ? reject(failure) : resolve(null);
      };
      listeners.forEach(([name, listener]) => this.channel.on(name, listener));
      this.channel.send('update-player', folder);
    });
  }

  override async cancelUpdatePlayer(): Promise<void> {
    this.finish?.();
    this.channel.send('cancel-update-player');
  }
}

function createFailure(reason: unknown): Error {
  return new Error(`Update Player Failed, ${String(reason)}`);
}
