/*
 * Hands out database objects, each made at its first use and then shared by every later caller.
 * Logs and cache sit in two module variables and serve all environments; the other kinds sit in a
 * holder per environment, which the accessors fetch first and then fill. Making an object only
 * declares its tables: Dexie opens the stored database at the first query.
 */
import { PlayerEnvironment } from '../environment/player-environment';
import {
  AgentDatabase,
  AnalyticsDatabase,
  CacheDatabase,
  EmailsDatabase,
  ExperiencesDatabase,
  LogsDatabase,
  SettingsDatabase,
  TokensDatabase,
} from './databases';

/** The open databases of one cloud environment, each from its first use on. */
export interface SegregatedDatabases {
  agent?: AgentDatabase;
  analytics?: AnalyticsDatabase;
  experiences?: ExperiencesDatabase;
  tokens?: TokensDatabase;
  settings?: SettingsDatabase;
  emails?: EmailsDatabase;
}

let logs: LogsDatabase | undefined;
let cache: CacheDatabase | undefined;
const segregated = new Map<PlayerEnvironment, SegregatedDatabases>();

/**
 * The local databases. Each cloud environment has its own accounts, experiences and settings. The
 * page and the cloud worker open the same ones side by side.
 */
export class DatabaseService {
  static get logsDB(): LogsDatabase {
    return (logs ??= new LogsDatabase('Logs'));
  }

  static get cacheDB(): CacheDatabase {
    return (cache ??= new CacheDatabase('Cache'));
  }

  static agentDB(environment: PlayerEnvironment): AgentDatabase {
    const databases = DatabaseService.getSegregatedDatabases(environment);
    return (databases.agent ??= new AgentDatabase(getName('Agent', environment)));
  }

  static analyticsDB(environment: PlayerEnvironment): AnalyticsDatabase {
    const databases = DatabaseService.getSegregatedDatabases(environment);
    return (databases.analytics ??= new AnalyticsDatabase(getName('Analytics', environment)));
  }

  static experiencesDB(environment: PlayerEnvironment): ExperiencesDatabase {
    const databases = DatabaseService.getSegregatedDatabases(environment);
    return (databases.experiences ??= new ExperiencesDatabase(getName('Experiences', environment)));
  }

  static tokensDB(environment: PlayerEnvironment): TokensDatabase {
    const databases = DatabaseService.getSegregatedDatabases(environment);
    // The lower-case name differs from the others and has to stay, because IndexedDB tells names
    // apart by case.
    return (databases.tokens ??= new TokensDatabase(getName('tokens', environment)));
  }

  static settingsDB(environment: PlayerEnvironment): SettingsDatabase {
    const databases = DatabaseService.getSegregatedDatabases(environment);
    return (databases.settings ??= new SettingsDatabase(getName('Settings', environment)));
  }

  static emailsDB(environment: PlayerEnvironment): EmailsDatabase {
    const databases = DatabaseService.getSegregatedDatabases(environment);
    return (databases.emails ??= new EmailsDatabase(getName('Emails', environment)));
  }

  /**
   * An environment's first request puts an empty holder into the map, so what an accessor then
   * assigns to it is found again by the next call.
   */
  static getSegregatedDatabases(environment: PlayerEnvironment): SegregatedDatabases {
    let databases = segregated.get(environment);
    if (!databases) {
      databases = {};
      segregated.set(environment, databases);
    }
    return databases;
  }
}

/**
 * Production keeps the bare name, others append their value. The result identifies the data on the
 * device: under a changed name, an empty database would be opened beside the old one.
 */
function getName(base: string, environment: PlayerEnvironment): string {
  return environment === PlayerEnvironment.Production ? base : `${base}_${environment}`;
}
