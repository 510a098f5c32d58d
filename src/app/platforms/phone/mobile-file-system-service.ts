import { Capacitor } from '@capacitor/core';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { DeviceFileSystemService } from '../shared/device-file-system-service';
import { isInside } from '../shared/file-paths';
import { dataRoot, PhoneVolume } from './phone-volume';

export class MobileFileSystemService extends DeviceFileSystemService {
  constructor(protected override readonly volume = new PhoneVolume()) {
    super(volume, [dataRoot]);
  }

  override async convertFileSource(path: string): Promise<string> {
    await this.volume.rootKnown;
    return super.convertFileSource(path);
  }

  protected toLocation(path: string): string {
    const { rootUri } = this.volume;
    const clean = SanitizerUtils.sanitizePath(path);
    const rest = (isInside(clean, rootUri) ? clean.slice(rootUri.length) : clean).replace(
      /^\//,
      '',
    );
    // The plug-in would take a path with a scheme for an address, wherever that leads.
    if (/^[^/]*:/.test(rest)) {
      return rest;
    }
    return rest ? `${dataRoot}/${rest}` : dataRoot;
  }

  protected toPath(location: string): string {
    return location.slice(dataRoot.length + 1);
  }

  protected async toAddress(location: string): Promise<string> {
    return Capacitor.convertFileSrc(await this.volume.toUri(location));
  }
}
