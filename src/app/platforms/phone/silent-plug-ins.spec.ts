import { vi } from 'vitest';
import { useDevice } from '../../../testing/stand-ins/device';
import { TestClock } from '../../../testing/test-clock';
import { MobileDeviceService } from './mobile-device-service';
import { MobileSystemInfoService } from './mobile-system-info-service';

const silence = new Promise<never>(() => undefined);

it('lets nobody wait for the screen to be kept on', async () => {
  useDevice();
  const request = vi.spyOn(navigator.wakeLock, 'request').mockReturnValue(silence);
  const device = new MobileDeviceService();
  await device.keepAwake();
  await device.allowSleep();
  await expect.poll(() => request.mock.calls).toHaveLength(1);
  request.mockRestore();
});

it.each(['readDeviceInfo', 'getDeviceId'])('starts after some seconds without %s', async (name) => {
  const clock = TestClock.install();
  class SilentService extends MobileSystemInfoService {}
  Object.defineProperty(SilentService.prototype, name, { value: () => silence });
  const platform = new SilentService().getPlatform();
  await clock.advance(5000);
  expect(await platform).toBe('web');
});
