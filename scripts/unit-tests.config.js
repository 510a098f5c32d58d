import { defineConfig } from 'vitest/config';

// What angular.json can't say about the unit tests.
export default defineConfig({
  test: {
    // They end what hangs, on a busy machine too. Speed is measured by the benchmarks.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
  },
});
