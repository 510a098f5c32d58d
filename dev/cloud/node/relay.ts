/*
 * Each socket on the "relay" service is asked to describe itself, and one whose answer passes the
 * token checks is kept in a map together with that answer. Messages and pings go to the sockets in
 * that map alone, and a disconnect takes a socket out of it.
 */
import type { Socket } from 'socket.io';
import type { Host } from '../hosts';
import type { ServedCloud } from './served-cloud';

type DeviceInfo = Record<string, unknown>;

/** Brings messages from outside to the players that have shown valid credentials. */
export class Relay {
  private readonly infoBySocket = new Map<Socket, DeviceInfo>();

  constructor(private readonly cloud: ServedCloud) {
    cloud.sockets.serve('relay', (socket, host) => {
      socket.on('getInfoResponse', (info?: DeviceInfo) => this.register(socket, host, info ?? {}));
      socket.on('disconnect', () => this.infoBySocket.delete(socket));
      socket.emit('getInfo');
    });
  }

  /** What each connected player has told of itself last. */
  get devices(): DeviceInfo[] {
    return [...this.infoBySocket.values()];
  }

  /** To all of them. */
  send(msg: string, ...[p1, p2, p3]: string[]): void {
    // JSON leaves out undefined members, so send('go', 'a') sends {"msg":"go","p1":"a"}. Strings
    // after the third parameter are dropped.
    this.sendPayload(JSON.stringify({ msg, p1, p2, p3 }));
  }

  sendPayload(payload: unknown): void {
    for (const socket of this.infoBySocket.keys()) {
      socket.emit('sendMessage', payload);
    }
  }

  /** Completes when all of them have answered. */
  async ping(): Promise<void> {
    const ask = (socket: Socket) =>
      new Promise((resolve) => socket.once('pongKorvel', resolve).emit('pingKorvel'));
    // With no registered socket the list is empty, and this resolves at once.
    await Promise.all([...this.infoBySocket.keys()].map(ask));
  }

  /**
   * Both tokens must be readable for this host, and the email inside the second must equal the
   * plain one in the answer. Otherwise the socket stays out of the map and gets no reply. A later
   * answer that passes replaces the stored one.
   */
  private register(socket: Socket, host: Host, info: DeviceInfo): void {
    const { tokens } = this.cloud;
    const keys = tokens.read('relay', info['encryptedCredentialKeys'], host);
    const owner = tokens.read('relay', info['encryptedCustomerEmail'], host);
    if (keys && owner && owner['email'] === info['customerEmail']) {
      this.infoBySocket.set(socket, info);
      socket.emit('registeredDevice');
      this.cloud.report(`"${String(info['experienceName'])}" listens to the relay`);
    }
  }
}
