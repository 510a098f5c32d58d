import type { IncomingMessage, Server as HttpServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import { findHost, type Host, type ServiceName } from '../hosts';
import type { Troubles } from '../troubles';

type Welcome = (socket: Socket, host: Host) => void;

/** The one socket server on the cloud's port. Like requests, connections are told apart by their hosts. */
export class CloudSockets {
  /** As behind a proxy that lets no WebSocket pass. */
  offersPollingOnly = false;

  private readonly services = new Map<ServiceName, Welcome>();
  private readonly server: Server;

  constructor(
    http: HttpServer,
    private readonly troubles: Troubles,
  ) {
    this.server = new Server(http, {
      serveClient: false,
      cors: { origin: true, credentials: true },
      allowRequest: (request, answer) => answer(null, this.isAllowed(request)),
    });
    this.server.on('connection', (socket) => {
      const host = findHost(addressOf(socket.request));
      if (host) this.services.get(host.service)?.(socket, host);
    });
  }

  /** The connections to the hosts of one setting. */
  serve(service: ServiceName, welcome: Welcome): void {
    this.services.set(service, welcome);
  }

  /** Cuts those that a trouble refuses by now. Their clients take it for a failure, and try again. */
  cutRefused(): void {
    for (const socket of this.server.sockets.sockets.values()) {
      if (this.troubles.refuses(addressOf(socket.request))) socket.conn.close(true);
    }
  }

  close(): void {
    this.server.engine.close();
  }

  private isAllowed(request: IncomingMessage): boolean {
    const address = addressOf(request);
    const host = findHost(address);
    return (
      host !== undefined &&
      this.services.has(host.service) &&
      !this.troubles.refuses(address) &&
      !(this.offersPollingOnly && request.headers.upgrade)
    );
  }
}

function addressOf({ headers, url }: IncomingMessage): string {
  return `http://${headers.host}${url}`;
}
