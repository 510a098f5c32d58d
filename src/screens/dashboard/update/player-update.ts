/*
 * Leads from the question whether there is a newer release to its download by the shell.
 * checkForUpdate shows the answer as a dialog, whose "Update" starts the download; from then on
 * the shell's messages drive the signals that the screen reads. The listeners are bound for one
 * download and removed at its end, on cancelling and on disposal.
 */
import { signal } from '@angular/core';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DialogService } from '../../../core/errors/dialog-service';
import { ErrorCode } from '../../../core/errors/error-code';
import { I18nService } from '../../../core/errors/i18n-service';
import { LoggerService } from '../../../core/logging/logger-service';
import { DesktopShell } from '../../../core/platform/desktop-shell';
import { OS } from '../../../core/platform/os';
import { findNewerRelease, type Release } from './releases';

/** An update of the desktop player that somebody asks for on the device. */
export class PlayerUpdate {
  /**
   * Worked out once, when the object is made; all three conditions must hold.
   */
  readonly isOffered =
    EnvironmentService.traits.hasBuildPerSystem &&
    EnvironmentService.os === (OS.Windows as string) &&
    !EnvironmentService.isScrivelPlayMode;
  readonly isLoadingUpdate = signal(false);
  readonly isDownloadingUpdate = signal(false);
  readonly percentage = signal(0);

  /**
   * A check can't be called back, so this keeps its late answer from opening a dialog.
   */
  private isDisposed = false;
  /** The agent's updates listen to the same messages: only these listeners are ours to remove. */
  private readonly listeners = Object.entries<(event: unknown, ...values: unknown[]) => void>({
    'update-player-started': () => this.isDownloadingUpdate.set(true),
    'update-player-progress': (_event, information) => {
      const { transferred, total } = information as { transferred: number; total: number };
      // 50 of 200 gives 25. An unknown total of 0 gives 0 and not NaN.
      this.percentage.set(total > 0 ? (100 * transferred) / total : 0);
    },
    'update-player-ended': () => this.endDownload(),
    'update-player-failed': (_event, _value, reason) => {
      // The reason comes as the third argument, after the event and a value that is not used here.
      LoggerService.error('player', 'Fail to update the player.', reason);
      this.endDownload();
      showFailure();
    },
  });

  async checkForUpdate(): Promise<void> {
    this.isLoadingUpdate.set(true);
    // A failure comes back as a value and not as an exception, so the next line is reached and the
    // loading ends.
    const release = await findNewerRelease();
    this.isLoadingUpdate.set(false);
    if (this.isDisposed) {
      return;
    }
    if (release === 'failed') {
      showFailure();
    } else if (release === 'none') {
      DialogService.showDialog({
        title: 'No update available.',
        message: 'The version you are using is already the latest version.',
      });
    } else {
      this.offer(release);
    }
  }

  cancelPlayerUpdate(): void {
    // Before the shell has said that it started, there is nothing to cancel. The listeners go
    // first, so later messages of the cancelled download change nothing.
    if (this.isDownloadingUpdate()) {
      this.endDownload();
      DesktopShell.channel?.send('cancel-update-player');
    }
  }

  /** A download goes on in the shell. */
  dispose(): void {
    this.isDisposed = true;
    this.unbindFromPlayerUpdateEvents();
  }

  private offer({ version, folder }: Release): void {
    const link = `<a href="${deploymentSettings.releaseNotes}" target="_blank" rel="noopener"> here</a>`;
    // The link needs the message to be shown as HTML. "Cancel" has no callback, so nothing is sent
    // to the shell.
    DialogService.showDialog({
      title: 'New version available!',
      message:
        `Version ${version} is available. <br>You can read the Release Notes ${link}.<br>` +
        'Would you like to update to this version? <br><br>Note: Player will restart automatically.',
      isHtml: true,
      actions: [
        {
          name: 'Update',
          displayName: 'Update',
          isDefaultChoice: true,
          callback: () => this.download(folder),
        },
        { name: 'Cancel', displayName: 'Cancel' },
      ],
    });
  }

  private download(folder: string): void {
    // The shell may never have answered the last request.
    this.unbindFromPlayerUpdateEvents();
    // Bound before the request is sent, so that no early message is missed. The download counts as
    // running when "started" arrives, not yet here.
    this.listeners.forEach(([name, listener]) => DesktopShell.channel?.on(name, listener));
    DesktopShell.channel?.send('update-player', folder);
  }

  /**
   * Shared by success, failure and cancelling; the percentage goes back to 0 for the next
   * download.
   */
  private endDownload(): void {
    this.unbindFromPlayerUpdateEvents();
    this.isDownloadingUpdate.set(false);
    this.percentage.set(0);
  }

  private unbindFromPlayerUpdateEvents(): void {
    // Needs the same function objects that were bound, which is why they are kept in a field.
    // Removing some that are not bound is harmless.
    this.listeners.forEach(([name, listener]) =>
      DesktopShell.channel?.removeListener(name, listener),
    );
  }
}

function showFailure(): void {
  const { title, message } = I18nService.getErrorMessages(ErrorCode.UpdatePlayerFailed_20301);
  DialogService.showDialog({ title, message });
}
