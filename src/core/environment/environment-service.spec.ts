/*
 * Checks what EnvironmentService concludes from the page address, local storage, the host, the
 * build and the platform, and how it holds back the browser's install prompt. The service keeps
 * its state in static members that outlive a test, so the hooks set a known start before each test
 * and restore it afterwards. Most tests set the address or a static member first and then read the
 * result, since the answers follow the current state.
 */
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { DesktopShell } from '../platform/desktop-shell';
import { Platform } from '../platform/platform';
import { getBuildKind } from './build-kind';
import { EnvironmentService } from './environment-service';
import type { InstallPromptEvent } from './environment-service';
import { PlayerEnvironment } from './player-environment';

const { applicationKind, platform } = EnvironmentService;

beforeEach(() => {
  localStorage.clear();
  // With NODE_ENV at "test" the service answers "dev" whatever the address says, so the tests of
  // the other sources need `process` out of the way.
  vi.stubGlobal('process', undefined);
  EnvironmentService.applicationKind = 'player';
  EnvironmentService.setBuildEnvironment({ production: false });
});

afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
  EnvironmentService.isKiosk = false;
  EnvironmentService.applicationKind = applicationKind;
  EnvironmentService.platform = platform;
  EnvironmentService.setBuildEnvironment({ production: false });
});

describe('the parameters of the page', () => {
  // A bare `scrivel` counts as set, and so does "scrivel=false": its presence decides. "no"
  // switches off the splash screen. A port from the address stays text, while the default is the
  // number 8000. Parameters behind the "#" are read as well.
  it.each([
    ['', { isLocal: false, isScrivel: false, port: 8000, splashscreen: true, isQuillon: false }],
    ['', { scenario: undefined, experienceId: undefined, playlastexperience: undefined }],
    ['?local=true&scenario=a%20b&id=12', { isLocal: true, scenario: 'a b', experienceId: '12' }],
    ['?scrivel&port=9000', { isScrivel: true, port: '9000' }],
    ['?scrivel=false', { isScrivel: true }],
    ['?splashscreen=no&playlastexperience=no', { splashscreen: false, playlastexperience: false }],
    ['#/player?id=12&quillon=true', { experienceId: '12', isQuillon: true }],
  ])('reads "%s"', (address, expected) => {
    setPageAddress(address);
    expect(EnvironmentService.getUrlParams()).toMatchObject(expected);
  });

  it('are read again when the address changes', () => {
    setPageAddress('?id=1');
    const parameters = EnvironmentService.getUrlParams();
    // The same object comes back while the address stays the same, so callers get a cached result.
    expect(EnvironmentService.getUrlParams()).toBe(parameters);
    setPageAddress('?id=2');
    expect(EnvironmentService.getUrlParams().experienceId).toBe('2');
  });

  // Nothing calls getUrlParams here. The getters must find their parameters themselves, and
  // without its side effect: "kiosk=true" is in the address, yet nothing may be stored.
  it('tell of the play mode before anybody asked for all of them', () => {
    setPageAddress('?scrivel&port=9000&kiosk=true');
    expect(EnvironmentService.isScrivelPlayMode).toBe(true);
    expect(EnvironmentService.playModePort).toBe('9000');
    expect(localStorage.getItem('isKiosk')).toBeNull();
  });
});

describe('the cloud environment', () => {
  // The address goes before the device's entry, and that before the build. The entry "null" is
  // valid JSON without an object, so it must be handled apart from text that can't be parsed.
  it.each([
    ['the address', '?env=int', '{"env":"prod"}', 'int'],
    ['the device', '', '{"env":"int","switchEnabled":true}', 'int'],
    ['the build, when the entry is not readable', '', '{"env":', 'prod'],
    ['the build, when the entry names none', '', '{"switchEnabled":true}', 'prod'],
    ['the build, when the entry is empty', '', 'null', 'prod'],
  ])('comes from %s', (_source, address, entry, expected) => {
    EnvironmentService.setBuildEnvironment({ production: true });
    localStorage.setItem('env', entry);
    setPageAddress(address);
    expect(EnvironmentService.environment).toBe(expected);
  });

  it('comes from the host on an embedded page, whatever the device was switched to', () => {
    // The cast lets the test enter its own host. Once the host is removed, the build decides and
    // gives "dev", although the device's entry still says "prod".
    const hosts = EnvironmentService.ENV_BY_HOST as Map<string, PlayerEnvironment>;
    hosts.set(window.location.hostname, PlayerEnvironment.Integration);
    localStorage.setItem('env', '{"env":"prod"}');
    EnvironmentService.applicationKind = 'embedded-experience';
    expect(EnvironmentService.environment).toBe('int');
    hosts.delete(window.location.hostname);
    EnvironmentService.setBuildEnvironment({ production: false });
    expect(EnvironmentService.environment).toBe('dev');
  });

  it('is "dev" in a test run', () => {
    setPageAddress('?env=int');
    vi.stubGlobal('process', { env: { NODE_ENV: 'test' } });
    expect(EnvironmentService.environment).toBe('dev');
  });
});

