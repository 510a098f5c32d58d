import { expect } from 'vitest';
import type { DeviceKind } from '../../dev/devices/device';
import { it } from './services';

/**
 * In this order: platform, application name, device name and device id, the same order in which
 * the test below asks for them.
 */
const identities: Record<DeviceKind, [string, string, string, string | RegExp]> = {
  tizen: ['tizen', 'PlayerSSSPTizen', 'Stand-in display', 'ab_cd-ef'],
  brightsign: ['brightsign', 'PlayerBrightSign', 'Stand-in signage player', 'D7E8A0001234'],
  desktop: ['electron', 'PlayerWindows', 'Stand-in desktop', /^5-(\w{32}\|){5}1-\w{32}$/],
  phone: ['android', 'PlayerAndroid', 'Stand-in phone', '5f3a9c1e7b2d4a60'],
};

it.for(Object.keys(identities) as DeviceKind[])(
  '%s tells what it is, and captures its screen',
  async (kind, { start }) => {
    const facts = identities[kind];
    const { services } = await start(kind);
    const told = await services.evaluate(async ({ information }) => [
      await information.getPlatform(),
      information.getApplicationName(),
      await information.getDeviceName(),
      await information.getDeviceId(),
    ]);
    // A plain string is used as a pattern as well, so it only has to occur in the id.
    expect(told).toEqual([...facts.slice(0, 3), expect.stringMatching(facts[3])]);

    // The picture is decoded to measure it, which fails unless `base64` is a complete address that
    // `fetch` can read, not just the encoded bytes.
    const captureWidth = () =>
      services.evaluate(async ({ screenshots }) => {
        const { base64 } = await screenshots.getScreenshotAsBase64('screenshot', 50);
        return (await createImageBitmap(await (await fetch(base64!)).blob())).width;
      });
    await expect.poll(captureWidth).toBe(160);
  },
);

// The options passed to `open` are the same but for the port, and each platform translates them
// for its host: 8 data bits become `BITS8` on tizen, parity 1 becomes `even`, and port `2` of the
// signage player becomes `/dev/ttyUSB0`.
it.for<[DeviceKind, string, object]>([
  ['tizen', 'PORT1', { dataBits: 'BITS8', parity: 'even' }],
  ['brightsign', '2', { path: '/dev/ttyUSB0', parity: 'even' }],
  ['desktop', 'COM3', { path: 'COM3', baudRate: 9600 }],
  ['phone', '/usb', { deviceId: 1002, portNum: 0 }],
])('%s talks to a serial port until it is disposed', async ([kind, port, settings], { start }) => {
  const device = await start(kind);
  const line = await device.services.evaluateHandle(async ({ createSerial }, port) => {
    const line = { serial: createSerial(), received: [] as string[] };
    // `pid` may be a list, as here, or a single number, as in the next test.
    const filter = { pid: [1, 0x2303], vid: 0x067b };
    // A display's interface loads late.
    while ('tizen' in window && !('b2bapis' in window)) await new Promise(requestAnimationFrame);
    await line.serial.open({ port, baudRate: 9600, dataBits: 8, parity: 1, ...filter });
    await line.serial.registerReadCallback((text) => line.received.push(text));
    await line.serial.write('X001B[1]');
    return line;
  }, port);
  // The list has to match as a whole: one opening, then one write, and nothing else. Only the
  // settings may hold more than is named here.
  expect(device.calls).toEqual([
    ['serial.open', expect.objectContaining(settings)],
    ['serial.write', 'X001B[1]'],
  ]);

  await device.emit('serial', 'before');
  await line.evaluate(({ serial }) => serial.dispose());
  await device.emit('serial', 'after');
  expect(await line.evaluate(({ received }) => received)).toEqual(['before']);
  // Disposing also has to take away the listeners for the device itself, so nobody takes this
  // event any more.
  expect(await device.emit('UsbSerial.connected', {})).toBe(0);
});

it('a phone follows its USB device, and says why it can not', async ({ start }) => {
  const device = await start('phone');
  const serial = await device.services.evaluateHandle(({ createSerial }) => createSerial());
  const filter = { pid: 0x2303, vid: 0x067b };
  const open = (port: string) =>
    serial.evaluate((one, options) => one.open(options), { port, ...filter });
  // A blank name counts as empty. `USB1` is refused although the filter is the same as for `USB0`,
  // so the filter alone does not decide.
  await expect(open(' ')).rejects.toThrow('Port name cannot be empty!');
  await expect(open('USB1')).rejects.toThrow('No device found !');
  expect(await open('USB0')).toBe('USB0');
  // Device 7 is not the one in use, so the connection stays. Only the detaching of 1002, the
  // device that was opened, ends it.
  await device.emit('UsbSerial.detached', { did: 7 });
  expect(await serial.evaluate((one) => one.isConnected())).toBe(true);
  await device.emit('UsbSerial.detached', { did: 1002 });
  await expect(serial.evaluate((one) => one.write('a'))).rejects.toThrow('No device connected !');
});

it('a phone stays awake as it was told last', async ({ start }) => {
  const { services, calls } = await start('phone');
  // The four calls are made without waiting for each other. The second `keepAwake` changes nothing
  // and makes no call, so three are left, and their order decides whether the phone ends up awake.
  await services.evaluate(({ screen }) =>
    Promise.all([screen.keepAwake(), screen.keepAwake(), screen.allowSleep(), screen.keepAwake()]),
  );
  await expect
    .poll(() => calls.flat())
    .toEqual(['keepAwake', 'allowSleep', 'keepAwake'].map((name) => `KeepAwake.${name}`));
});

it('a signage player has its host show pages, and hears of the visitor', async ({ start }) => {
  const device = await start('brightsign');
  const activities = await device.services.evaluateHandle(({ browser }) => {
    const activities: string[] = [];
    const experience = { container: { activityDetected: (type: string) => activities.push(type) } };
    // A browser ignores the leading space, the line break and the capitals, so this is a script
    // address. The host must not be told of it: the first message expected below is that of the
    // next address.
    browser.open(experience, ' Java\nScript:alert(1)');
    browser.open(experience, 'https://example.com/a/../b');
    browser.close();
    return activities;
  });
  // Only the touch counts as activity; a finished load and a message without an event add nothing.
  for (const event of ['load-finished', undefined, 'touchstart']) {
    await device.emit('hostMessage', { event });
  }
  expect(await activities.jsonValue()).toEqual(['user']);
  expect(device.calls.map(([, message]) => message)).toEqual([
    { action: 'openUrl', url: 'https://example.com/a/../b' },
    { action: 'closeUrl' },
  ]);
});
