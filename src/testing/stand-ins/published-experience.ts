import { onTestFinished, vi } from 'vitest';
import { StorageCredentials } from '../../core/cloud/storage-credentials';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DatabaseService } from '../../core/storage/database-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import type { StoredExperience } from '../../loading/conversion/stored-experience';
import type { DownloadProgressListener } from '../../loading/download/download-progress';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { useWebServer } from './web-server';

/** A file's text, and the day in January 2024 on which it was last changed. */
type PublishedFile = [text: string, day: number];

export const toDate = (day: number) => new Date(Date.UTC(2024, 0, day)).toISOString();

/** The cloud's storage of the experience "X1", until the test ends. */
export class PublishedExperience {
  base = 'https://storage.test/X1';
  readonly server = useWebServer();
  readonly database = DatabaseService.experiencesDB(EnvironmentService.environment);
  readonly credentials = {
    updateExperienceCredentials: vi.fn(async () => this.base),
    stopExperienceCredentialRefresh: vi.fn(),
  };

  constructor() {
    const { instance } = StorageCredentials;
    StorageCredentials.instance = this.credentials;
    onTestFinished(async () => {
      StorageCredentials.instance = instance;
      await this.clearDatabase();
    });
  }

  /** Replaces what the server has by the version of that day, which is called "Version <day>". */
  publish(day: number, files: Record<string, PublishedFile>, parts?: Partial<StoredExperience>) {
    const resources = Object.entries(files).map(([name, [text, changed]]) => ({
      type: 'uri',
      defaultValue: `player://data/${name}`,
      length: text.length,
      lastModificationDate: toDate(changed),
    }));
    const identity = { id: 'X1', name: `Version ${day}`, lastModificationDate: toDate(day) };
    const presentation = { ...identity, resources, ...parts };
    this.server.files = { [`${this.base}/kvx.json`]: JSON.stringify({ presentation }) };
    for (const [name, [text]] of Object.entries(files)) {
      this.server.files[this.urlOf(name)] = text;
    }
    this.server.requests = [];
  }

  urlOf(name: string): string {
    return `${this.base}/Files/${encodeURIComponent(name)}`;
  }

  /** The names of the resources that were asked for since the last publication. */
  get requestedFiles(): string[] {
    return this.server.requests.flatMap((url) =>
      (/\/Files\/([^?]*)/.exec(url)?.slice(1) ?? []).map(decodeURIComponent),
    );
  }

  /** As the dashboard does it. */
  download(isUpdate = false, onProgress?: DownloadProgressListener) {
    return ExperienceDownloaderService.downloadExperience({
      experienceInfo: { id: 'X1' },
      experienceKind: EExperienceKind.MINE,
      isUpdate,
      onProgress,
    });
  }

  update(onProgress?: DownloadProgressListener) {
    return this.download(true, onProgress);
  }

  async clearDatabase(): Promise<void> {
    await Promise.all(this.database.tables.map((table) => table.clear()));
  }
}
