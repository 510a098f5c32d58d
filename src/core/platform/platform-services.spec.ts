import { FileSystemService } from './file-system-service';
import { CommonInAppBrowserService } from './in-app-browser-service';
import { CommonPlayerUpdateService, PlayerUpdateService } from './player-update-service';
import { CommonUsbSerialService, UsbSerialService } from './usb-serial-service';

it('keeps the default that it made until the platform installs its own', () => {
  const fileSystem = FileSystemService.getInstance();
  expect(FileSystemService.getInstance()).toBe(fileSystem);
  expect(fileSystem._uint8ArrayToBase64(new Uint8Array([0, 127, 255]))).toBe('AH//');
});

it('gives each caller a serial connection of its own, where there are serial ports', () => {
  expect(UsbSerialService.getInstance()).toBeUndefined();
  const { createInstance } = UsbSerialService;
  UsbSerialService.createInstance = () => new CommonUsbSerialService();
  expect(UsbSerialService.getInstance()).not.toBe(UsbSerialService.getInstance());
  UsbSerialService.createInstance = createInstance;
});

it('fails to update a player that no platform can update', async () => {
  await expect(PlayerUpdateService.getInstance().updatePlayer('package')).rejects.toThrow(
    'Method not implemented.',
  );
  expect(await new CommonPlayerUpdateService().updatePlayer('package')).toBeNull();
});

it('reports who works in the in-app browser to the containers that take it', () => {
  const browser = new CommonInAppBrowserService();
  browser.raiseActivityTriggers();
  const activityDetected = vi.fn();
  browser.open({ container: {}, currentScene: { container: { activityDetected } } }, 'about:blank');
  browser.raiseActivityTriggers();
  expect(activityDetected.mock.calls).toEqual([['user']]);
});
