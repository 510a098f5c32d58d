import type { ApplicationKind } from '../core/environment/environment-service';

/** The scripts' addresses must stand here in full: the build finds them and bundles each script apart. */
export function createCloudWorker(applicationKind: ApplicationKind): Worker {
  return applicationKind === 'embedded-experience'
    ? new Worker(new URL('./embedded-worker/embedded-worker', import.meta.url), { type: 'module' })
    : new Worker(new URL('./worker/player-worker', import.meta.url), { type: 'module' });
}
