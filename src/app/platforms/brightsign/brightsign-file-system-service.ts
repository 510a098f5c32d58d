/*
 * Sets up the shared disk file system for the device's card, with `KorvelData` as the data root
 * and the same folder under `/sd:` as the prefix of sources.
 */
import { DiskFileSystemService } from '../disk/disk-file-system-service';
import { CardVolume } from '../disk/disk-volume';
import { cardFolder } from './device-objects';

export class BrightSignFileSystemService extends DiskFileSystemService {
  constructor() {
    super(
      { workingDirectory: cardFolder, dataRoot: 'KorvelData', sourcePrefix: '/sd:/KorvelData/' },
      new CardVolume(),
    );
  }
}
