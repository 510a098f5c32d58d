import { LoggerService } from '../../../core/logging/logger-service';
import { getHostModuleLoader } from '../host-modules';

/** The device's modules, and the global names under which the services of this platform find them. */
const requiredModules = [
  ['HostConfigurationClass', '@brightsign/hostconfiguration'],
  ['ScreenshotClass', '@brightsign/screenshot'],
  ['SystemClass', '@brightsign/system'],
  ['NetworkhotplugClass', '@brightsign/networkhotplug'],
];

const serialPortModules = [
  ['BrightSignBinding', '@brightsign/serialport'],
  ['SerialPortListClass', '@brightsign/serialportlist'],
];

/** Whether the device lets the page use it. It can do without serial ports. */
export function openDeviceInterface(): boolean {
  const page = globalThis as unknown as Record<string, unknown>;
  try {
    new (page['BSDeviceInfo'] as new () => unknown)();
  } catch (failure) {
    LoggerService.warn(
      'platform',
      "BrightSign: The device's script interface objects are not enabled. BrightSign features can't be used, the default browser services are used.",
      failure,
    );
    return false;
  }

  const load = getHostModuleLoader();
  if (!load) {
    LoggerService.warn(
      'platform',
      "BrightSign: The device's script interface is not available. Its module support must be enabled.",
    );
    return false;
  }

  const install = (modules: string[][], name: string) => {
    try {
      for (const [globalName, moduleName] of modules) {
        page[globalName] = load(moduleName);
      }
      return true;
    } catch (failure) {
      LoggerService.warn('platform', `BrightSign: Fail to load '${name}'.`, failure);
      return false;
    }
  };
  const isUsable = requiredModules.every((module) => install([module], module[1]));
  if (isUsable) {
    install(serialPortModules, '@brightsign/serialport or @brightsign/serialportlist');
  }
  return isUsable;
}
