import { EnvironmentService } from '../../core/environment/environment-service';
import { DisplayCapture } from '../../core/platform/display-capture';
import { Platform } from '../../core/platform/platform';
import { ScreenshotService, type Screenshot } from '../../core/platform/screenshot-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import type { BrightSignSystemInfoService } from '../platforms/brightsign/brightsign-system-info-service';

const platformsWithOwnCapture = [Platform.Desktop, Platform.Tizen, Platform.BrightSign];
const displayCapture = new DisplayCapture();

/** A picture of the screen, where the device allows one. The quality is between 1 and 100. */
export async function takeSnapshot(quality: number, width?: number): Promise<Screenshot | null> {
  const { platform } = EnvironmentService;
  if (platform === Platform.BrightSign && !(await canBrightSignCapture())) {
    return null;
  }
  if (DisplayCapture.isAvailable && !platformsWithOwnCapture.includes(platform)) {
    return takeSnapshotWithMediaDisplay();
  }
  if (
    platform === Platform.Android &&
    (await SettingsService.getSettingValue(ESettingName.UseCastToTakeScreenshot)) !== true
  ) {
    console.log('Not allowed to take screenshot on Android');
    return null;
  }
  return ScreenshotService.getInstance().getScreenshotAsBase64('screenshot', quality, width);
}

async function takeSnapshotWithMediaDisplay(): Promise<Screenshot | null> {
  const base64 = await displayCapture.capture(0.1);
  return base64 ? { base64 } : null;
}

async function canBrightSignCapture(): Promise<boolean> {
  const systemInfo = SystemInfoService.getInstance() as BrightSignSystemInfoService;
  return (
    !['XC4055', 'XC2055'].includes(await systemInfo.getModel()) ||
    (await systemInfo.getOSVersion()).localeCompare('9.0.133', 'en', { numeric: true }) >= 0
  );
}
