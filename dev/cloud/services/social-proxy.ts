import type { StandInCloud } from '../stand-in-cloud';
import { refuse } from '../tokens';

/** Tells a player where it stands, and searches the tweets that were posted here. It asks for no token. */
export class SocialProxy {
  pageSize = 15;
  private readonly statuses: { text: string }[] = [];

  constructor(cloud: StandInCloud) {
    const routes = cloud.routes('socialProxy');
    routes.get('/whoami/ip', (context) => context.text('203.0.113.7'));
    routes.get('/whoami/location.json', (context) =>
      context.json({ country: 'United Kingdom', city: 'Greenwich', lat: 51.4769, lon: -0.0015 }),
    );
    routes.get('/twitter/search/tweets.json', (context) => {
      const { q, from = '0' } = context.req.query();
      if (!q) refuse(400, 'The query is missing.');
      const found = this.statuses.filter(({ text }) => text.includes(q));
      const end = Number(from) + this.pageSize;
      const next = end < found.length ? `?q=${encodeURIComponent(q)}&from=${end}` : undefined;
      return context.json({
        statuses: found.slice(Number(from), end),
        search_metadata: { next_results: next },
      });
    });
  }

  /** @param members further ones, by the service's names */
  post(text: string, members: object = {}): void {
    const user = { screen_name: 'stargazer', name: 'Stella', profile_image_url: '' };
    const status = { text, user, created_at: new Date().toUTCString(), ...members };
    this.statuses.push(status);
  }
}
