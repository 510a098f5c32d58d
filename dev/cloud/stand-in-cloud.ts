import { Hono } from 'hono';
import { TrieRouter } from 'hono/router/trie-router';
import { findHost, type Host, type ServiceName } from './hosts';
import { Accounts } from './services/accounts';
import { Analytics } from './services/analytics';
import { ContentBases } from './services/content-bases';
import { Diagnostics } from './services/diagnostics';
import { ExperienceStorage } from './services/experience-storage';
import { Mail } from './services/mail';
import { Monitoring } from './services/monitoring';
import { RelayCredentials } from './services/relay-credentials';
import { Settings } from './services/settings';
import { Shares } from './services/shares';
import { SocialProxy } from './services/social-proxy';
import { Versions } from './services/versions';
import { Tokens } from './tokens';
import { Troubles, type Trouble, type TroubleScope } from './troubles';

interface ReceivedRequest {
  method: string;
  url: string;
  path: string;
  /** By their names in lower case. */
  headers: Record<string, string>;
  body: string;
  time: number;
  /** Absent while it has no answer. */
  status?: number;
}

type Routes = Hono<{ Bindings: Host }>;

/** All services of the maker's cloud, told apart by the host that a request names. */
export class StandInCloud {
  private readonly routesByService = new Map<ServiceName, Routes>();
  readonly tokens = new Tokens();
  readonly troubles = new Troubles();
  /** In the order of their arrival, also those that met trouble. */
  readonly requests: ReceivedRequest[] = [];
  keepsRequests = true;
  /** Gets a line for each thing that a player does or tells. */
  report: (line: string) => void = () => {};

  readonly accounts = new Accounts(this);
  readonly storage = new ExperienceStorage(this);
  readonly shares = new Shares(this);
  readonly settings = new Settings(this);
  readonly monitoring = new Monitoring(this);
  readonly analytics = new Analytics(this);
  readonly mail = new Mail(this);
  readonly contentBases = new ContentBases(this);
  readonly relayCredentials = new RelayCredentials(this);
  readonly socialProxy = new SocialProxy(this);
  readonly diagnostics = new Diagnostics(this);
  readonly versions = new Versions(this);

  /** Those of the hosts of one setting, in all environments. A test may add its own. */
  routes(service: ServiceName): Routes {
    // The usual router takes no more routes after its first request.
    const routes = this.routesByService.get(service) ?? new Hono({ router: new TrieRouter() });
    this.routesByService.set(service, routes);
    return routes;
  }

  /** Gives the function that ends this trouble. */
  fail(trouble: Trouble, scope?: TroubleScope): () => void {
    return this.troubles.add(trouble, scope);
  }

  /** Ends all troubles. */
  recover(): void {
    this.troubles.endAll();
  }

  /** Those whose path ends so. */
  requestsTo(path: string): ReceivedRequest[] {
    return this.requests.filter((request) => request.path.endsWith(path));
  }

  /** Fails with a `ConnectionFailure` where the connection would. */
  async fetch(request: Request): Promise<Response> {
    const { method, url } = request;
    const path = new URL(url).pathname;
    const headers: Record<string, string> = {};
    request.headers.forEach((value, name) => (headers[name] = value));
    const received: ReceivedRequest = { method, url, path, headers, body: '', time: Date.now() };
    if (this.keepsRequests) {
      if (request.body) received.body = await request.clone().text();
      this.requests.push(received);
    }
    const host = findHost(url);
    const response = await this.troubles.pass(url, async () =>
      host ? this.routes(host.service).fetch(request, host) : new Response(null, { status: 404 }),
    );
    received.status = response.status;
    return response;
  }
}
