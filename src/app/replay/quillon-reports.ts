/*
 * Describes the device and uploads snapshots and results to the test service by HTTP. Both uploads
 * build their query in `toQuery` and send it through `post`, which logs the outcome. The
 * platform's name and version come from the same getters in the description and in the queries, so
 * that the service can match them.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { OS } from '../../core/platform/os';
import { SystemInfoService } from '../../core/platform/system-info-service';
import type { ReplayState } from './replay-run';

/** What the service learns of the device and of its scenarios. An upload that fails is not repeated. */
export class QuillonReports {
  private readonly system = SystemInfoService.getInstance();

  constructor(private readonly quillonUrl: string) {}

  async describeDevice(state: ReplayState) {
    const { system } = this;
    return {
      id: await system.getDeviceId(),
      name: await system.getDeviceName(),
      model: EnvironmentService.os,
      brand: EnvironmentService.osVersion,
      isDeviceIdUniqueOverInstallations: EnvironmentService.traits.keepsIdentifier,
      os: { os: this.quillonPlatform, osVersion: this.quillonPlatformVersion },
      build: {
        version: system.getApplicationShortVersion(),
        semVer: system.getApplicationVersion(true),
      },
      state,
      protocol: 'Quillon_V3',
    };
  }

  sendSnapshotToQuillon(scenario: string, name: string, snapshot: string): Promise<void> {
    // The name is encoded because a `&` or `#` in it would cut the query.
    const query = `${this.toQuery(scenario)}&snapshotName=${encodeURIComponent(name)}`;
    return this.post(
      `snapshotBuffer?${query}`,
      { snapshot },
      {
        success: ['Successfully sent snapshot to Quillon', name],
        failure: 'Fail to send snapshot to Quillon',
      },
    );
  }

  /** @param error makes it a result in error */
  sendScenarioEndedInfosToQuillon(scenario: string, error?: string): Promise<void> {
    // An empty error counts as none. Without an error the body is `{}`, since JSON leaves out
    // undefined values.
    const query = this.toQuery(scenario) + (error ? '&inError=true' : '');
    return this.post(
      `scenarioResult/end?${query}`,
      { error },
      {
        success: ['Successfully sent replay result to Quillon'],
        failure: 'Error while sending replay result to Quillon',
      },
    );
  }

  /**
   * Without a build per system this is the plain `os`. With one, the application's name is tested
   * before the system, so a Raspberry Pi player keeps its own name whatever `os` says.
   */
  private get quillonPlatform(): string {
    const { traits, os } = EnvironmentService;
    if (!traits.hasBuildPerSystem) {
      return os;
    }
    if (this.system.getApplicationName() === 'PlayerRaspberryPi') {
      return 'RaspberryPi';
    }
    return os === OS.Windows ? 'WindowsVRK' : os;
  }

  /**
   * Where builds differ per system, `platform` takes the place of the system's version.
   */
  private get quillonPlatformVersion(): string {
    const { traits, platform, osVersion } = EnvironmentService;
    return traits.hasBuildPerSystem ? platform : osVersion;
  }

  private toQuery(scenario: string): string {
    return [
      `platformName=${this.quillonPlatform}`,
      `platformVersion=${this.quillonPlatformVersion}`,
      `version=${this.system.getApplicationShortVersion()}`,
      `semVersion=${encodeURIComponent(this.system.getApplicationVersion(true))}`,
      `scenario=${encodeURIComponent(scenario)}`,
    ].join('&');
  }

  /**
   * Failures end in the log and not in a rejection. `ReplayRun` relies on this when it reports a
   * result without waiting for it.
   */
  private async post(
    path: string,
    body: object,
    lines: { success: string[]; failure: string },
  ): Promise<void> {
    try {
      const { ok, status } = await fetch(`${this.quillonUrl}/${path}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json; charset=utf-8' },
        body: JSON.stringify(body),
      });
      // `fetch` resolves even for a status such as 500, so it takes this to reach the `catch`.
      if (!ok) throw new Error(`Status ${status}`);
      LoggerService.log('quillon', ...lines.success);
    } catch (failure) {
      LoggerService.debug(LogLevel.Verbose, 'quillon', lines.failure, failure);
    }
  }
}
