import { CommonSystemInfoService } from './system-info-service';

it('keeps the device identifier that it found in the cookie', async () => {
  const systemInfo = new CommonSystemInfoService();
  expect(await systemInfo.getDeviceId()).toBe('');
  document.cookie = 'korvel-id=abc';
  expect(await systemInfo.getDeviceId()).toBe('abc');
  document.cookie = 'korvel-id=; max-age=0';
  expect(await systemInfo.getDeviceId()).toBe('abc');
});

it.each([
  ['8.0.2+71', '8.0.2'],
  ['next', 'next'],
])('shortens the version %s to %s', (version, short) => {
  const systemInfo = new CommonSystemInfoService();
  systemInfo.completeVersion = version;
  expect(systemInfo.getApplicationShortVersion()).toBe(short);
});

it('names the operating system as the player does', async () => {
  const userAgent = vi
    .spyOn(navigator, 'userAgent', 'get')
    .mockReturnValue('Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15');
  const systemInfo = new CommonSystemInfoService();
  userAgent.mockRestore();
  expect([await systemInfo.getOS(), await systemInfo.getOSVersion()]).toEqual(['macOS', '10.15.7']);
});
