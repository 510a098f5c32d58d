import {
  CommonScreenshotService,
  type Screenshot,
} from '../../../core/platform/screenshot-service';
import { toBase64 } from '../../../core/utils/base64';
import { DiskVolume } from '../disk/disk-volume';
import { type PageImage, shell } from './shell-modules';

export class DesktopScreenshotService extends CommonScreenshotService {
  override async saveScreenshot(
    name = `screenshot_${Date.now()}`,
    quality = 100,
    format = 'png',
  ): Promise<string> {
    const extension = format.toLowerCase();
    if (extension !== 'png' && extension !== 'jpg') {
      throw new Error(`invalid format ${extension}`);
    }
    const path = `${shell.os().tmpdir()}/${name}.${extension}`;
    const image = await capturePage();
    const bytes = extension === 'jpg' ? image.toJPEG(quality) : image.toPNG();
    await new DiskVolume().writeChunks(path, [bytes]);
    return path;
  }

  override async getScreenshotAsBase64(_name?: string, quality = 100): Promise<Screenshot> {
    const base64 = `data:image/jpeg;base64,${toBase64((await capturePage()).toJPEG(quality))}`;
    return { base64, length: base64.length };
  }
}

function capturePage(): Promise<PageImage> {
  return shell.windows().getCurrentWindow().capturePage();
}
