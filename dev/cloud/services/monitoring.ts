import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import { refuse, type Claims, type CloudContext } from '../tokens';
import { MonitoringJobs, type Job } from './monitoring-jobs';

export interface DeviceEvent {
  EventName: string;
  EventMessage: string | null;
  EventCode: number;
  UtcTime: string;
  JobId?: string;
  JobExecutionStatus?: { Name: string; RequestorJob: Job | null; NextExecutionDate: string | null };
  [member: string]: unknown;
}

interface Poll {
  DeviceKey: string;
  DeviceId: string;
  UserId: string;
  UtcTime: string;
}

interface StatusCall {
  DeviceKey: string;
  Response: { Body: number[]; Job?: Job };
}

/** Gives players their jobs, and keeps what they report in the order of its arrival. */
export class Monitoring {
  readonly jobs = new MonitoringJobs();
  readonly events: DeviceEvent[] = [];
  readonly statuses: Record<string, unknown>[] = [];
  readonly progress: { jobId?: string; text: string }[] = [];
  readonly snapshots: { query: Record<string, string>; image?: File }[] = [];
  /** A device's first job sets its slow polling to this, so that later ones arrive at once. */
  pollingInterval: number | undefined = 2000;
  private readonly knownPlayers = new Set<unknown>();

  constructor(private readonly cloud: StandInCloud) {
    cloud
      .routes('monitoring')
      .post('/v2/getAllJobs', (context) => this.poll(context, (who) => this.jobs.listStored(who)))
      .post('/v2/getJobs', (context) => this.poll(context, (who) => this.takeNewJobs(who)))
      .post('/v2/deviceEvents', (context) => this.takeEvents(context))
      .post('/v2/setFullStatus', (context) => this.takeStatus(context))
      .post('/v2/setJobProgress', (context) => this.takeProgress(context))
      .post('/v2/player-snapshot', (context) => this.takeSnapshot(context));
  }

  /** In the order in which they happened. */
  eventsOf({ JobId }: Job): DeviceEvent[] {
    return this.events
      .filter((event) => event.JobId === JobId.toLowerCase())
      .sort((first, second) => first.UtcTime.localeCompare(second.UtcTime));
  }

  private async poll(context: CloudContext, list: (caller: Claims) => Job[]): Promise<Response> {
    const caller = this.cloud.tokens.authorize(context);
    const { UserId } = await readBody<Poll>(context, 'DeviceKey', 'DeviceId', 'UserId', 'UtcTime');
    if (UserId !== caller.userId) refuse(403, 'The token is of another user.');
    return context.json({ GetResult: { Jobs: list(caller) } });
  }

  private takeNewJobs(caller: Claims): Job[] {
    const { userId: UserId, playerId: DeviceId } = caller;
    const isKnown = this.knownPlayers.has(DeviceId);
    this.knownPlayers.add(DeviceId);
    if (isKnown || !this.pollingInterval) return this.jobs.takeNew(caller);
    const first = this.jobs.add('POLLING_SLOW', String(this.pollingInterval), { UserId, DeviceId });
    return [first, ...this.jobs.takeNew(caller).filter((job) => job !== first)];
  }

  private async takeEvents(context: CloudContext): Promise<Response> {
    this.cloud.tokens.authorize(context);
    const events = await readBody<DeviceEvent[]>(context);
    if (!Array.isArray(events) || events.some((event) => !event.EventName || !event.UtcTime)) {
      refuse(400, 'The body is no list of events.');
    }
    for (const event of events) {
      const { EventName, EventMessage, EventCode, JobExecutionStatus: status } = event;
      const job = this.jobs.find(event.JobId);
      if (job && status) this.jobs.takeResult(job, status.Name, status.NextExecutionDate);
      this.events.push(event);
      const parts = [
        EventName,
        EventMessage && `"${EventMessage}"`,
        EventCode && `(${EventCode})`,
        event.JobId &&
          `for ${job?.Command ?? 'job'} ${event.JobId}${status ? `: ${status.Name}` : ''}`,
      ];
      this.cloud.report(parts.filter(Boolean).join(' '));
    }
    return context.json({});
  }

  private async takeStatus(context: CloudContext): Promise<Response> {
    const status = JSON.parse((await this.readStatusCall(context)).text);
    this.statuses.push(status);
    const playing = status.ExperienceId ? `plays "${status.ExperienceName}"` : 'plays nothing';
    this.cloud.report(`full status: ${playing}, ${status.LocalExperiences.length} downloaded`);
    return context.json({});
  }

  private async takeProgress(context: CloudContext): Promise<Response> {
    const progress = await this.readStatusCall(context);
    this.progress.push(progress);
    this.cloud.report(`progress of ${progress.jobId}: ${progress.text}`);
    return context.json({});
  }

  private async takeSnapshot(context: CloudContext): Promise<Response> {
    this.cloud.tokens.authorize(context);
    const query = context.req.query();
    let image: File | undefined;
    if (query['Status'] === 'true') {
      const { file } = await context.req.parseBody();
      image = file instanceof File ? file : refuse(400, 'The form holds no file.');
    } else {
      await readBody<{ job: Job }>(context, 'job');
    }
    this.snapshots.push({ query, image });
    this.cloud.report(image ? `snapshot of ${image.size} bytes` : 'snapshot without a picture');
    return context.json({});
  }

  private async readStatusCall(context: CloudContext): Promise<{ jobId?: string; text: string }> {
    this.cloud.tokens.authorize(context);
    const { Body, Job } = (await readBody<StatusCall>(context, 'DeviceKey', 'Response')).Response;
    const text = Body.map((byte) => String.fromCharCode(byte)).join('');
    return { jobId: Job?.JobId, text };
  }
}
