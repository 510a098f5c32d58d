import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import { loadFiles } from '../disk/host-files';
import { shell } from './shell-modules';

const systemNames = new Map([
  ['aix', 'IBM AIX'],
  ['freebsd', 'FreeBSD'],
  ['openbsd', 'OpenBSD'],
  ['sunos', 'SunOS'],
]);

/** The files in "/etc" that tell the distribution. The first one that exists counts. */
const releaseFiles: [file: string, ...distributions: string[]][] = [
  ['fedora-release', 'Fedora'],
  ['redhat-release', 'Red Hat Linux', 'Centos'],
  ['redhat_version', 'Red Hat Linux'],
  ['SuSE-release', 'SUSE Linux'],
  ['lsb-release', 'Ubuntu Linux', 'Arch Linux'],
  ['debian_version', 'Debian'],
  ['debian_release', 'Debian'],
  ['arch-release', 'Arch Linux'],
  ['gentoo-release', 'Gentoo Linux'],
  ['novell-release', 'SUSE Linux'],
  ['alpine-release', 'Alpine Linux'],
];

/** Where the version stands in the lower-cased file. */
const versionPatterns: [distributionIds: string[], pattern: RegExp][] = [
  [['alpine', 'debian'], /(.*)/s],
  [['arch', 'mint', 'ubuntu'], /distrib_release=(.*)/],
  [['centos', 'red'], /release ([^ ]+)/],
  [['fedora'], /release (..)/],
  [['suse'], /version = (.*)/],
];

const raspberryChip = /^Hardware\s*:\s*BCM(2708|2709|2710|2711|2712|2835|2836|2837|2837B0)\s*$/m;

/** Names the operating system as far as it can be found out. Nothing here fails. */
export class OsHelper {
  static async getOsVersion(): Promise<string> {
    const os = shell.os();
    const platform = os.platform();
    switch (platform) {
      case 'darwin':
        return OsHelper.getDarwinInfo();
      case 'linux':
        return OsHelper.getLinuxInfo();
      case 'win32':
        return `${os.version()} ${os.release()}`;
      default:
        return `${systemNames.get(platform) ?? platform} ${os.release()}`;
    }
  }

  static async getDarwinInfo(): Promise<string> {
    const output = await attempt(
      () =>
        new Promise<string>((resolve, reject) => {
          shell.processes().execFile('/usr/bin/sw_vers', (failure, text) => {
            return failure ? reject(failure) : resolve(text);
          });
        }),
    );
    const [name, version, build] = ['ProductName', 'ProductVersion', 'BuildVersion'].map(
      (label) => new RegExp(`${label}:\\s*(.*)`).exec(output ?? '')?.[1],
    );
    return name && version && build
      ? `${name} ${version} (${build})`
      : `Mac OS X 10.${parseInt(shell.os().release(), 10) - 4}`;
  }

  static async getLinuxInfo(): Promise<string> {
    const entries = await attempt(() => loadFiles().readdir('/etc', { withFileTypes: true }));
    const [file, ...distributions] =
      releaseFiles.find(([file]) => entries?.some(({ name }) => name === file)) ?? [];
    const text = file && (await readText(`/etc/${file}`))?.toLowerCase();
    if (text === undefined) {
      return 'Linux';
    }
    const name =
      distributions.find((name) => text.includes(OsHelper.getLinuxDistroId(name))) ??
      distributions[0];
    const id = OsHelper.getLinuxDistroId(name);
    const version = versionPatterns.find(([ids]) => ids.includes(id))?.[1].exec(text)?.[1];
    return version ? `${name} ${version}` : name;
  }

  static getLinuxDistroId(name: string): string {
    return name.split(' ', 1)[0].toLowerCase();
  }

  static async isRaspberryPi(): Promise<boolean> {
    return raspberryChip.test((await readText('/proc/cpuinfo')) ?? '');
  }
}

function readText(file: string): Promise<string | undefined> {
  return attempt(() => loadFiles().readFile(file, 'utf8'));
}

async function attempt<Result>(ask: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await ask();
  } catch (failure) {
    LoggerService.debug(LogLevel.Warning, 'platform', '[System Info]: os:', failure);
    return undefined;
  }
}
