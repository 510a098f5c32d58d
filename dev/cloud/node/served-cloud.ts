import { createServer } from 'node:http';
import { getRequestListener, type HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import { open, serve, type Server } from '../../../scripts/serve.js';
import { deploymentSettings } from '../../../src/core/environment/deployment-settings';
import {
  listMakerAddresses,
  toStandInAddress,
} from '../../../src/core/environment/stand-in-addresses';
import { StandInCloud } from '../stand-in-cloud';
import { ConnectionFailure, type Trouble, type TroubleScope } from '../troubles';
import { CloudSockets } from './cloud-sockets';
import { Relay } from './relay';
import { TestService } from './test-service';

/** @param port any free one, when none is given */
export async function serveCloud(port?: number): Promise<ServedCloud> {
  const cloud = new ServedCloud();
  // A reload loses the answer to a renewal that is under way, and with it the only valid token.
  cloud.accounts.takesRefreshTokensOnce = false;
  await cloud.listen(port);
  return cloud;
}

/** The stand-in as a real server on this machine. */
export class ServedCloud extends StandInCloud {
  port = 0;
  /** The routes of "localhost" itself, which no trouble and no page reaches. */
  readonly control = new Hono();
  readonly http = createServer(
    getRequestListener(this.createFront().fetch, { overrideGlobalObjects: false }),
  );
  readonly sockets = new CloudSockets(this.http, this.troubles);
  readonly relay = new Relay(this);
  readonly testService = new TestService(this);
  private readonly servers: Server[] = [];

  async listen(port?: number): Promise<void> {
    const server = await open(this.http, port);
    this.servers.push(server);
    this.port = server.port;
  }

  /** Where a player finds here what the settings have at this address. */
  addressOf(address: string): string {
    return toStandInAddress(address, this.port);
  }

  /** A script of the player as it ships, with the addresses of this cloud in place of the maker's. */
  redirect(script: string, keptAddresses: string[] = []): string {
    const addresses = new Set(listMakerAddresses(deploymentSettings));
    keptAddresses.forEach((address) => addresses.delete(address));
    return this.testService
      .offerIn(script)
      .replace(/(?<=["'`])https:\/\/[^"'`\s]+(?=["'`])/g, (address) =>
        addresses.has(address) ? this.addressOf(address) : address,
      );
  }

  /** Serves a built player that talks to this cloud, until that closes. Gives its address. */
  async servePlayer(folder: string, keptAddresses?: string[]): Promise<string> {
    const server = await serve(folder, (script) => this.redirect(script, keptAddresses));
    this.servers.push(server);
    return server.address;
  }

  /** Of all troubles, sockets know only "refuse". */
  override fail(trouble: Trouble, scope?: TroubleScope): () => void {
    const end = super.fail(trouble, scope);
    this.sockets.cutRefused();
    return end;
  }

  close(): void {
    this.sockets.close();
    this.servers.splice(0).forEach((server) => server.close());
  }

  private createFront() {
    const front = new Hono<{ Bindings: HttpBindings }>();
    front.use(async ({ req }, next) => {
      const isControl = new URL(req.url).hostname === 'localhost' && !req.header('origin');
      return isControl ? this.control.fetch(req.raw) : next();
    });
    // Preflights are answered here, so that a trouble meets the request itself.
    front.use(cors({ origin: (origin) => origin, credentials: true }));
    return front.all('*', async ({ req, env }) => {
      try {
        return await this.fetch(req.raw);
      } catch (failure) {
        if (!(failure instanceof ConnectionFailure)) throw failure;
        env.incoming.socket.destroy();
        return RESPONSE_ALREADY_SENT.clone();
      }
    });
  }
}
