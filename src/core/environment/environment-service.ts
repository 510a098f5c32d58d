import { LoggerService } from '../logging/logger-service';
import { ListenerList } from '../observation/listener-list';
import { DesktopShell } from '../platform/desktop-shell';
import type { Platform } from '../platform/platform';
import { getPlatformTraits, type PlatformTraits } from '../platform/platform-traits';
import { SystemInfoService } from '../platform/system-info-service';
import { isPresent } from '../utils/is-present';
import { getBuildKind } from './build-kind';
import type { BuildKind } from './build-kind';
import { deploymentSettings } from './deployment-settings';
import { PlayerEnvironment } from './player-environment';
import { createUrlParameters, readPageParameters } from './url-parameters';
import type { UrlParameters } from './url-parameters';

/** The player, or a page that plays one shared experience. */
export type ApplicationKind = 'player' | 'embedded-experience';

export interface BuildConfiguration {
  production: boolean;
}

/** What a browser sends when the page can be installed as an application. */
export interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>;
}

/** Which application this is, where it runs and which cloud it uses. */
export class EnvironmentService {
  /** Set by the start-up before anything else runs. */
  static applicationKind: ApplicationKind;
  /** These three are filled by `getDeviceInfo`. */
  static platform: Platform;
  static os: string;
  static osVersion: string;
  static forceDebugMode = false;
  /** The web build uses the environment of the host that it came from. */
  static readonly ENV_BY_HOST: ReadonlyMap<string, PlayerEnvironment> = new Map(
    Object.values(PlayerEnvironment).map((environment) => [
      new URL(deploymentSettings.webApplication[environment]).hostname,
      environment,
    ]),
  );

  private static isKioskDevice = false;
  private static urlParameters: UrlParameters | undefined;
  private static parametersAddress: string | undefined;
  private static buildConfiguration: BuildConfiguration | undefined;
  private static buildKind: BuildKind | undefined;
  private static installPrompt: InstallPromptEvent | undefined;
  private static isPrompting = false;
  private static readonly installPromptListeners = new ListenerList<[]>();

  /** What the device can do. */
  static get traits(): PlatformTraits {
    return getPlatformTraits(EnvironmentService.platform);
  }

  /** The cloud environment of every request and database. */
  static get environment(): PlayerEnvironment {
    return isTestRun() ? PlayerEnvironment.Development : EnvironmentService.getUrlParams().env;
  }

  /** Whether the authoring tool plays the experience. */
  static get isScrivelPlayMode(): boolean {
    return EnvironmentService.urlParameters?.isScrivel ?? readPageParameters().has('scrivel');
  }

  /** Where the authoring tool serves the experience on this machine. */
  static get playModePort(): string | number | undefined {
    return EnvironmentService.urlParameters?.port ?? readPageParameters().get('port') ?? undefined;
  }

  static get isKiosk(): boolean {
    return EnvironmentService.isKioskDevice;
  }

  static set isKiosk(isKiosk: boolean) {
    if (isKiosk !== EnvironmentService.isKioskDevice) {
      EnvironmentService.isKioskDevice = isKiosk;
      const mustRebootNow = false;
      DesktopShell.channel?.send('update-kiosk-mode', isKiosk, mustRebootNow);
    }
  }

  /**
   * What the page's address asks for. Reading a new address also decides whether the device is a
   * kiosk, and stores it: once a kiosk, it stays one until it is told otherwise.
   */
  static getUrlParams(): UrlParameters {
    const { href } = window.location;
    const known = EnvironmentService.urlParameters;
    if (known && EnvironmentService.parametersAddress === href) {
      return known;
    }
    const parameters = readPageParameters();
    const urlParameters = createUrlParameters(
      parameters,
      EnvironmentService.findEnvironment(parameters),
    );
    EnvironmentService.parametersAddress = href;
    EnvironmentService.urlParameters = urlParameters;
    if (EnvironmentService.applicationKind === 'player') {
      EnvironmentService.storeKioskInfo(
        localStorage.getItem('isKiosk') === 'true' || parameters.get('kiosk') === 'true',
      );
    }
    return urlParameters;
  }

  static storeKioskInfo(isKiosk?: boolean | null): void {
    if (isPresent(isKiosk)) {
      EnvironmentService.isKiosk = isKiosk;
      localStorage.setItem('isKiosk', String(isKiosk));
    }
  }

