import type { Socket } from 'socket.io';
import { testServiceAddress } from '../hosts';
import type { ServedCloud } from './served-cloud';

/** Has players replay scenarios, and is the store of their experiences: those that the cloud has published. */
export class TestService {
  /** Whether players that are served from now on are told its address. As shipped, they have none. */
  isOffered = false;
  /** What each player has told of itself when it connected. */
  readonly devices: Record<string, unknown>[] = [];
  /** Results and snapshots, each as its query with its body. */
  readonly results: Record<string, string>[] = [];
  readonly snapshots: Record<string, string>[] = [];
  private readonly sockets = new Set<Socket>();
  private readonly texts = new Map<string, string>();

  constructor(private readonly cloud: ServedCloud) {
    const routes = cloud.routes('testService');
    routes.get('/platforms', (context) => context.json([]));
    routes.get('/records/:name', (context) => {
      const text = this.texts.get(context.req.param('name'));
      return text === undefined ? context.notFound() : context.text(text);
    });
    const uploads = { '/scenarioResult/end': this.results, '/snapshotBuffer': this.snapshots };
    for (const [path, received] of Object.entries(uploads)) {
      routes.post(path, async (context) => {
        received.push({ ...context.req.query(), ...(await context.req.json()) });
        return context.json({});
      });
    }
    cloud.routes('scenarioStorage').get('/vrk/:id/:path{.+}', async (context, next) => {
      if (!this.isOffered) return next();
      const { id, path } = context.req.param();
      const { storedFile, files } = cloud.storage.find(id);
      const body = path.endsWith('.kvx.json')
        ? storedFile
        : files.get(path.replace('Files/', ''))?.bytes;
      return body ? new Response(body) : context.notFound();
    });
    cloud.sockets.serve('testService', (socket) => this.welcome(socket));
  }

  /** Has all connected players run these scenarios, each given by its name and its lines. */
  run(xpId: string, scenarios: Record<string, string[]>): void {
    const scenarii = Object.entries(scenarios).map(([name, lines]) => {
      this.texts.set(name, lines.map((line) => `action:${line}`).join('\n'));
      const record = `${this.cloud.addressOf(testServiceAddress)}/records/${name}`;
      return { name, xpId, kvxUrl: `${xpId}/${name}.kvx`, record };
    });
    this.sockets.forEach((socket) => socket.emit('runExperience', { scenarii }));
  }

  /** Fills the service's setting in a script of the player. */
  offerIn(script: string): string {
    const setting = `testService:"${this.cloud.addressOf(testServiceAddress)}"`;
    return this.isOffered ? script.replace(/testService:["'`]{2}/, setting) : script;
  }

  private welcome(socket: Socket): void {
    socket.on('getInfoResponse', (record: string) => {
      this.devices.push(JSON.parse(record));
      this.sockets.add(socket);
      socket.emit('getInfoResponseEnded');
    });
    socket.on('disconnect', () => this.sockets.delete(socket));
    socket.emit('getInfo');
  }
}
