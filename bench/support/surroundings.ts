import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type BrowserContext, chromium } from 'playwright-core';
import { serveCloud, type ServedCloud } from '../../dev/cloud/node/served-cloud';
import { serve } from '../../scripts/serve.js';
import { projectFolder, run } from '../../scripts/tools.js';

const launchOptions = {
  executablePath: process.env['CHROME_BIN'],
  // Pages may call gc(), performance.memory is exact, and there is a camera.
  args: [
    '--js-flags=--expose-gc',
    '--enable-precise-memory-info',
    '--use-fake-device-for-media-stream',
  ],
};

let isPlayerBuilt = false;

/** What a benchmark in Node can ask for. All of it is given back when the benchmark ends. */
export class Surroundings {
  private readonly closers: (() => unknown)[] = [];

  /** Its contexts are private ones: they keep what they store in memory. */
  async openBrowser(): Promise<Browser> {
    const browser = await chromium.launch(launchOptions);
    this.atEnd(() => browser.close());
    return browser;
  }

  /** A new normal profile, which stores on the disk. */
  async openProfile(): Promise<BrowserContext> {
    const context = await chromium.launchPersistentContext(this.makeFolder(), launchOptions);
    this.atEnd(() => context.close());
    return context;
  }

  async serveCloud(): Promise<ServedCloud> {
    const cloud = await serveCloud();
    this.atEnd(() => cloud.close());
    return cloud;
  }

  /**
   * Builds the player that ships, once for all benchmarks, and gives its address.
   * @param cloud the one that it talks to; else it gets an empty one
   */
  async servePlayer(cloud?: ServedCloud): Promise<string> {
    isPlayerBuilt ||= run('npm', ['run', '--silent', 'build']);
    if (!isPlayerBuilt) throw new Error('The player could not be built.');
    return (cloud ?? (await this.serveCloud())).servePlayer(join(projectFolder, 'dist'));
  }

  async serveFolder(folder: string): Promise<string> {
    const server = await serve(folder);
    this.atEnd(server.close);
    return server.address;
  }

  makeFolder(): string {
    const folder = mkdtempSync(join(tmpdir(), 'korvel-bench-'));
    this.atEnd(() => rmSync(folder, { recursive: true, force: true }));
    return folder;
  }

  atEnd(close: () => unknown): void {
    this.closers.push(close);
  }

  async close(): Promise<void> {
    for (const close of this.closers.splice(0).reverse()) await close();
  }
}
