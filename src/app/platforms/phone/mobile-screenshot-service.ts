import { registerPlugin } from '@capacitor/core';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DisplayCapture } from '../../../core/platform/display-capture';
import { Platform } from '../../../core/platform/platform';
import {
  CommonScreenshotService,
  type Screenshot,
} from '../../../core/platform/screenshot-service';
import { ESettingName } from '../../../core/settings/setting-names';
import { SettingsService } from '../../../core/settings/settings-service';

interface ScreenshotOptions {
  /** The width. */
  size?: number;
  quality?: number;
  name?: string;
}

interface ScreenshotPlugin {
  getScreenshot(options: ScreenshotOptions): Promise<{ base64: string } | null>;
}

/** Serves where the shell has no capture of its own. */
class ScreenshotPluginWeb implements ScreenshotPlugin {
  private readonly display = new DisplayCapture();

  async getScreenshot({ size, quality }: ScreenshotOptions): Promise<{ base64: string } | null> {
    const base64 = await this.display.capture(quality ? quality / 100 : 1, size);
    return base64 ? { base64 } : null;
  }
}

const inPage = new ScreenshotPluginWeb();
const plugin = registerPlugin<ScreenshotPlugin>('Screenshot', {
  web: inPage,
  android: inPage,
  ios: inPage,
});

export class MobileScreenshotService extends CommonScreenshotService {
  override async canCaptureUnattended(): Promise<boolean> {
    if (
      EnvironmentService.platform === Platform.Android &&
      (await SettingsService.getSettingValue(ESettingName.UseCastToTakeScreenshot)) !== true
    ) {
      console.log('Not allowed to take screenshot on Android');
      return false;
    }
    return true;
  }

  override saveScreenshot(): Promise<string> {
    throw new Error('Method not yet implemented for Android/iOS.');
  }

  override async getScreenshotAsBase64(
    name?: string,
    quality?: number,
    size?: string | number,
  ): Promise<Screenshot> {
    const result = await plugin.getScreenshot({ size: Number(size) || undefined, quality, name });
    return { base64: result?.base64, length: result?.base64?.length };
  }
}
