import type { StandInCloud } from '../stand-in-cloud';

/** The releases of the desktop player. */
export class Versions {
  readonly releases: { version: string; url: string }[] = [];

  constructor(cloud: StandInCloud) {
    cloud.routes('playerApi').get('/versions/windows', (context) => context.json(this.releases));
  }
}
