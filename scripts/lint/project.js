import { findCycles, findWrongImports } from './layers.js';
import { readModules } from './modules.js';
import { findUnusedExports, findWrongDependencies } from './unused.js';

// What no single file can tell, and ESLint therefore doesn't see.
const modules = readModules();
const faults = [
  ...findWrongImports(modules),
  ...findCycles(modules),
  ...findUnusedExports(modules),
  ...findWrongDependencies(modules),
];
faults.forEach((fault) => console.error(fault));
if (faults.length > 0) process.exitCode = 1;
