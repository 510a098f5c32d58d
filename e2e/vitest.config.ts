import { defineConfig } from 'vitest/config';
import { BaseSequencer } from 'vitest/node';

/** Begins with the largest files. The longest test is none of them, and would run on alone at the end. */
class LongestFirst extends BaseSequencer {
  override async sort(...[files]: Parameters<BaseSequencer['sort']>) {
    const sorted = await super.sort(files);
    const longest = sorted.filter(({ moduleId }) => moduleId.endsWith('/everything.spec.ts'));
    return [...longest, ...sorted.filter((file) => !longest.includes(file))];
  }
}

export default defineConfig({
  // Its default place is node_modules, which several copies of the project may share.
  cacheDir: '.angular/cache/e2e',
  test: {
    include: ['e2e/**/*.spec.ts'],
    sequence: { sequencer: LongestFirst },
    globals: true,
    fsModuleCache: false,
    // Each has a browser that draws without a graphics card: more of them only slow each other down.
    maxWorkers: '50%',
    // They end what hangs. Speed is measured by the benchmarks.
    testTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
  },
});
