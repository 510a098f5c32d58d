/** The script's address must stand here in full: the build finds it and bundles the script apart. */
export function createCloudWorker(): Worker {
  return new Worker(new URL('./worker/player-worker', import.meta.url), { type: 'module' });
}
