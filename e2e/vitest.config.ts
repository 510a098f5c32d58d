import { defineConfig } from 'vitest/config';

export default defineConfig({
  // Its default place is node_modules, which several copies of the project may share.
  cacheDir: '.angular/cache/e2e',
  test: {
    include: ['e2e/**/*.spec.ts'],
    globals: true,
    fsModuleCache: false,
    // Each has a browser that draws without a graphics card: more of them only slow each other down.
    maxWorkers: '50%',
    // They end what hangs. Speed is measured by the benchmarks.
    testTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
  },
});
