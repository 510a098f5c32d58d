import {
  CommonScreenshotService,
  type Screenshot,
} from '../../../core/platform/screenshot-service';
import { display, type DisplayError, resolveFile, useStream } from './display-interfaces';

/** The display decides on name, quality and format. */
export class TizenScreenshotService extends CommonScreenshotService {
  override saveScreenshot(): Promise<string> {
    return captureScreen('code : ');
  }

  override async getScreenshotAsBase64(): Promise<Screenshot> {
    const path = await captureScreen('code :');
    const file = await resolveFile(path, 'rw').catch(failWith('Failed to get the screenshot file'));
    const bytes = await useStream(file, 'r', (stream) =>
      stream.readBase64(stream.bytesAvailable),
    ).catch(failWith('Screenshot::Could not read stream...'));
    const base64 = `data:image/jpg;base64,${bytes}`;
    return { base64, length: base64.length };
  }
}

function captureScreen(codeLabel: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const control = display.b2bapis?.b2bcontrol;
    if (!control) {
      throw new Error("[captureScreen] The display's business interface is not loaded.");
    }
    control.captureScreen(resolve, ({ code, name, message }) => {
      reject(
        new Error(`[captureScreen] ${codeLabel}${code} error name: ${name}  message ${message}`),
      );
    });
  });
}

function failWith(text: string): (error: DisplayError) => never {
  return (error) => {
    throw new Error(`${text} ${error.message}`, { cause: error });
  };
}
