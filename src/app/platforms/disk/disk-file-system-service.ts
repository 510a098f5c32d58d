import type { FileWatcher } from '../../../core/platform/file-system-service';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { DeviceFileSystemService } from '../shared/device-file-system-service';
import { encodePath, isInside } from '../shared/file-paths';
import { DiskVolume } from './disk-volume';
import { loadFileWatching } from './host-files';

export interface DiskLayout {
  /** Where earlier generations of the player kept their caches. */
  workingDirectory: string;
  /** The working directory, when absent. */
  dataRoot?: string;
  /** For headless content. The folder "hcms" of the data root, when absent. */
  contentRoot?: string;
  /** What the addresses begin with under which the host serves the files to the page. */
  sourcePrefix: string;
}

/** The paths of headless content begin with this folder, wherever its root is. */
const contentFolder = 'hcms';
/** Well below the two seconds that a spreadsheet waits to hear of its own write. */
const watchInterval = 500;

/** The files of the desktop shell and of signage players. */
export class DiskFileSystemService extends DeviceFileSystemService {
  protected override readonly listsFolders = false;
  private readonly workingDirectory: string;
  private readonly dataRoot: string;
  private readonly contentRoot: string;
  private readonly sourcePrefix: string;

  constructor(layout: DiskLayout, volume = new DiskVolume()) {
    const dataRoot = resolve(layout.workingDirectory, layout.dataRoot ?? '');
    const contentRoot = layout.contentRoot
      ? resolve(layout.workingDirectory, layout.contentRoot)
      : dataRoot && resolve(dataRoot, contentFolder);
    super(volume, [dataRoot, contentRoot]);
    this.workingDirectory = layout.workingDirectory;
    this.dataRoot = dataRoot;
    this.contentRoot = contentRoot;
    this.sourcePrefix = layout.sourcePrefix;
  }

  override async convertFileSource(path: string): Promise<string> {
    const { sourcePrefix } = this;
    if (!path.startsWith(sourcePrefix)) {
      return super.convertFileSource(path);
    }
    // An address already, which must not be encoded twice.
    const address = SanitizerUtils.sanitizePath(path);
    return address.startsWith(sourcePrefix) ? address : sourcePrefix;
  }

  /** Folders stay, also empty ones. */
  override deleteFile(path: string): Promise<boolean> {
    return super.deleteFile(path);
  }

  override getOldDataPath(name: string): string | undefined {
    const folder = resolve(this.workingDirectory, name);
    if (super.getOldDataPath(name) === undefined || this.holdsRoot(folder)) {
      return undefined;
    }
    this.oldFolders.add(folder);
    return folder;
  }

  /** Follows the path and not the file, since each write brings a new one. */
  override watchFile(path: string, watcher: FileWatcher): void {
    const file = this.locate(path, 'read file at');
    loadFileWatching().watchFile(file, { interval: watchInterval }, watcher);
  }

  override unwatchFile(path: string): void {
    loadFileWatching().unwatchFile(this.toLocation(path));
  }

  protected toLocation(path = ''): string {
    const rest = path.startsWith(this.sourcePrefix) ? path.slice(this.sourcePrefix.length) : path;
    return isInside(rest.replaceAll('\\', '/'), contentFolder)
      ? resolve(this.contentRoot, `.${rest.slice(contentFolder.length)}`)
      : resolve(this.dataRoot, rest);
  }

  protected toPath(location: string): string {
    const { contentRoot, dataRoot } = this;
    const isData = isInside(location, dataRoot);
    // Either root may lie in the other: the nearer one counts.
    if (isInside(location, contentRoot) && !(isData && dataRoot.length > contentRoot.length)) {
      return contentFolder + location.slice(contentRoot.length);
    }
    return isData ? location.slice(dataRoot.length + 1) : location;
  }

  protected async toAddress(location: string): Promise<string> {
    return this.sourcePrefix + encodePath(this.toPath(location));
  }
}

/** With "/" on Windows too, so that paths can be compared. */
function resolve(folder: string, path: string): string {
  const isAbsolute = /^([a-z]:)?[/\\]/i.test(path);
  return SanitizerUtils.sanitizePath(isAbsolute ? path : `${folder}/${path}`);
}
