import { vi } from 'vitest';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { ListenerList } from '../../../core/observation/listener-list';
import { recordLog } from '../../../testing/recorded-log';
import { useDevice } from '../../../testing/stand-ins/device';
import { TestClock } from '../../../testing/test-clock';
import { DesktopInAppBrowserService } from './desktop-in-app-browser-service';
import { DesktopPlayerUpdateService } from './desktop-player-update-service';
import { DesktopSystemInfoService } from './desktop-system-info-service';
import { identifyDevice } from './device-identifier';
import { OsHelper } from './os-helper';
import type { Hardware } from './shell-modules';

const hashOfNothing = 'da39a3ee5e6b5b0db255bfef95601890';
const hashOfAbc = 'a9993e364706516aba3e25717850c26c';

/** A machine that tells nothing but this. */
function createHardware(queries: Partial<Hardware> = {}): Hardware {
  const [none, nothing] = [async () => [], async () => ({})];
  const lists = { networkInterfaces: none, blockDevices: none, diskLayout: none };
  return { ...lists, system: nothing, cpu: nothing, bios: nothing, ...queries };
}

function useLinux(files: Record<string, string> = {}, hardware = createHardware()): void {
  const modules: Record<string, object> = {
    os: { platform: () => 'linux' },
    systeminformation: hardware,
    'fs/promises': {
      readdir: async () => Object.keys(files).map((path) => ({ name: path.replace('/etc/', '') })),
      readFile: async (path: string) => files[path] ?? Promise.reject(new Error('ENOENT')),
    },
  };
  vi.stubGlobal('require', (name: string) => modules[name]);
  vi.stubGlobal('process', { platform: 'linux' });
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  localStorage.clear();
});

describe('the identity of a machine', () => {
  it.each<[string, Partial<Hardware>, number[]]>([
    ['nothing', {}, []],
    [
      'its first fixed disk',
      {
        blockDevices: async () => [
          { type: 'disk', removable: true, serial: 'stick' },
          { type: 'part', serial: 'partition' },
          { type: 'disk', serial: 'abc' },
        ],
        diskLayout: async () => [{ serialNum: 'other' }],
      },
      [1],
    ],
    ['the layout of its disks', { diskLayout: async () => [{ serialNum: 'abc' }] }, [1]],
    [
      'its system',
      {
        system: async () => ({ uuid: 'abc', manufacturer: 'a', model: 'bc', serial: 'abc' }),
        bios: async () => ({ vendor: 'ab', version: 'c' }),
      },
      [2, 3, 4, 5],
    ],
  ])('is made of %s', async (_name, queries, told) => {
    const part = (index: number) => (told.includes(index) ? hashOfAbc : hashOfNothing);
    expect(await identifyDevice('abc', createHardware(queries))).toBe(
      `5-${hashOfAbc}|${[1, 2, 3, 4].map(part).join('|')}|1-${part(5)}`,
    );
  });

  it('is computed anew after a query has failed, and never falls back on a shorter one', async () => {
    const bios = vi.fn(async () => ({})).mockRejectedValueOnce(new Error('still starting'));
    useLinux({ '/proc/cpuinfo': 'Model\t: Pi\nHardware\t: BCM2835\n' }, createHardware({ bios }));
    const service = new DesktopSystemInfoService();
    await service.getPlatform();
    expect(service.getApplicationName()).toBe('PlayerRaspberryPi');
    const [id, again] = await Promise.all([service.getDeviceId(), service.getDeviceId()]);
    expect(id.split('|')).toHaveLength(6);
    expect(again).toBe(id);
    expect(bios).toHaveBeenCalledTimes(2);
  });

  it('stays as it is for queries that fail, changes with the hardware, and is not copied with a disk', async () => {
    const now = vi.spyOn(performance, 'now').mockReturnValue(60_000);
    const identify = (system: object, serial?: string) => {
      const blockDevices = async () => (serial ? [{ type: 'disk', serial }] : []);
      const cpu = async () => ({ processors: 1 });
      return identifyDevice('a', createHardware({ system: async () => system, cpu, blockDevices }));
    };
    const failed = { uuid: '-', manufacturer: '', model: 'Computer', serial: '-' };
    const pc = { uuid: 'b', manufacturer: 'c', model: 'd', serial: 'e' };
    const id = await identify(failed, 'f');
    expect(await identify(pc, 'f')).toBe(id);
    expect(await identify(pc)).toBe(id);

    now.mockReturnValue(10_000);
    await expect(identify(pc, 'new')).rejects.toThrow('as it did before');
    now.mockReturnValue(60_000);
    const newId = await identify(pc, 'new');
    expect(newId).not.toBe(id);
    expect(await identify(failed, 'new')).toBe(newId);

    now.mockReturnValue(10_000);
    const otherPc = { ...failed, uuid: 'other' };
    await expect(identify(otherPc, 'new')).rejects.toThrow('as it did before');
    const otherId = await identify(otherPc, 'other');
    localStorage.clear();
    expect(await identify(otherPc, 'other')).toBe(otherId);
  });

  it('is known after some time on a machine that never answers a query', async () => {
    const clock = TestClock.install();
    const bios = () => new Promise<never>(() => undefined);
    const id = identifyDevice('abc', createHardware({ bios }));
    await clock.advance(90_000);
    expect(await id).toContain(hashOfNothing);
  });

  it('names each real network adapter once', async () => {
    const networkInterfaces = async () => [
      { mac: 'a', ip4: '10.0.0.2', type: 'wired' },
      { mac: 'b', ip6: 'fe80::1', type: 'wireless' },
      { mac: 'a', ip6: 'fe80::2', type: 'wired' },
      { mac: 'c', ip4: '10.0.0.3', virtual: true },
      { mac: 'd', ip4: '127.0.0.1', internal: true },
      { mac: 'e', ip4: '' },
    ];
    useLinux({}, createHardware({ networkInterfaces }));
    const service = new DesktopSystemInfoService();
    await service.getPlatform();
    expect(await service.getMacAddresses()).toEqual(['a|ETH', 'b|WLAN']);
  });

  it.each([
    [
      { '/etc/debian_version': '12', '/etc/lsb-release': 'ID=Ubuntu\nDISTRIB_RELEASE=22.04\n' },
      'Ubuntu Linux 22.04',
    ],
    [{ '/etc/redhat-release': 'CentOS Linux release 7.9 (Core)' }, 'Centos 7.9'],
    [{ '/etc/gentoo-release': 'Gentoo Base System release 2.14' }, 'Gentoo Linux'],
    [{}, 'Linux'],
  ])('reads %j as "%s"', async (files, expected) => {
    useLinux(files);
    expect(await OsHelper.getOsVersion()).toBe(expected);
  });

  it.each([
    [null, 'macOS 14.5 (23F79)'],
    [new Error('ENOENT'), 'Mac OS X 10.15'],
  ])('asks a Mac for its version (failure: %s)', async (failure, expected) => {
    const output = 'ProductName:\t\tmacOS\nProductVersion:\t14.5\nBuildVersion:\t23F79\n';
    vi.stubGlobal('require', () => ({
      release: () => '19.6.0',
      execFile: (_file: string, done: (...results: unknown[]) => void) => done(failure, output),
    }));
    expect(await OsHelper.getDarwinInfo()).toBe(expected);
  });
});