describe('a kiosk', () => {
  // Neither "kiosk=false" in the address nor storing undefined ends the kiosk; only an explicit
  // false does. The address is cleared before the last reading so that it has no say in the
  // result.
  it('stays one until it is told otherwise', () => {
    setPageAddress('?kiosk=true');
    EnvironmentService.getUrlParams();
    setPageAddress('?kiosk=false');
    EnvironmentService.getUrlParams();
    expect(EnvironmentService.isKiosk).toBe(true);
    EnvironmentService.storeKioskInfo(undefined);
    expect(EnvironmentService.isKiosk).toBe(true);
    EnvironmentService.storeKioskInfo(false);
    setPageAddress('');
    EnvironmentService.getUrlParams();
    expect(EnvironmentService.isKiosk).toBe(false);
  });

  it('tells the desktop shell once', () => {
    const send = vi.fn();
    DesktopShell.channel = { send, on: vi.fn(), removeListener: vi.fn() };
    EnvironmentService.isKiosk = true;
    EnvironmentService.isKiosk = true;
    // Removed before the check, so that the reset of `isKiosk` in afterEach doesn't reach this
    // mock.
    DesktopShell.channel = undefined;
    expect(send.mock.calls).toEqual([['update-kiosk-mode', true, false]]);
  });
});

// An "-rc+" version also contains a hyphen, so it has to be recognised before the general rule
// that a hyphen means development. "8.0.2+71" has none and is a production build.
it.each([
  ['8.0.2+71', 'production'],
  ['8.1.0-rc+5', 'integration'],
  ['7.999.999-dev', 'local'],
  ['8.1.0-beta.1', 'development'],
])('version %s is a %s build', (version, kind) => {
  expect(getBuildKind(version)).toBe(kind);
});

// "Packaged" depends on the kind as well as the platform: an embedded experience on the desktop
// counts as not packaged. With `scrivel` in the address a packaged player keeps its file system
// but caches nothing. Only the packaged desktop player has an open file system.
it.each([
  // kind, platform, address; packaged, caching on the file system, closed file system, caching
  ['player', Platform.Web, '', [false, false, true, true]],
  ['player', Platform.Android, '', [true, true, true, true]],
  ['player', Platform.Desktop, '', [true, true, false, true]],
  ['player', Platform.BrightSign, '?scrivel', [true, false, true, false]],
  ['embedded-experience', Platform.Desktop, '', [false, false, true, false]],
] as const)('keeps files as fits a %s on "%s" with "%s"', (kind, platform, address, expected) => {
  EnvironmentService.applicationKind = kind;
  EnvironmentService.platform = platform;
  setPageAddress(address);
  expect([
    EnvironmentService.isFileSystemEnabled(),
    EnvironmentService.isCachingOnFileSystem(),
    EnvironmentService.isClosedFileSystem(),
    EnvironmentService.isCaching(),
  ]).toEqual(expected);
});

it('keeps the question whether to install the application until it is asked for', () => {
  const changes: boolean[] = [];
  const listener = () => changes.push(EnvironmentService.canPromptInstallApp);
  // Without `cancelable`, preventDefault would have no effect and `defaultPrevented` would stay
  // false for every event.
  const createEvent = () =>
    Object.assign(new Event('beforeinstallprompt', { cancelable: true }), {
      prompt: vi.fn(() => Promise.resolve()),
    }) satisfies InstallPromptEvent;
  const [event, eventWhilePrompting, laterEvent] = [createEvent(), createEvent(), createEvent()];
  EnvironmentService.subscribeToCanPromptInstallChanges(listener);

  // Holding the event back announces true, and prompting announces false. The second call finds
  // nothing left to prompt, so the event is asked once.
  EnvironmentService.deferInstallPrompt(event);
  expect(event.defaultPrevented).toBe(true);
  EnvironmentService.promptInstallApp();
  EnvironmentService.promptInstallApp();
  expect(event.prompt).toHaveBeenCalledOnce();
  expect(changes).toEqual([true, false]);

  // The test never awaits, so the callbacks of the first prompt's promise haven't run yet. An
  // event that arrives now is left to the browser, and the one after it is held back again.
  EnvironmentService.deferInstallPrompt(eventWhilePrompting);
  expect(eventWhilePrompting.defaultPrevented).toBe(false);
  EnvironmentService.unsubscribeToCanPromptInstallChanges(listener);
  EnvironmentService.deferInstallPrompt(laterEvent);
  expect(laterEvent.defaultPrevented).toBe(true);
  EnvironmentService.promptInstallApp();
  EnvironmentService.deferInstallPrompt(createEvent());
  // The listener was removed before the later events, so the list hasn't grown.
  expect(changes).toEqual([true, false]);
});
