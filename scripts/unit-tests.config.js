import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { defineConfig } from 'vitest/config';
import { projectFolder } from './tools.js';

const pdfWorker = join(projectFolder, 'node_modules/pdfjs-dist/legacy/build/pdf.worker.min.mjs');

// What angular.json can't say about the unit tests.
export default defineConfig({
  plugins: [
    {
      // Every document starts it anew, and Vite would hand it out four times as long.
      name: 'unchanged-pdf-worker',
      configureServer({ middlewares }) {
        middlewares.use('/assets/pdf/pdf.worker.min.mjs', (_request, response) => {
          response.setHeader('content-type', 'text/javascript');
          response.end(readFileSync(pdfWorker));
        });
      },
    },
  ],
  test: {
    // They end what hangs, on a busy machine too. Speed is measured by the benchmarks.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
  },
});
