import { Platform } from './platform';

/** What the player has to know of a device. Each new device answers all of it. */
export interface PlatformTraits {
  /** Whether the player was installed there, not opened in a browser. */
  isPackaged: boolean;
  /** Whether there is a build for each operating system, so that the system tells more than the platform. */
  hasBuildPerSystem: boolean;
  /** Whether the device's identifier outlives a new installation of the player. */
  keepsIdentifier: boolean;

  /** Whether others than the player can change its files. */
  hasOpenFiles: boolean;
  /** What stands before the path of a file beside the experience. */
  contentPrefix: string;
  /** Where the page finds scripts that it starts later. */
  scriptFolder: string;
  /** Whether the page can be loaded again at the address of any of its routes. */
  hasPageForEachRoute: boolean;
  /** Whether expressions of authors run in workers, where they can't hold up the page. */
  evaluatesInWorkers: boolean;

  /** Whether a program starts the player: with the device, after a crash, and when it is told to. */
  hasLauncher: boolean;
  /** Whether the player can start the device again. */
  canReboot: boolean;
  /** Whether the player ends with its window. */
  endsWithWindow: boolean;
  /** Whether leaving an experience closes the player: `'by choice'` and `'by default'` leave it to a setting. */
  closesAfterExperience: 'never' | 'by choice' | 'by default';

  /** Whether links can open a second window. */
  canOpenWindows: boolean;
  /** Whether a frame stays empty when its page names who may frame it. */
  obeysFramePolicies: boolean;
  /** Whether the device takes its own pictures of the screen, better than those of the web view. */
  capturesScreen: boolean;
  hasBackButton: boolean;
  /** Whether a status bar stands over the player's screens, though not over experiences. */
  hasStatusBar: boolean;
  /** Whether a finger is reported as a mouse too. */
  reportsFingersTwice: boolean;
  /** Whether a plug-in drives the serial ports: it wants to know the adapters, and ends each line itself. */
  hasSerialPlugin: boolean;

  /** Whether browser or system show a keyboard where somebody enters a text. */
  bringsKeyboard: boolean;
  /** Whether a setting turns the player's own keyboard on. */
  hasKeyboardChoice: boolean;
  /** Whether that is on as long as nobody has chosen, thus also at the login. */
  startsWithOwnKeyboard: boolean;
  /** Whether the login asks for address and password at once, online or not. */
  hasOneStepLogin: boolean;
}

const traits: Record<Platform, PlatformTraits> = {
  [Platform.Android]: {
    isPackaged: true,
    hasBuildPerSystem: false,
    keepsIdentifier: false,
    hasOpenFiles: false,
    contentPrefix: '',
    scriptFolder: './',
    hasPageForEachRoute: true,
    evaluatesInWorkers: true,
    hasLauncher: false,
    canReboot: false,
    endsWithWindow: false,
    closesAfterExperience: 'by default',
    canOpenWindows: true,
    obeysFramePolicies: true,
    capturesScreen: false,
    hasBackButton: true,
    hasStatusBar: false,
    reportsFingersTwice: false,
    hasSerialPlugin: true,
    bringsKeyboard: true,
    hasKeyboardChoice: false,
    startsWithOwnKeyboard: false,
    hasOneStepLogin: false,
  },
  [Platform.IOS]: {
    isPackaged: true,
    hasBuildPerSystem: false,
    keepsIdentifier: false,
    hasOpenFiles: false,
    contentPrefix: '',
    scriptFolder: './',
    hasPageForEachRoute: true,
    evaluatesInWorkers: true,
    hasLauncher: false,
    canReboot: false,
    endsWithWindow: false,
    closesAfterExperience: 'never',
    canOpenWindows: true,
    obeysFramePolicies: true,
    capturesScreen: false,
    hasBackButton: false,
    hasStatusBar: true,
    reportsFingersTwice: false,
    hasSerialPlugin: false,
    bringsKeyboard: true,
    hasKeyboardChoice: false,
    startsWithOwnKeyboard: false,
    hasOneStepLogin: true,
  },
  [Platform.Tizen]: {
    isPackaged: true,
    hasBuildPerSystem: false,
    keepsIdentifier: true,
    hasOpenFiles: false,
    contentPrefix: '',
    scriptFolder: './',
    hasPageForEachRoute: false,
    evaluatesInWorkers: true,
    hasLauncher: false,
    canReboot: false,
    endsWithWindow: false,
    closesAfterExperience: 'never',
    canOpenWindows: false,
    obeysFramePolicies: false,
    capturesScreen: true,
    hasBackButton: false,
    hasStatusBar: false,
    reportsFingersTwice: true,
    hasSerialPlugin: false,
    bringsKeyboard: true,
    hasKeyboardChoice: false,
    startsWithOwnKeyboard: false,
    hasOneStepLogin: false,
  },
  [Platform.BrightSign]: {
    isPackaged: true,
    hasBuildPerSystem: false,
    keepsIdentifier: false,
    hasOpenFiles: true,
    contentPrefix: '',
    scriptFolder: '/sd:/KorvelPlayer/',
    hasPageForEachRoute: false,
    evaluatesInWorkers: false,
    hasLauncher: false,
    canReboot: true,
    endsWithWindow: false,
    closesAfterExperience: 'never',
    canOpenWindows: false,
    obeysFramePolicies: false,
    capturesScreen: true,
    hasBackButton: false,
    hasStatusBar: false,
    reportsFingersTwice: true,
    hasSerialPlugin: false,
    bringsKeyboard: false,
    hasKeyboardChoice: true,
    startsWithOwnKeyboard: true,
    hasOneStepLogin: false,
  },
  [Platform.Desktop]: {
    isPackaged: true,
    hasBuildPerSystem: true,
    keepsIdentifier: false,
    hasOpenFiles: true,
    contentPrefix: 'media:///',
    scriptFolder: './',
    hasPageForEachRoute: true,
    evaluatesInWorkers: true,
    hasLauncher: true,
    canReboot: true,
    endsWithWindow: true,
    closesAfterExperience: 'by default',
    canOpenWindows: true,
    obeysFramePolicies: false,
    capturesScreen: true,
    hasBackButton: false,
    hasStatusBar: false,
    reportsFingersTwice: false,
    hasSerialPlugin: false,
    bringsKeyboard: false,
    hasKeyboardChoice: true,
    startsWithOwnKeyboard: false,
    hasOneStepLogin: false,
  },
  [Platform.Web]: {
    isPackaged: false,
    hasBuildPerSystem: false,
    keepsIdentifier: false,
    hasOpenFiles: false,
    contentPrefix: '',
    scriptFolder: './',
    hasPageForEachRoute: true,
    evaluatesInWorkers: true,
    hasLauncher: false,
    canReboot: false,
    endsWithWindow: false,
    closesAfterExperience: 'by choice',
    canOpenWindows: true,
    obeysFramePolicies: false,
    capturesScreen: false,
    hasBackButton: false,
    hasStatusBar: false,
    reportsFingersTwice: false,
    hasSerialPlugin: false,
    bringsKeyboard: true,
    hasKeyboardChoice: false,
    startsWithOwnKeyboard: false,
    hasOneStepLogin: false,
  },
};

/** A device that hasn't been asked yet, or that names itself as none we know, counts as packaged. */
const unknownDevice: PlatformTraits = {
  ...traits[Platform.Web],
  isPackaged: true,
  bringsKeyboard: false,
};

const traitsByName = new Map<string | undefined, PlatformTraits>(Object.entries(traits));

export function getPlatformTraits(platform: string | undefined): PlatformTraits {
  return traitsByName.get(platform) ?? unknownDevice;
}
