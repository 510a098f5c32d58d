import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { DeviceFileSystemService } from '../shared/device-file-system-service';
import { isInside } from '../shared/file-paths';
import { exists } from '../shared/volume';
import { resolveFile } from './display-interfaces';
import { privateRoot, TizenVolume } from './tizen-volume';

export class TizenFileSystemService extends DeviceFileSystemService {
  constructor() {
    super(new TizenVolume(), [privateRoot]);
  }

  override async deleteFile(path: string, deleteEmptyParent = false): Promise<boolean> {
    return (await exists(this.volume, privateRoot)) && super.deleteFile(path, deleteEmptyParent);
  }

  protected toLocation(path: string): string {
    return SanitizerUtils.sanitizePath(
      isInside(path, privateRoot) ? path : `${privateRoot}/${path}`,
    );
  }

  protected toPath(location: string): string {
    return location.slice(privateRoot.length + 1);
  }

  /** Only what exists has an address. */
  protected async toAddress(location: string): Promise<string> {
    try {
      return (await resolveFile(location, 'r')).toURI();
    } catch {
      LoggerService.debug(LogLevel.Warning, 'tizen', `Fail to convert '${location}' into URI.`);
      return '';
    }
  }
}
