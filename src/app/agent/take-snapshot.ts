import { EnvironmentService } from '../../core/environment/environment-service';
import { DisplayCapture } from '../../core/platform/display-capture';
import { ScreenshotService, type Screenshot } from '../../core/platform/screenshot-service';

const displayCapture = new DisplayCapture();

/** A picture of the screen, where the device allows one. The quality is between 1 and 100. */
export async function takeSnapshot(quality: number, width?: number): Promise<Screenshot | null> {
  if (DisplayCapture.isAvailable && !EnvironmentService.traits.capturesScreen) {
    return takeSnapshotWithMediaDisplay();
  }
  const service = ScreenshotService.getInstance();
  return (await service.canCaptureUnattended())
    ? service.getScreenshotAsBase64('screenshot', quality, width)
    : null;
}

async function takeSnapshotWithMediaDisplay(): Promise<Screenshot | null> {
  const base64 = await displayCapture.capture(0.1);
  return base64 ? { base64 } : null;
}
