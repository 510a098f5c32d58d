/*
 * A player opens a diagnostic with a report and gets an identifier, under which it can then send
 * logs in any number of requests. Both are kept in memory, in one map that the two routes share.
 */
import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import { refuse } from '../tokens';

interface Diagnostic {
  report: Record<string, unknown>;
  logs: unknown[];
}

/** Takes the reports and logs that a player sends for support. It needs no session for that. */
export class Diagnostics {
  /** By their identifiers. */
  readonly received = new Map<string, Diagnostic>();

  constructor(cloud: StandInCloud) {
    cloud
      .routes('playerApi')
      .post('/diagnostic/initialize', async (context) => {
        const report = await readBody<Diagnostic['report']>(context, 'playerVersion');
        // Entries are not removed here, so the size gives a fresh number each time:
        // "diagnostic-1", then "diagnostic-2".
        const diagnosticId = `diagnostic-${this.received.size + 1}`;
        this.received.set(diagnosticId, { report, logs: [] });
        cloud.report(`${diagnosticId} from player ${report['playerVersion']}`);
        return context.json({ diagnosticId });
      })
      .post('/diagnostic/:id/logs', async (context) => {
        const id = context.req.param('id');
        const diagnostic = this.received.get(id) ?? refuse(404, 'There is no such diagnostic.');
        const { logs } = await readBody<Pick<Diagnostic, 'logs'>>(context, 'logs');
        // Appends to what earlier requests brought, so logs may arrive in several parts.
        diagnostic.logs = diagnostic.logs.concat(logs);
        cloud.report(`${logs.length} log entries for ${id}`);
        return context.json({});
      });
  }
}
