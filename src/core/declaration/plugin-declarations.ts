/** What one run of a plug-in's code has declared. The next run takes its place. */
type Edition = object;

const editions = new Map<string, Edition>();
let loading: Edition | undefined;
let shipped: readonly Edition[] = [];
let isDeclaring = false;
/** Of plug-ins that answered after their experience was left: it is never shipped. */
const lost: Edition = {};

/** Knows which plug-in is declaring something, and which ones the running experience ships. */
export class PluginDeclarations {
  /** What the plug-in declares meanwhile is its own. One load at a time. */
  static async load<Result>(plugin: string, run: () => Promise<Result>): Promise<Result> {
    loading = {};
    editions.set(plugin, loading);
    try {
      return await run();
    } finally {
      loading = undefined;
    }
  }

  /** Runs a declaration in a plug-in's code. The player may be loading some of its own meanwhile. */
  static declare(run: () => void): void {
    isDeclaring = true;
    try {
      run();
    } finally {
      isDeclaring = false;
    }
  }

  /** From now on, what these plug-ins have declared counts, and nothing of the others. */
  static ship(plugins: Iterable<string>): void {
    shipped = [...plugins].flatMap((plugin) => editions.get(plugin) ?? []);
  }
}

/** What is declared by name. A plug-in's hides the player's own in the experiences that ship it. */
export class NamedDeclarations<T> {
  readonly #own = new Map<string, T>();
  readonly #ofPlugins = new WeakMap<Edition, Map<string, T>>();
  #lasting: ReadonlySet<string> | undefined;

  /** The number of the player's own. */
  get size(): number {
    return this.#own.size;
  }

  get(name: string): T | undefined {
    return this.#holderOf(name).get(name);
  }

  set(name: string, value: T): void {
    // What a plug-in declares after its load belongs to the experience that plays.
    const edition = isDeclaring ? (loading ?? shipped.at(-1) ?? lost) : undefined;
    if (!edition) {
      this.#own.set(name, value);
      return;
    }
    const declared = this.#ofPlugins.get(edition) ?? new Map<string, T>();
    this.#ofPlugins.set(edition, declared.set(name, value));
  }

  delete(name: string): void {
    this.#holderOf(name).delete(name);
  }

  /** From the first call on, no plug-in hides what the player had declared by then. */
  keepOwn(): void {
    this.#lasting ??= new Set(this.#own.keys());
  }

  #holderOf(name: string): Map<string, T> {
    if (!this.#lasting?.has(name)) {
      for (const edition of shipped) {
        const declared = this.#ofPlugins.get(edition);
        if (declared?.has(name)) {
          return declared;
        }
      }
    }
    return this.#own;
  }
}
