import { CommonPlayerUpdateService } from '../../../core/platform/player-update-service';
import { display, type DisplayError } from './display-interfaces';

/** Only starts the update: the display downloads from its own server, and installs by itself. */
export class TizenPlayerUpdateService extends CommonPlayerUpdateService {
  override async updatePlayer(
    url = '',
    onStarted?: (version: string | null) => void,
  ): Promise<null> {
    const updater = display.b2bapis?.paymentdownload;
    if (!updater) {
      throw new Error(
        'Fail to update player, no update possible on this device. Please use URL Launcher from Menu to update it.',
      );
    }
    try {
      const name = url.slice(url.lastIndexOf('/') + 1).replace('.zip', '');
      onStarted?.(name || null);
      updater.update(getPackagePath(url, name), true);
      return null;
    } catch (failure) {
      console.error(failure);
      const { code } = failure as DisplayError;
      throw new Error(`Fail to update player, code: ${code}`, { cause: failure });
    }
  }
}

function getPackagePath(url: string, name: string): string {
  const branch = url.indexOf('branches/');
  if (branch >= 0) {
    return `/samsung-kiosk/${url.slice(branch)}`;
  }
  return name ? `/samsung-kiosk/public/${name}.zip` : '/samsung/kiosk';
}
