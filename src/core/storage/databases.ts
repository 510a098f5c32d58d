import { Dexie } from 'dexie';
import type { Table, Transaction } from 'dexie';
import type { AgentJob } from '../cloud/agent-job';
import { PlayerAPIService } from '../cloud/endpoints/player-api-service';
import { PlayerEnvironment } from '../environment/player-environment';
import type {
  CacheEntry,
  ConvertedExperienceRecord,
  EmailRecord,
  ExperienceRecord,
  LogRecord,
  ResourceRecord,
  SettingRecord,
} from './database-records';
import { EExperienceKind } from './experience-kind';

// Devices in the field hold databases of every version given here: declarations are only added.

export class LogsDatabase extends Dexie {
  declare readonly logs: Table<LogRecord, number>;

  constructor(name: string) {
    super(name);
    // Players of an earlier generation kept this table under other keys.
    this.version(0.5).stores({ logs: null });
    this.version(1).stores({ logs: '++id, level, date' });
  }
}

export class CacheDatabase extends Dexie {
  declare readonly entries: Table<CacheEntry, [cacheName: string, sourceUrl: string]>;

  constructor(name: string) {
    super(name);
    this.version(2).stores({
      entries: '[cacheName+sourceUrl], cacheType, lastUpdate, associatedExperience',
    });
  }
}

export class AgentDatabase extends Dexie {
  declare readonly jobs: Table<AgentJob, string>;
  declare readonly events: Table<unknown, number>;
  /** The agent's own values, each under its name. */
  declare readonly settings: Table<unknown, string>;

  constructor(name: string) {
    super(name);
    // Players of an earlier generation kept these tables under other keys.
    this.version(0.5).stores({ jobs: null, events: null });
    this.version(1).stores({ jobs: 'jobId', events: '++' });
    this.version(2).stores({ jobs: 'jobId', events: '++', settings: '++' });
  }
}

export class AnalyticsDatabase extends Dexie {
  declare readonly datapoints: Table<unknown, number>;

  constructor(name: string) {
    super(name);
    this.version(2).stores({ Analytics: null, datapoints: '++' });
  }
}

export class ExperiencesDatabase extends Dexie {
  declare readonly experiences: Table<ExperienceRecord, string>;
  /** One record an experience, under its identifier. */
  declare readonly resources: Table<ResourceRecord, string>;
  declare readonly convertedKVX: Table<ConvertedExperienceRecord, string>;

  constructor(name: string) {
    // What an update notes must be on the disk before it touches a file.
    super(name, { chromeTransactionDurability: 'strict' });
    this.version(2)
      .stores({
        experiences: 'experienceId',
        resources: '',
        convertedKVX: 'experienceId, convertedVersion',
      })
      .upgrade(describeOldExperiences);
  }
}

/** Tokens are stored in pieces, each under a key of its own. */
export class TokensDatabase extends Dexie {
  declare readonly kvl: Table<string, string>;
  declare readonly refresh: Table<string, string>;

  constructor(name: string) {
    super(name);
    this.version(1).stores({ kvl: '', refresh: '' });
  }
}

export class SettingsDatabase extends Dexie {
  declare readonly settings: Table<SettingRecord, [userId: string, name: string]>;

  constructor(name: string) {
    super(name);
    this.version(1).stores({ settings: '[userId+name]' });
  }
}

export class EmailsDatabase extends Dexie {
  declare readonly emails: Table<EmailRecord, number>;

  constructor(name: string) {
    super(name);
    this.version(1).stores({ emails: '++id, userId' });
  }
}

interface OldExperienceRecord extends ExperienceRecord {
  experienceName: string;
  lastModificationDate: string;
}

/** Records of version 1 only knew the account's own experiences, and little of them. */
async function describeOldExperiences(transaction: Transaction): Promise<void> {
  const portal = PlayerAPIService.getVexaUrl(PlayerEnvironment.Production);
  await transaction
    .table<OldExperienceRecord>('experiences')
    .toCollection()
    .modify((record) => {
      const { experienceId, experienceName, lastModificationDate } = record;
      record.experienceKind = EExperienceKind.MINE;
      record.experienceInfo = {
        name: experienceName,
        id: experienceId,
        thumbnail: `${portal}/experiences/xp-snapshot.ashx?id=${experienceId}&q=600`,
        lastModificationDate,
      };
    });
  await transaction.table('convertedKVX').toCollection().modify({ convertedVersion: 1 });
}
