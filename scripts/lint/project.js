import { findCycles, findWrongImports } from './layers.js';
import { readModules } from './modules.js';
import { findUnknownStyles } from './styles.js';
import { findUnusedExports, findWrongDependencies } from './unused.js';

// What ESLint doesn't see: most of it can be told by no single file.
const modules = readModules();
const faults = [
  ...findWrongImports(modules),
  ...findCycles(modules),
  ...findUnusedExports(modules),
  ...findWrongDependencies(modules),
  ...findUnknownStyles(),
];
faults.forEach((fault) => console.error(fault));
if (faults.length > 0) process.exitCode = 1;
