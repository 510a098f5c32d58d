export type Trouble =
  /** The connection fails. */
  | 'refuse'
  /** The request is neither taken nor ever answered. */
  | 'silence'
  /** It waits until the trouble ends, and is then answered. */
  | 'hold'
  /** It is taken, and then the connection fails. */
  | 'lose reply'
  /** A network's log-in page answers, with status 200. */
  | 'portal'
  | { status: number; body?: unknown }
  /** It is taken at once, and answered so many milliseconds later. */
  | { delay: number };

export interface TroubleScope {
  /** A part of the address; without it, all requests. */
  only?: string | RegExp;
  /** It ends by itself after so many requests. */
  times?: number;
}

interface Entry {
  trouble: Trouble;
  only: string | RegExp;
  times: number;
  ended: Promise<void>;
  end: () => void;
}

/** As `fetch` fails. */
export class ConnectionFailure extends TypeError {
  constructor() {
    super('Failed to fetch');
  }
}

/** What goes wrong between the player and its cloud. Of two that concern a request, the later holds. */
export class Troubles {
  private entries: Entry[] = [];

  add(trouble: Trouble, { only = '', times = Infinity }: TroubleScope = {}): () => void {
    let release: () => void;
    const ended = new Promise<void>((resolve) => (release = resolve));
    const end = () => {
      this.entries = this.entries.filter((entry) => entry.end !== end);
      release();
    };
    this.entries.unshift({ trouble, only, times, ended, end });
    return end;
  }

  endAll(): void {
    this.entries.forEach(({ end }) => end());
  }

  refuses(address: string): boolean {
    return this.find(address)?.trouble === 'refuse';
  }

  async pass(address: string, answer: () => Promise<Response>): Promise<Response> {
    const entry = this.find(address);
    if (!entry) return answer();
    entry.times--;
    const { trouble } = entry;
    switch (trouble) {
      case 'refuse':
        throw new ConnectionFailure();
      case 'silence':
        return new Promise(() => {});
      case 'hold':
        return entry.ended.then(answer);
      case 'lose reply':
        await answer();
        throw new ConnectionFailure();
      case 'portal':
        return new Response('<!doctype html><h1>Welcome to our guest network</h1>', {
          headers: { 'content-type': 'text/html' },
        });
    }
    if ('status' in trouble) {
      return Response.json(trouble.body ?? { error: 'Out of order' }, { status: trouble.status });
    }
    const [response] = await Promise.all([answer(), wait(trouble.delay)]);
    return response;
  }

  private find(address: string): Entry | undefined {
    return this.entries.find(
      ({ only, times }) =>
        times > 0 && (typeof only === 'string' ? address.includes(only) : only.test(address)),
    );
  }
}

export function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
