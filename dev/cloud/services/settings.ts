import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';

interface Setting {
  name: string;
  value: unknown;
  lastModificationDate: string;
  origin: string;
}

/** The settings of each account's players. */
export class Settings {
  private readonly byUser = new Map<string, Map<string, Setting>>();

  constructor(cloud: StandInCloud) {
    cloud
      .routes('playerApi')
      .get('/settings/settings', (context) =>
        context.json([...this.of(cloud.tokens.authorize(context).userId).values()]),
      )
      .put('/settings/settings', async (context) => {
        const kept = this.of(cloud.tokens.authorize(context).userId);
        const { settings } = await readBody<{ settings: Setting[] }>(context, 'settings');
        settings.forEach((setting) => kept.set(setting.name, setting));
        return context.json([...kept.values()]);
      });
  }

  /** As the account's owner does it on the web. */
  set({ userId }: { userId: string }, name: string, value: unknown): void {
    const lastModificationDate = new Date().toISOString();
    this.of(userId).set(name, { name, value, lastModificationDate, origin: 'server' });
  }

  private of(userId: string): Map<string, Setting> {
    const settings = this.byUser.get(userId) ?? new Map<string, Setting>();
    this.byUser.set(userId, settings);
    return settings;
  }
}
