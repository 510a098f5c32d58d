/*
 * Turns the view of an element into a PNG, stores it where a file system is open, and raises the
 * element's trigger with the address, size, position and orientation. The work has two halves:
 * rendering, and then saving and reporting, with the element itself called in between. Failures to
 * render or to write are logged and end the snapshot without a trigger. Sizes and positions are
 * reported in the experience's own units, while the rendering needs page pixels.
 */
import { EElementState } from '../../core/declaration/element-state';
import { Factory } from '../../core/declaration/factory';
import { Service } from '../../core/declaration/service-registry';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { PlatformsUtils } from '../../core/utils/platforms-utils';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { FetchService } from '../../loading/fetch/fetch-service';
import type { ElementContainer } from '../element/element-container';
import type { KorvelElement } from '../element/korvel-element';
import { renderNode } from './page-renderer';
import { SnapshotUtils } from './snapshot-utils';

/** A picture placed at the reported position does not hide its original completely. */
const offsetFromOriginal = 10;

/** Takes the pictures for the action "Take Snapshot" and raises "SnapshotTaken" with them. */
@Service({ name: 'SnapshotService' })
export class SnapshotService {
  /** Nothing happens for an element that is hidden or has no view. */
  static async takeSnapshot(element: KorvelElement): Promise<void> {
    const { snapshotableComponent: source, container } = element;
    if (!source || !container?.isShown.resultingValue) {
      return;
    }
    // Safari gets its PNG by way of an SVG, which is converted below.
    const format = PlatformsUtils.isSafariBrowser() ? 'svg' : 'png';
    const { scale } = ExperienceService.getInstance();
    let picture: string;
    try {
      // The applied size is in units of the experience: 80 at a scale of 0.5 gives 40 page pixels.
      picture = await renderNode(source, format, {
        width: container.appliedWidth * scale,
        height: container.appliedHeight * scale,
        fontRules: SnapshotUtils.getFonts(source),
      });
      if (format === 'svg') {
        picture = await SnapshotUtils.svgToPngForSafari(source, picture);
      }
    } catch (failure) {
      const message = `Something went wrong when generated the ${format.toUpperCase()} from HTML for the element ${element.type} with name ${element.name}`;
      LoggerService.error('player', message, failure);
      return;
    }
    // Being outside the try block, a failure from here on is not logged as one of rendering but
    // rejects the returned promise.
    await element.saveSnapshotAndRaiseTrigger(picture);
  }

  static async saveSnapshotAndRaiseTrigger(element: KorvelElement, picture: string): Promise<void> {
    const { container } = element;
    // Rendering takes time, and the element may have been disposed of meanwhile.
    if (!container || element.state === EElementState.Disposed) {
      return;
    }
    const { appliedWidth, appliedHeight } = container;
    // Position and orientation are read before the write is awaited, so a move during the write
    // does not change what is reported.
    const [x, y] = findPosition(element, container);
    const orientation = container.orientation.localValue;
    // Without an open file system the data URL itself serves as the address.
    const uri = EnvironmentService.isClosedFileSystem() ? picture : await writeFile(picture);
    if (uri) {
      element.raiseSnapshotTaken(uri, appliedWidth, appliedHeight, x, y, orientation);
    }
  }
}

/**
 * A scene reports its centre, without the offset: 1920 by 1080 gives 960 and 540. Other elements
 * report their position plus the offset.
 */
function findPosition(element: KorvelElement, container: ElementContainer): number[] {
  if (element.constructor === Factory.getConstructorByName('Scene')) {
    return [container.appliedWidth / 2, container.appliedHeight / 2];
  }
  // Not every container has a position, and what is configured may be a binding.
  const current: ElementContainer & { x?: unknown; y?: unknown } = container;
  return (['x', 'y'] as const).map((axis) => {
    // The current value goes first, since the element may have moved. Number.isFinite converts
    // nothing, so a binding's text is passed over. With no number at all the axis counts as 0 and
    // gives 10.
    const candidates = [current[axis], element.configuration?.container?.[axis]];
    return Number(candidates.find(Number.isFinite) ?? 0) + offsetFromOriginal;
  });
}

/** Gives the address of the file; nothing when it could not be written. */
async function writeFile(picture: string): Promise<string | undefined> {
  const id = ExperienceService.getInstance().experienceId ?? '';
  const folder = FetchService.getCachePath(`${id}/Snapshots/`, CachedDataType.Experience, id);
  const time = new Date().toISOString().replace('T', '_').replace(/[:.]/g, '-');
  // The colons and the dot are replaced before the ending is added, or its own dot would be lost:
  // "10:00:05.200Z" becomes "10-00-05-200Z" and then "10-00-05-200.png".
  const path = `${folder}/snapshot${time.replace('Z', '.png')}`;
  try {
    // Fetching the data URL is what turns it into a blob that can be written.
    const response = await FetchService.fetch(picture);
    if (!response.ok) {
      return undefined;
    }
    const address = await FileSystemService.getInstance().writeFile(path, await response.blob());
    return SanitizerUtils.sanitizePath(address);
  } catch (failure) {
    LoggerService.error('player', `Fail to write in snapshot file ${path}`, failure);
    CrashReportService.notify(failure);
    return undefined;
  }
}
