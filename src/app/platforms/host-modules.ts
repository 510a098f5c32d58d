type ModuleLoader = (name: string) => unknown;

/**
 * The module loader of the device that shows the page, absent in a browser. It is looked up in the page at
 * run time: the bundler would resolve a plain `require` or `import` itself, and fail on the device only.
 */
export function getHostModuleLoader(): ModuleLoader | undefined {
  const { require } = globalThis as { require?: unknown };
  return typeof require === 'function' ? (require as ModuleLoader) : undefined;
}
