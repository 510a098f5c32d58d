/*
 * Takes screenshots through the device's own capture interface, which writes a JPEG to the card.
 * `getScreenshotAsBase64` builds on `saveScreenshot`: it fetches the saved file and turns it into
 * a data URL. The same file has three forms of path here: `sd:/` for the capture, `cardFolder` for
 * callers and `/sd:` for `fetch`.
 */
import {
  CommonScreenshotService,
  type Screenshot,
} from '../../../core/platform/screenshot-service';
import { SystemInfoService } from '../../../core/platform/system-info-service';
import { toBase64 } from '../../../core/utils/base64';
import type { BrightSignSystemInfoService } from './brightsign-system-info-service';
import { cardFolder, device } from './device-objects';

export class BrightSignScreenshotService extends CommonScreenshotService {
  override async canCaptureUnattended(): Promise<boolean> {
    // Only the BrightSign service has `getModel`, so the cast relies on that one being installed.
    const systemInfo = SystemInfoService.getInstance() as BrightSignSystemInfoService;
    // Only the two listed models depend on the system's version; for others it isn't even asked.
    // The numeric comparison puts '9.0.99' before '9.0.133', where an order by characters would
    // put it after.
    return (
      !['XC4055', 'XC2055'].includes(await systemInfo.getModel()) ||
      (await systemInfo.getOSVersion()).localeCompare('9.0.133', 'en', { numeric: true }) >= 0
    );
  }

  override async saveScreenshot(name = 'screenshot', quality?: number): Promise<string> {
    if (!device.ScreenshotClass) {
      throw new Error(
        "The BrightSign interface is not available. The device's host modules must be enabled.",
      );
    }
    try {
      await new device.ScreenshotClass().asyncCapture({
        fileName: `sd:/${name}.jpg`,
        quality,
        fileType: 'JPEG',
        width: 1920,
        height: 1080,
      });
    } catch (failure) {
      console.error(failure);
      // Code, name and message all go into the new text, so they survive where only the message is
      // shown.
      const { code, name: errorName, message } = failure as Error & { code?: unknown };
      const text = `[saveScreenshot] code : ${code} error name: ${errorName}  message ${message}`;
      throw new Error(text, { cause: failure });
    }
    return `${cardFolder}/${name}.jpg`;
  }

  override async getScreenshotAsBase64(name?: string, quality?: number): Promise<Screenshot> {
    try {
      const path = await this.saveScreenshot(name, quality);
      // Each capture has the address of the one before.
      const response = await fetch(path.replace(cardFolder, '/sd:'), { cache: 'no-store' });
      // `fetch` also resolves for an error status, and without this check the body of that answer
      // would be encoded as an image.
      if (!response.ok) {
        throw new Error(`Fail to read '${path}': ${response.status}`);
      }
      const bytes = new Uint8Array(await response.arrayBuffer());
      const base64 = `data:image/jpeg;base64,${toBase64(bytes)}`;
      // The length is that of the whole data URL, not of the image: 3 bytes become 4 characters,
      // and with the 23 of the prefix that makes 27.
      return { base64, length: base64.length };
    } catch (failure) {
      console.error(failure);
      throw failure;
    }
  }
}
