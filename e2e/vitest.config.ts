import { defineConfig } from 'vitest/config';

export default defineConfig({
  // Its default place is node_modules, which several copies of the project may share.
  cacheDir: '.angular/cache/e2e',
  test: {
    include: ['e2e/**/*.spec.ts'],
    globals: true,
    fsModuleCache: false,
    testTimeout: 40_000,
    expect: { poll: { timeout: 5000 } },
  },
});