describe('an update', () => {
  const release = 'https://downloads.example/windows/8.1.0/Setup.exe';

  function createShell() {
    useDevice().completeVersion = '8.0.2+71';
    const lists = new Map<string, ListenerList<[unknown, ...unknown[]]>>();
    const list = (name: string) =>
      lists.get(name) ?? lists.set(name, new ListenerList()).get(name)!;
    const send = vi.fn();
    const service = new DesktopPlayerUpdateService({
      send,
      on: (name, listener) => list(name).add(listener),
      removeListener: (name, listener) => list(name).removeFirst(listener),
    });
    return {
      service,
      send,
      tell: (name: string, ...values: unknown[]) => list(name).deliver({}, ...values),
      countListeners: () => [...lists.values()].reduce((sum, { size }) => sum + size, 0),
    };
  }

  it('is reported from its start to its end', async () => {
    const { service, send, tell, countListeners } = createShell();
    const report = vi.fn();
    const update = service.updatePlayer(release, report, report);
    tell('update-player-started');
    tell('update-player-progress', { transferred: 5, total: 9 });
    tell('update-player-ended');
    expect(await update).toBeNull();
    expect(send.mock.calls).toEqual([['update-player', release.replace('Setup.exe', '')]]);
    expect(report.mock.calls).toEqual([['8.1.0'], [{ totalDownloaded: 5, totalBytes: 9 }]]);
    expect(countListeners()).toBe(0);
  });

  it('settles when it fails, and when it is cancelled', async () => {
    const { service, send, tell, countListeners } = createShell();
    const failing = service.updatePlayer(release);
    tell('update-player-failed', {}, 'no space');
    await expect(failing).rejects.toThrow('Update Player Failed, no space');

    const cancelled = service.updatePlayer();
    await service.cancelUpdatePlayer();
    expect(await cancelled).toBeNull();
    expect(send.mock.calls.slice(1)).toEqual([
      ['update-player', deploymentSettings.playerUpdates.windows],
      ['cancel-update-player'],
    ]);
    expect(countListeners()).toBe(0);
  });

  it.each([
    [release.replace('8.1.0', '8.0.2-71'), 'Same version is running'],
    [release.replace('https', 'http'), 'The address is not trusted'],
  ])('to %s is refused before the shell hears of it', async (address, reason) => {
    const { service, send } = createShell();
    await expect(service.updatePlayer(address)).rejects.toThrow(`Update Player Failed, ${reason}`);
    expect(send).not.toHaveBeenCalled();
  });
});

it('gives a foreign page one window, and none of the rights of the player', () => {
  const log = recordLog();
  const close = vi.fn();
  const open = vi.spyOn(window, 'open').mockReturnValue({ close } as unknown as Window);
  const browser = new DesktopInAppBrowserService();
  const harmless = 'width=800,nodeIntegration=no,sandbox,webSecurity=yes';
  const harmful =
    ' NODEINTEGRATION=yes,webviewTag,webviewTag=NO,contextIsolation=0,x=1 preload=a.js';
  browser.open({}, 'https://example.com/a//b', `${harmful},${harmless}`);
  browser.open({}, '\tjava\nscript:require("fs")');
  expect(open.mock.calls).toEqual([['https://example.com/a//b', '_blank', harmless]]);
  expect(log).toHaveLength(1);

  browser.open({}, 'https://example.com');
  expect(close).toHaveBeenCalledOnce();
});
