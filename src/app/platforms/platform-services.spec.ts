import { onTestFinished, vi } from 'vitest';
import { EnvironmentService } from '../../core/environment/environment-service';
import { CommonDeviceService, DeviceService } from '../../core/platform/device-service';
import { Platform } from '../../core/platform/platform';
import {
  CommonSystemInfoService,
  SystemInfoService,
} from '../../core/platform/system-info-service';
import { UsbSerialService } from '../../core/platform/usb-serial-service';
import { useDevice } from '../../testing/stand-ins/device';
import { recordLog } from '../../testing/recorded-log';
import { platformAdapters } from './platform-adapters';
import { initPlatformServices } from './platform-services';

const desktopProcess = { versions: { [Platform.Desktop]: '40.1.0' } };
const pageFetch = globalThis.fetch;

class DeviceInformation {}

beforeEach(() => {
  useDevice();
  const { createInstance } = UsbSerialService;
  const { instance } = DeviceService;
  const adapters = [...platformAdapters];
  onTestFinished(() => {
    vi.unstubAllGlobals();
    document.head.querySelectorAll('script[src*="apis/"]').forEach((script) => script.remove());
    globalThis.fetch = pageFetch;
    adapters.forEach(([platform, load]) => platformAdapters.set(platform, load));
    UsbSerialService.createInstance = createInstance;
    DeviceService.instance = instance;
  });
});

/** Every platform gets adapters that tell its name. Gives the names of those that were loaded. */
function offerAdapters(): Set<Platform> {
  const loaded = new Set<Platform>();
  for (const platform of [Platform.Tizen, Platform.BrightSign, Platform.Desktop]) {
    platformAdapters.set(platform, async () => {
      loaded.add(platform);
      return {
        createSystemInfoService: () =>
          Object.assign(new CommonSystemInfoService(), { platform: platform as string }),
        installServices: () => {
          DeviceService.instance = new CommonDeviceService();
        },
      };
    });
  }
  return loaded;
}

function stubDevice(objects: Record<string, unknown>): void {
  for (const [name, value] of Object.entries({ process: undefined, ...objects })) {
    vi.stubGlobal(name, value);
  }
}

it.each([
  ['a browser', {}, Platform.Web],
  ['a display that has a process too', { tizen: {}, process: desktopProcess }, Platform.Tizen],
  ['a signage player', { BSDeviceInfo: DeviceInformation, require: vi.fn() }, Platform.BrightSign],
  ['a signage player without modules', { BSDeviceInfo: DeviceInformation }, Platform.Web],
  ['the desktop shell', { process: desktopProcess }, Platform.Desktop],
])('finds %s by its own objects', async (_name, objects, expected) => {
  recordLog();
  const loaded = offerAdapters();
  stubDevice(objects);
  await initPlatformServices();
  expect(EnvironmentService.platform).toBe(expected);
  expect([...loaded]).toEqual(expected === Platform.Web ? [] : [expected]);
  const readsLocalFiles = [Platform.BrightSign, Platform.Desktop].includes(expected);
  expect(globalThis.fetch !== pageFetch).toBe(readsLocalFiles);
});

it('runs with the common services in a browser', async () => {
  const log = recordLog();
  stubDevice({});
  await initPlatformServices();
  expect(await SystemInfoService.getInstance().getPlatform()).toBe(Platform.Web);
  expect(UsbSerialService.getInstance()).toBeUndefined();
  expect(log.at(-1)!.args).toEqual(['USB Serial Service is not availble.']);
});

it('uses a signage player without its serial ports, but not without its other modules', async () => {
  const log = recordLog();
  const loaded = offerAdapters();
  const modules = new Set(['hostconfiguration', 'screenshot', 'system', 'networkhotplug']);
  const load = (name: string) => {
    if (!modules.has(name.replace('@brightsign/', ''))) throw new Error('no such module');
    return name;
  };
  stubDevice({ BSDeviceInfo: DeviceInformation, require: load, ScreenshotClass: undefined });
  await initPlatformServices();
  expect([...loaded]).toEqual([Platform.BrightSign]);
  expect(globalThis).toHaveProperty('ScreenshotClass', '@brightsign/screenshot');
  expect(log.at(-1)!.args[0]).toBe(
    "BrightSign: Fail to load '@brightsign/serialport or @brightsign/serialportlist'.",
  );

  modules.delete('system');
  await initPlatformServices();
  expect(EnvironmentService.platform).toBe(Platform.Web);
  expect(log.at(-1)!.args[0]).toBe("BrightSign: Fail to load '@brightsign/system'.");
});

it('keeps a desktop kiosk awake', async () => {
  const keepAwake = vi.spyOn(CommonDeviceService.prototype, 'keepAwake');
  localStorage.setItem('isKiosk', 'true');
  EnvironmentService.setBuildFlags({ production: true });
  onTestFinished(() => {
    keepAwake.mockRestore();
    EnvironmentService.storeKioskInfo(false);
    localStorage.clear();
  });
  offerAdapters();
  stubDevice({ process: desktopProcess });
  await initPlatformServices();
  expect(keepAwake).toHaveBeenCalledOnce();
});
