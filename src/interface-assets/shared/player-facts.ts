import { EnvironmentService } from '../../core/environment/environment-service';

// How the player names itself to the maker's services.

export function getApplicationLabel(): string {
  if (EnvironmentService.isScrivelPlayMode) {
    return 'Scrivel';
  }
  return isWebpage() ? 'Webpage' : 'Player';
}

export function describeSystem(): { OS: string; OSVersion: string } {
  const { os, osVersion } = EnvironmentService;
  return { OS: os, OSVersion: `${os} ${osVersion}` };
}

/** The name of a device on which somebody visits a shared experience. */
export const unknownDeviceName = 'Unknown';

export function isWebpage(): boolean {
  return EnvironmentService.applicationKind === 'embedded-experience';
}
