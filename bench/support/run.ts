/*
 * Runs the benchmarks in the folder above, or just those whose file names contain one of the words
 * given, one after another. A page benchmark is bundled, served and imported in a browser, while a
 * Node one is imported here and its default export is called. Each gets its own Surroundings,
 * closed before the next one starts.
 */
import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { serveBundle } from '../../scripts/page-bundle.js';
import { profile } from './profile';
import { Surroundings } from './surroundings';

const { values, positionals: names } = parseArgs({
  options: { profile: { type: 'boolean', default: false } },
  allowPositionals: true,
});
const folder = new URL('..', import.meta.url);
const all = readdirSync(folder).filter((file) => /\.(page|node)\.ts$/.test(file));
const chosen = all.filter(
  (file) => names.length === 0 || names.some((name) => file.includes(name)),
);
if (chosen.length === 0) {
  console.error(`No benchmark has such a name. There are: ${all.join(', ')}`);
  process.exitCode = 1;
}

for (const file of chosen) {
  console.log(`\n${file}`);
  const run = file.endsWith('.page.ts') ? runInPage : runInNode;
  const surroundings = new Surroundings();
  try {
    await run(new URL(file, folder), surroundings);
  } catch (failure) {
    // No figure is a failure, but a benchmark that gives none is.
    console.error(failure);
    // Setting the code instead of exiting lets the remaining benchmarks run and this one's
    // surroundings close.
    process.exitCode = 1;
  } finally {
    await surroundings.close();
  }
}

async function runInPage(file: URL, surroundings: Surroundings): Promise<void> {
  const server = await serveBundle(fileURLToPath(file), { keepsNames: values.profile });
  // Closers run in reverse, so the browser, opened after this, closes before its server.
  surroundings.atEnd(server.close);
  const page = await (await surroundings.openBrowser()).newPage();
  page.on('console', (message) => console.log(message.text()));
  page.on('pageerror', (error) => console.error(error));
  await page.goto(server.address);
  // The import settles once the benchmark's top-level awaits are done. The empty `then` keeps the
  // module itself from being sent back as the result.
  const run = () => page.evaluate<void>('import("./main.js").then(() => {})');
  await (values.profile ? profile(page, run) : run());
}

async function runInNode(file: URL, surroundings: Surroundings): Promise<void> {
  const benchmark: { default(surroundings: Surroundings): Promise<void> } = await import(file.href);
  await benchmark.default(surroundings);
}
