/*
 * Runs the same tests on the desktop and the BrightSign serial service, over the mock port of the
 * serialport library. The services find the stream class, the binding and the list of ports in
 * stubbed globals, which have to be in place before a port is opened. `ports` collects each stream
 * that a service creates; through it the tests count openings, feed in bytes, make writes fail and
 * pull the plug.
 */
import { SerialPortMock } from 'serialport';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { BrightSignUsbSerialService } from '../../src/app/platforms/brightsign/brightsign-usb-serial-service';
import { DesktopUsbSerialService } from '../../src/app/platforms/desktop/desktop-usb-serial-service';

// The library's real stream, over a device in memory.

const path = '/dev/ttyUSB0';
const options = { port: 'USB0', baudRate: 115_200 };
let ports: SerialPortMock[];

/**
 * Notes each instance, because the services keep their stream to themselves.
 */
class SerialPort extends SerialPortMock {
  constructor(...parameters: ConstructorParameters<typeof SerialPortMock>) {
    super(...parameters);
    ports.push(this);
  }
}

beforeEach(() => {
  ports = [];
  // The mock binding is shared by all tests, so the devices of the test before are dropped first.
  // Without echo, written bytes do not come back as received ones; `record` keeps them for
  // comparison.
  SerialPortMock.binding.reset();
  SerialPortMock.binding.createPort(path, { echo: false, record: true });
  // Gives the same object whatever module is asked for, with the class under both names.
  vi.stubGlobal('require', () => ({ SerialPort, SerialPortStream: SerialPort }));
  vi.stubGlobal('BrightSignBinding', SerialPortMock.binding);
  vi.stubGlobal(
    'SerialPortListClass',
    class {
      getList = async () => [{ fid: 'USB:A', path }];
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
});

describe.for([DesktopUsbSerialService, BrightSignUsbSerialService])('$name', (Service) => {
  it('hands over each line once and whole, also after a second opening', async () => {
    const serial = new Service();
    const received: string[] = [];
    const connect = async () => {
      const answer = await serial.open(options);
      await serial.registerReadCallback((text) => received.push(text));
      return answer;
    };
    // Two openings at once and one afterwards get the same answer but share one stream. Three
    // callbacks are registered in turn, yet the checks below allow each text only once.
    const answers = [...(await Promise.all([connect(), connect()])), await connect()];
    expect(answers).toEqual(Array(3).fill('Serial port opened on USB0'));
    expect(ports).toHaveLength(1);

    // The degree sign takes two bytes in UTF-8, and the cut after byte 4 falls between them. The
    // first half has to be held back: "21 " arrives first, then "°C\r\n" with the sign intact.
    const line = Buffer.from('21 °C\r\n');
    ports[0].port!.emitData(line.subarray(0, 4));
    await expect.poll(() => received).toEqual(['21 ']);
    ports[0].port!.emitData(line.subarray(4));
    await expect.poll(() => received).toEqual(['21 ', '°C\r\n']);
    await serial.write('é');
    expect(ports[0].port!.recording.toString()).toBe('é');
  });

  it('fails to write once the device is unplugged, and opens it again', async () => {
    const serial = new Service();
    await expect(serial.write('early')).rejects.toThrow();
    await serial.open(options);
    ports[0].port!.write = () => Promise.reject(new Error('No such device'));
    // Both writes are under way when the device fails, and each has to be rejected rather than
    // left pending.
    const writes = await Promise.allSettled([serial.write('a'), serial.write('b')]);
    expect(writes.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
    expect(await serial.isConnected()).toBe(false);
    await expect(serial.write('late')).rejects.toThrow();

    // Opening may need more than one try while the broken port is being cleared away, hence the
    // poll.
    await expect.poll(() => serial.open(options).then(() => serial.isConnected())).toBe(true);
  });

  it('opens a port again whose closing has failed when it was unplugged', async () => {
    const serial = new Service();
    await serial.open(options);
    const device = ports[0].port!;
    const close = device.close.bind(device);
    // The mock device really closes and only then reports an error, so the port is free although
    // its closing counts as failed.
    device.close = () => close().then(() => Promise.reject(new Error('Input/output error')));
    ports[0]._disconnected(new Error('No such device'));
    await expect.poll(() => serial.open(options).then(() => serial.isConnected())).toBe(true);
  });

  it('leaves the port to the next service, also when it was still being opened', async () => {
    const [first, second] = [new Service(), new Service()];
    await first.open(options);
    await expect(second.open(options)).rejects.toThrow('locked');
    await expect(second.open({ ...options, port: 'USB7' })).rejects.toThrow('USB7');
    await first.dispose();

    // Not awaited, so that `dispose` meets an opening that is still under way. A third service can
    // open the port only if the second has let go of it, as the mock locks an open port.
    void second.open(options);
    await second.dispose();
    await new Service().open(options);
    expect(ports.filter(({ isOpen }) => isOpen)).toEqual([ports.at(-1)]);
  });
});
