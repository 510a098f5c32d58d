/*
 * Tells the monitoring side what the device is doing: a full status, the progress of jobs, and
 * snapshots. The status is put together from the link's account and device, the local database and
 * the parameters of the latest status, which are kept so that a call without any repeats them.
 * Requests leave through one `post`, which waits for a token, sends nothing once the signal has
 * aborted, and turns a failure into a logged warning. A full status that found no token leaves a
 * mark, and `catchUp` acts on it.
 */
import type {
  FullStatusParams,
  JobProgressParams,
  SnapshotParams,
} from '../../../core/cloud/agent-reports';
import { LoggerService } from '../../../core/logging/logger-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { fromBase64 } from '../../../core/utils/base64';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { StringUtils } from '../../../core/utils/string-utils';
import { readJsonRecord } from '../cloud-fetch';
import { JobConverter } from './job-converter';
import type { MonitoringLink } from './monitoring-link';

/** The full status, progress and snapshots of one account's time on the device. None is sent again. */
export class StatusReporter {
  private lastParams: FullStatusParams = {};
  /**
   * Raised only by a full status that was dropped for want of a token. Progress and snapshots that
   * are dropped the same way leave no mark.
   */
  private lacksToken = false;

  constructor(
    private readonly link: MonitoringLink,
    private readonly startTime: Date,
    private readonly signal: AbortSignal,
  ) {}

  /** Without parameters, what played the last time still does. */
  async sendFullStatus(params = this.lastParams): Promise<void> {
    // Kept before the wait, so that a status that can't go out now still leaves its parameters to
    // `catchUp`, which passes none.
    this.lastParams = params;
    this.lacksToken = false;
    if (!(await this.link.waitForToken())) {
      this.lacksToken = true;
      return;
    }
    // Built after the wait, so that it shows the account and the experiences at the time of
    // sending, not at the time of the call.
    const status = await this.createFullStatus();
    LoggerService.log('agent', 'Send full status:', status);
    const response = await this.post('/setFullStatus', {
      DeviceKey: this.link.device.DeviceKey,
      Response: { Command: 'FULL_STATUS', Body: StringUtils.getBytes(toByteSafeJson(status)) },
    });
    if (response?.ok) {
      LoggerService.log('agent', 'Full status response: ', await readJsonRecord(response));
    }
  }

  /** A device that comes back online asks for the status before its session is renewed. */
  async catchUp(): Promise<void> {
    if (this.lacksToken) {
      await this.sendFullStatus();
    }
  }

  async sendJobProgress({ progress, jobContext }: JobProgressParams): Promise<void> {
    const { DeviceKey } = this.link.device;
    const Job = JobConverter.convertJobToVexa(jobContext);
    const Body = StringUtils.getBytes(progress);
    await this.post('/setJobProgress', { DeviceKey, Response: { DeviceKey, Job, Body } });
  }

  async sendSnapshot({ jobContext: job, snapshot }: SnapshotParams): Promise<void> {
    // A snapshot that failed is reported too: without an image the query says `Status=false`, and
    // the converted job takes the place of the form.
    const image = snapshot?.base64;
    const query = new URLSearchParams(
      `DeviceKey=${this.link.device.DeviceKey}&Command=${job.command}` +
        `&Arguments=${job.arguments ?? ''}&IsCompleted=true&Status=${Boolean(image)}`,
    );
    const content = image ? createImageForm(image) : { job: JobConverter.convertJobToVexa(job) };
    await this.post(`/player-snapshot?${query}`, content);
  }

  private async post(path: string, content: object): Promise<Response | undefined> {
    try {
      // The token that comes may be the next account's.
      const canSend = (await this.link.waitForToken()) && !this.signal.aborted;
      return canSend ? await this.link.post(path, content) : undefined;
    } catch (failure) {
      // The query is left out of the log: "/player-snapshot?DeviceKey=…" appears as
      // "/player-snapshot".
      LoggerService.warn('agent', `Fail to send ${path.split('?')[0]}:`, failure);
      return undefined;
    }
  }

  /**
   * Reads the kept parameters, so `sendFullStatus` must have stored them first. With nothing
   * playing, the experience's members are undefined and vanish from the JSON, whereas those set to
   * null stay in it.
   */
  private async createFullStatus(): Promise<object> {
    const { environment, device, account } = this.link;
    const experiences = await DatabaseService.experiencesDB(environment).experiences.toArray();
    const playing = this.lastParams.playingExperienceInfo;
    return {
      // Not the player's identifier, as it is in polls and events.
      DeviceId: device.DeviceKey,
      DeviceName: device.DeviceName,
      PlayerId: account?.playerId,
      UserId: account?.userId,
      LicenseId: account?.licenseId,
      IsAgentAllowed: true,
      IsPlayerInstalled: true,
      IsAgentRunning: true,
      IsPlayerRunning: true,
      LicenseExpirationDate: account?.expirationDate && account.expirationDate.getTime() / 1000,
      Application: device.Application,
      Version: device.Version,
      CommandLineArgs: null,
      OsVersion: null,
      UtcOffsetInMinutes: -new Date().getTimezoneOffset(),
      StartDate: this.startTime,
      ExperienceId: playing?.experienceId,
      ExperienceName: playing?.experienceName,
      ExperienceLastSaveDate: playing?.lastModificationDate,
      ExperienceCopyDate: playing?.downloadDate,
      ExperiencePlayDate: playing?.lastOpeningDate,
      LocalExperiences: experiences.map((record) => ({
        ExperienceName: record.experienceInfo.name,
        ExperienceId: record.experienceId,
        LastModificationDate: record.experienceInfo.lastModificationDate,
        CopyDate: record.downloadDate,
        LastRunDate: record.lastOpeningDate,
      })),
    };
  }
}

/** Beyond U+00FF a character takes two bytes that nothing marks: those of "•" would read as a quote. */
function toByteSafeJson(record: object): string {
  return JSON.stringify(record).replace(
    /[\u0100-\uffff]/g,
    (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}

function createImageForm(dataAddress: string): FormData {
  // The data follows the comma, as in "data:image/jpg;base64,AAAA". With no comma, or nothing
  // behind it, there is nothing to upload.
  const [, base64] = SanitizerUtils.sanitizeB64Image(dataAddress).split(',');
  if (!base64) {
    throw new Error('The snapshot is no image.');
  }
  const form = new FormData();
  form.append('file', new File([fromBase64(base64)], 'fileName', { type: 'image/jpg' }));
  return form;
}
