type ModuleLoader = (name: string) => unknown;

/**
 * The module loader of the device that shows the page, absent in a browser. It is looked up in the page at
 * run time: the bundler would resolve a plain `require` or `import` itself, and fail on the device only.
 */
export function getHostModuleLoader(): ModuleLoader | undefined {
  const { require } = globalThis as { require?: unknown };
  return typeof require === 'function' ? (require as ModuleLoader) : undefined;
}

/** For the adapters of a host that is known to have modules. The type is ours: what we call of the module. */
export function loadHostModule<Module>(name: string): Module {
  const load = getHostModuleLoader();
  if (!load) {
    throw new Error(`The page has no module loader to load '${name}' with.`);
  }
  return load(name) as Module;
}

export interface HostProcess {
  platform: string;
  env: Record<string, string | undefined>;
  versions: Record<string, string>;
  cwd(): string;
  chdir(folder: string): void;
}

export function getHostProcess(): HostProcess | undefined {
  return (globalThis as { process?: HostProcess }).process;
}
