/*
 * Fetches the list of releases for Windows and picks the newest one above the running version. The
 * answer is a release, 'none' or 'failed': whatever goes wrong on the way, from the network to an
 * odd version, ends as 'failed', so callers need no catch.
 */
import compareBuild from 'semver/functions/compare-build';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { LoggerService } from '../../../core/logging/logger-service';
import { SystemInfoService } from '../../../core/platform/system-info-service';
import { isTrustedUpdateAddress } from '../../../core/platform/update-address';

interface ListedRelease {
  version: string;
  /** Of its installer. */
  url: string;
}

export interface Release {
  version: string;
  /**
   * The installer's address up to and including its last slash, or empty when it has none.
   */
  folder: string;
}

/** The screen takes no input meanwhile. */
const longestCheckMilliseconds = 30_000;

/** Asks the cloud for a release of the desktop player that is newer than the running one. */
export async function findNewerRelease(): Promise<Release | 'none' | 'failed'> {
  try {
    const address = PlayerAPIService.getPlayerAPIEndpoint(
      'versions/windows',
      EnvironmentService.environment,
    );
    const response = await fetch(address, {
      credentials: 'omit',
      signal: AbortSignal.timeout(longestCheckMilliseconds),
    });
    // A refused request gives false, which is no array and so ends as 'failed', as does a body of
    // another shape.
    const releases: unknown = response.ok && (await response.json());
    return Array.isArray(releases) ? chooseRelease(releases as ListedRelease[]) : 'failed';
  } catch (failure) {
    LoggerService.info('player', 'Checking for update, no update found', failure);
    return 'failed';
  }
}

function chooseRelease(releases: ListedRelease[]): Release | 'none' {
  // Starting from the running version means that an equal or older release never replaces it, and
  // an empty list gives 'none'.
  const running = { version: SystemInfoService.getInstance().getApplicationVersion(), url: '' };
  // Unlike the plain comparison of semver, this one also weighs the build: 7.5.0+12 is above
  // 7.5.0+4. It throws on a version that it can't parse.
  const newest = releases.reduce(
    (best, release) => (compareBuild(release.version, best.version) > 0 ? release : best),
    running,
  );
  if (newest === running) {
    return 'none';
  }
  const folder = newest.url.slice(0, newest.url.lastIndexOf('/') + 1);
  if (folder && !isTrustedUpdateAddress(folder, deploymentSettings.playerUpdates.windows)) {
    // Caught in findNewerRelease, so the person sees a failed update and no offer.
    throw new Error(`The player installs nothing from '${folder}'.`);
  }
  return { version: newest.version, folder };
}
