const scripts = new Map<string, string>();

/** Module workers lack the same as the page, and begin with the same code. */
class CompletedWorker extends Worker {
  constructor(address: string | URL, options?: WorkerOptions) {
    super(options?.type === 'module' ? complete(address) : address, options);
  }
}

/** Both imports are static: a worker receives no message before they are done, and so loses none. */
function complete(address: string | URL): string {
  const url = new URL(address, document.baseURI).href;
  let script = scripts.get(url);
  if (!script) {
    const imports = [import.meta.url, url].map((file) => `import ${JSON.stringify(file)};`);
    script = URL.createObjectURL(new Blob(imports, { type: 'text/javascript' }));
    scripts.set(url, script);
  }
  return script;
}

if (typeof document !== 'undefined') {
  window.Worker = CompletedWorker;
}
