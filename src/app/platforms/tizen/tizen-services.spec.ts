import { vi } from 'vitest';
import { TizenPlayerUpdateService } from './tizen-player-update-service';
import { TizenSystemInfoService } from './tizen-system-info-service';
import { TizenUsbSerialService } from './tizen-usb-serial-service';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('waits ten seconds for the name of the display, and takes it whenever it comes', async () => {
  vi.useFakeTimers();
  const service = new TizenSystemInfoService();
  const answer = vi.fn();
  void service.getDeviceName().then(answer);
  await vi.advanceTimersByTimeAsync(9_900);
  expect(answer).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(answer).toHaveBeenCalledWith(navigator.platform);

  vi.stubGlobal('webapis', { productinfo: { getRealModel: () => 'QM55' } });
  expect(await service.getDeviceName()).toBe('QM55');
});

it.each([
  ['https://example.com/public/player-9.zip', '/samsung-kiosk/public/player-9.zip', 'player-9'],
  ['https://example.com/branches/a/player.zip', '/samsung-kiosk/branches/a/player.zip', 'player'],
  [undefined, '/samsung/kiosk', null],
])('updates to %s from %s', async (url, path, name) => {
  const [update, onStarted] = [vi.fn(), vi.fn()];
  vi.stubGlobal('b2bapis', { paymentdownload: { update } });
  await new TizenPlayerUpdateService().updatePlayer(url, onStarted);
  expect(update).toHaveBeenCalledExactlyOnceWith(path, true);
  expect(onStarted).toHaveBeenCalledExactlyOnceWith(name);
});

it('fails without the interface, but not for a port that the display refuses', async () => {
  const serial = new TizenUsbSerialService();
  await expect(serial.open({ port: 'PORT1' })).rejects.toThrow('Fail to open serial port');
  await expect(new TizenPlayerUpdateService().updatePlayer()).rejects.toThrow('no update possible');

  vi.stubGlobal('b2bapis', { serialport: { open: (port: string) => port === 'PORT1' } });
  expect(await serial.open({ port: 'PORT9' })).toBe(false);
  expect(await serial.open({ port: 'PORT1' })).toBeNull();
});
