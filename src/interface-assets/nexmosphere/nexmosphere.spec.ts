/*
 * Tests the asset together with its real link, against a controller that exists only in memory.
 * The helper puts that controller in place of the platform's service, and the tests then unplug
 * it, slow down its opening or let it speak in chunks. Time is moved by the clock of the stage, so
 * checks and reconnects run without real waiting. The results are read from the port's state, the
 * recorded openings and the asset's log.
 */
import { onTestFinished, vi } from 'vitest';
import { EnvironmentService } from '../../core/environment/environment-service';
import { OS } from '../../core/platform/os';
import { Platform } from '../../core/platform/platform';
import {
  CommonUsbSerialService,
  type SerialPortOptions,
  UsbSerialService,
} from '../../core/platform/usb-serial-service';
import { useDevice } from '../../testing/stand-ins/device';
import { TestStage } from '../../testing/test-stage';
import { Nexmosphere } from './nexmosphere';

/**
 * Being plugged in and being open are separate, so a test can lose the device, lose only the port,
 * or bring the device back. A connection needs both.
 */
class Controller extends CommonUsbSerialService {
  isPluggedIn = true;
  isOpen = false;
  secondsToOpen = 0;
  readonly openings: (string | undefined)[] = [];
  readonly written: string[] = [];
  /**
   * Holds the callback that the link registered last; text sent before that goes nowhere.
   */
  tell: (text: string) => void = () => {};

  override list = async () => ['USB0', 'USB1'];
  override write = async (text: string) => this.written.push(text);
  override close = async () => (this.isOpen = false);
  override dispose = async () => {};
  override isConnected = async () => this.isOpen && this.isPluggedIn;
  override registerReadCallback = async (tell: (text: string) => void) => (this.tell = tell);
  override open = async ({ port }: SerialPortOptions) => {
    this.openings.push(port);
    if (this.secondsToOpen > 0) {
      await new Promise((resolve) => setTimeout(resolve, this.secondsToOpen * 1000));
    }
    // Checked after the delay, so a device unplugged during a slow opening makes it fail as well.
    if (!this.isPluggedIn) throw new Error('No such port');
    this.isOpen = true;
  };
}

async function create(platform = Platform.BrightSign, properties = {}) {
  useDevice(platform);
  const controller = new Controller();
  // Must happen before the asset is added, because its link takes hold of the service as soon as
  // it is created.
  const locator = vi.spyOn(UsbSerialService, 'createInstance').mockReturnValue(controller);
  onTestFinished(() => locator.mockRestore());
  const stage = TestStage.open();
  const asset = await stage.add<Nexmosphere>({ type: 'Nexmosphere', name: 'Hub', properties });
  return { stage, clock: stage.clock, asset, controller };
}

it('raises a trigger for each whole valid line, and keeps the last twenty entries', async () => {
  const { asset, controller } = await create();
  // Adding the asset lists the ports by itself, before any port is opened.
  expect(asset.outputLog).toMatch(/Z -> Here the list of ports\n.*Z -> USB0,USB1$/);
  const raise = vi.spyOn(asset, 'raiseXScriptCommand');
  await asset.openSerialPort();
  // The chunks break inside a command and between the two characters of a line end. The lower-case
  // line is whole but invalid, and the last one lacks the carriage return, so it stays unfinished.
  // Two triggers remain.
  ['X001A[1', ']\r\nx001A[1]\r', '\nXR[ping]\r\nX002B[ab]\n'].forEach(controller.tell);
  expect(raise.mock.calls).toEqual([
    ['X001A[1]', 'X', '001', 'A', '1'],
    ['XR[ping]', 'XR', '', '', 'ping'],
  ]);
  // Invalid lines are logged too, so thirty of them push out all earlier entries.
  controller.tell('noise\r\n'.repeat(30));
  expect(asset.outputLog.split('\n')).toHaveLength(20);
});

// On BrightSign the link adds the line end; on Android the plugin gets the line without it.
it.each([
  [Platform.BrightSign, 'G123B[hello]\r\n'],
  [Platform.Android, 'G123B[hello]'],
])('sends valid lines only, on %s as %j', async (platform, line) => {
  const { asset, controller } = await create(platform);
  await asset.sendXScriptCommand('G', '123', 'B', 'hello');
  // An address of one digit makes the line invalid, so it is logged and never written.
  await asset.sendXScriptCommand('G', '1', 'B', 'hello');
  expect(controller.written).toEqual([line]);
  expect(asset.outputLog).toMatch(/G1B\[hello] is not valid!$/);
});

// With the path left at its default, Windows uses the port name; a path that was set wins over it.
it.each([
  [{}, 'COM1'],
  [{ portNameOtherPlatforms: 'USB0' }, 'USB0'],
])('opens on Windows with %j the port %s', async (properties, port) => {
  const { os } = EnvironmentService;
  onTestFinished(() => void (EnvironmentService.os = os));
  EnvironmentService.os = OS.Windows;
  const { asset, controller } = await create(Platform.Desktop, properties);
  await asset.openSerialPort();
  expect(controller.openings).toEqual([port]);
});

it('finds a lost controller again, but gives up after a row of failures', async () => {
  const { clock, asset, controller } = await create();
  await asset.openSerialPort();
  controller.isPluggedIn = controller.isOpen = false;
  // Attempts come three to four seconds apart, so two minutes are more than enough for all eleven.
  // The one added to them is the opening that the test asked for.
  await clock.advance(120_000);
  expect([asset.isConnected, controller.openings.length]).toEqual([false, 1 + 11]);

  controller.isPluggedIn = true;
  // Opening by hand resets the count of attempts, without which the loss that follows would not be
  // repaired.
  await asset.openSerialPort();
  controller.isOpen = false;
  await clock.advance(5000);
  expect(asset.isConnected).toBe(true);

  await asset.closeSerialPort();
  // Far longer than a check and the hold-off together, so a reconnect after a wanted close would
  // show.
  await clock.advance(10_000);
  expect([asset.isConnected, controller.isOpen]).toEqual([false, false]);
});

it.each(['disconnected', 'removed'])('leaves no port open when %s while it opens', async (how) => {
  const { stage, clock, asset, controller } = await create();
  controller.secondsToOpen = 5;
  // Not awaited, so that the next step falls into the five seconds of the opening.
  void asset.openSerialPort();
  await (how === 'removed' ? stage.remove(asset) : asset.closeSerialPort());
  await clock.advance(10_000);
  // No timer may be left either, or a check would go on for an asset that is gone.
  expect([controller.isOpen, clock.waitingTimers]).toEqual([false, 0]);
});

it('closes a port that no check has found connected yet', async () => {
  const { stage, asset, controller } = await create(Platform.Android);
  // The port is open although each check denies it, so disposal cannot rely on the reported state.
  controller.isConnected = async () => false;
  asset.autoReconnect = false;
  await asset.openSerialPort();
  await stage.remove(asset);
  expect(controller.isOpen).toBe(false);
});

it('does not close a port that was asked for again while it opened', async () => {
  const { clock, asset, controller } = await create();
  controller.secondsToOpen = 5;
  void asset.openSerialPort();
  await asset.closeSerialPort();
  // Spied on only now, so that the close that the test itself asked for does not count. Both
  // openings end while the connection is wanted again, and neither may close the port.
  const close = vi.spyOn(controller, 'close');
  void asset.openSerialPort();
  await clock.advance(10_000);
  expect([asset.isConnected, close.mock.calls]).toEqual([true, []]);
});
