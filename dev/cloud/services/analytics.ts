import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import { refuse } from '../tokens';

type UsageRecord = Record<string, unknown>;

/** Takes the usage records of experiences. */
export class Analytics {
  /** In the order of their arrival; one that was sent twice is here twice. */
  readonly records: UsageRecord[] = [];

  constructor(cloud: StandInCloud) {
    cloud.routes('analytics').post('/analytics/records/player', async (context) => {
      cloud.tokens.authorize(context);
      const { Records } = await readBody<{ Records: UsageRecord[] }>(context, 'Records');
      if (Records.some((record) => !record['UserId'])) refuse(400, 'A record has no user.');
      this.records.push(...Records);
      cloud.report(`${Records.length} usage records`);
      return context.json({});
    });
  }
}
