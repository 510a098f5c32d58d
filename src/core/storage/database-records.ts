import type { EmailMessage } from '../cloud/email-message';
import type { LogEntry } from '../logging/log-entry';
import type { CachedDataType } from './cached-data-type';
import type { EExperienceKind } from './experience-kind';

export interface LogRecord extends LogEntry {
  id?: number;
}

/** Where the copy of a response or a file is found. */
export interface CacheEntry {
  cacheName: string;
  /** Without its query when the cache ignores queries. */
  sourceUrl: string;
  cacheType: CachedDataType;
  /** Null for a copy in the response cache. */
  cacheUri?: string | null;
  lastUpdate: Date;
  /** Only for copies that belong to one experience. */
  associatedExperience?: string | null;
}

/** The account's list gives more members than these; all are kept. */
export interface ExperienceInfo {
  id: string;
  name: string;
  thumbnail?: string;
  lastModificationDate?: string;
  [member: string]: unknown;
}

/** A file of an experience, as its stored file declares it. */
export interface ResourceDownloadItem {
  url: string;
  length?: number;
  lastModificationDate?: string;
  /** The conversion reads it. */
  isDescriptor?: boolean;
}

/** A version that is on the device whole, while its files take the places of the earlier ones. */
export interface ArrivedUpdate {
  /** What will be stored of the experience. */
  record: ExperienceRecord;
  /** The address of its stored file. */
  jsonUrl: string;
  /** That file itself: this record is flushed to the disk, and a response never is. */
  json: object;
  items: readonly ResourceDownloadItem[];
  /** The addresses of those that were fetched for it. */
  arrived: readonly string[];
}

export interface ExperienceRecord {
  experienceId: string;
  experienceInfo: ExperienceInfo;
  experienceKind: EExperienceKind;
  /** The base address of its files. */
  experiencePath?: string;
  /** The name of its stored file, in records of earlier versions; now it is `experienceInfo.kvx`. */
  experienceKvx?: string;
  /** Whether files of it aren't on the device, so that any update is due. */
  missingResource?: boolean;
  downloadDate?: Date;
  /** The layout of its cache. */
  cacheVersion?: number;
  lastOpeningDate?: Date;
  /** Only until the update is finished, which may be after a power cut. */
  arrivedUpdate?: ArrivedUpdate;
}

export interface ResourceEntry {
  length?: number;
  lastModificationDate?: string;
  /** When the experience changed the file, in milliseconds. */
  lastUpdateDate?: number;
  updatedContent?: Blob;
}

/** What is known of an experience's files, by address. */
export type ResourceRecord = Record<string, ResourceEntry>;

export interface ConvertedExperienceRecord {
  experienceId: string;
  /** The version of the converter. */
  convertedVersion: number;
  [member: string]: unknown;
}

export interface SettingRecord {
  userId: string;
  name: string;
  value: unknown;
  /** As ISO 8601 text. */
  lastModificationDate: string;
  origin: string;
}

export interface EmailRecord {
  id?: number;
  body: EmailMessage;
  userId: string;
  licenseId?: string;
}