  static async getDeviceInfo(): Promise<void> {
    const systemInfo = SystemInfoService.getInstance();
    EnvironmentService.platform = (await systemInfo.getPlatform()) as Platform;
    EnvironmentService.os = await systemInfo.getOS();
    EnvironmentService.osVersion = await systemInfo.getOSVersion();
  }

  static getApplicationEnvironment(): BuildKind {
    if (!EnvironmentService.buildKind) {
      const version = SystemInfoService.getInstance().getApplicationVersion(true);
      EnvironmentService.buildKind = getBuildKind(version);
      LoggerService.info(
        'player',
        `Application version ${version} is a ${EnvironmentService.buildKind} build`,
      );
    }
    return EnvironmentService.buildKind;
  }

  static setBuildEnvironment(configuration: BuildConfiguration): void {
    EnvironmentService.buildConfiguration = configuration;
    EnvironmentService.urlParameters = undefined;
  }

  /** The name by which plug-ins and start-up code know `setBuildEnvironment` too. */
  static setBuildFlags(flags: BuildConfiguration): void {
    EnvironmentService.setBuildEnvironment(flags);
  }

  /** Whether the player was installed on its device, not opened in a browser. */
  static isPackagedApplication(): boolean {
    return EnvironmentService.applicationKind === 'player' && EnvironmentService.traits.isPackaged;
  }

  /** Whether downloaded files are kept in the platform's file system. */
  static isFileSystemEnabled(): boolean {
    return EnvironmentService.isPackagedApplication();
  }

  static isCachingOnFileSystem(): boolean {
    return EnvironmentService.isPackagedApplication() && !EnvironmentService.isScrivelPlayMode;
  }

  /** Whether nobody but the player can change its files. */
  static isClosedFileSystem(): boolean {
    return !(EnvironmentService.traits.hasOpenFiles && EnvironmentService.isCachingOnFileSystem());
  }

  static isCaching(): boolean {
    return (
      EnvironmentService.applicationKind !== 'embedded-experience' &&
      !EnvironmentService.isScrivelPlayMode
    );
  }

  /** Whether the shared experience was installed and runs in a window of its own. */
  static isRunningStandalonePWA(): boolean {
    return (
      EnvironmentService.applicationKind === 'embedded-experience' &&
      window.matchMedia('(display-mode: standalone)').matches
    );
  }

  static get canPromptInstallApp(): boolean {
    return EnvironmentService.installPrompt !== undefined;
  }

  static subscribeToCanPromptInstallChanges(listener: () => void): void {
    EnvironmentService.installPromptListeners.add(listener);
  }

  static unsubscribeToCanPromptInstallChanges(listener: () => void): void {
    EnvironmentService.installPromptListeners.removeFirst(listener);
  }

  static notifySubscribers(): void {
    EnvironmentService.installPromptListeners.deliver();
  }

  /** Keeps the browser's question whether to install the application for later. */
  static deferInstallPrompt(event: InstallPromptEvent): void {
    if (!EnvironmentService.isPrompting) {
      event.preventDefault();
      EnvironmentService.installPrompt = event;
      EnvironmentService.notifySubscribers();
    }
    EnvironmentService.isPrompting = false;
  }

  static promptInstallApp(): void {
    const event = EnvironmentService.installPrompt;
    if (event) {
      EnvironmentService.isPrompting = true;
      void event.prompt();
      EnvironmentService.installPrompt = undefined;
      EnvironmentService.notifySubscribers();
    }
  }

  /** An environment that the page's address names is taken as it is written. */
  private static findEnvironment(parameters: URLSearchParams): PlayerEnvironment {
    return (
      (parameters.get('env') as PlayerEnvironment | null) ??
      readStoredEnvironment() ??
      EnvironmentService.ENV_BY_HOST.get(window.location.hostname) ??
      (EnvironmentService.buildConfiguration?.production
        ? PlayerEnvironment.Production
        : PlayerEnvironment.Development)
    );
  }
}

/** The environment that this device was switched to. */
function readStoredEnvironment(): PlayerEnvironment | undefined {
  if (EnvironmentService.applicationKind !== 'player') {
    return undefined;
  }
  try {
    const { env } = JSON.parse(localStorage.getItem('env') ?? '{}') as { env?: unknown };
    return typeof env === 'string' ? (env as PlayerEnvironment) : undefined;
  } catch {
    // An entry that can't be read must not keep the player from starting.
    return undefined;
  }
}

/** Read at run time, where a bundler can't replace it; a page has no process. */
function isTestRun(): boolean {
  const { process } = globalThis as { process?: { env?: Record<string, unknown> } };
  return process?.env?.['NODE_ENV'] === 'test';
}
