import { PlayerAgentClient } from '../../cloud/player-agent-client';
import type { AgentJob, PageCommand } from '../../core/cloud/agent-job';
import { parseJobArgumentsString, type JobArguments } from '../../core/cloud/job-arguments';
import { DiagnosticService } from '../../core/diagnostics/diagnostic-service';
import { AbortError } from '../../core/errors/abort-error';
import { ErrorCode } from '../../core/errors/error-code';
import { I18nService } from '../../core/errors/i18n-service';
import { PlayerError } from '../../core/errors/player-error';
import { ExperienceService } from '../../core/experience/experience-service';
import { PlayerUpdateService } from '../../core/platform/player-update-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import type { Experience } from '../../runtime/experience/experience';
import type { ExperiencesManager } from '../account/experiences-manager';
import { configure, reboot, restart } from './device-commands';
import { takeSnapshot } from './take-snapshot';

type Command = (job: AgentJob, values: Partial<JobArguments>) => Promise<void> | void;

/** Carries out the jobs that the agent hands to the page. */
export class JobCommands {
  /** The downloads and player updates that a job can cancel, by the identifiers of their own jobs. */
  private readonly jobsRunning = new Map<string, AgentJob>();

  private readonly commands = new Map<string, Command>(
    Object.entries({
      PLAY: (job) => this.play(job),
      UPDATE_EXP: (job, values) => this.updateExperience(job, values),
      UPDATE_EXP_CANCEL: (job, values) => this.cancelDownload(job, values),
      UPDATE_PLAYER: (job, values) => this.updatePlayer(job, values),
      UPDATE_PLAYER_CANCEL: (job, values) => this.cancelPlayerUpdate(job, values),
      STOP: stop,
      SNAPSHOT: sendSnapshot,
      LOGS: sendLogs,
      RESTART: restart,
      REBOOT: reboot,
      CONFIG: configure,
    } satisfies Record<PageCommand, Command>),
  );

  constructor(private readonly experiencesManager: Pick<ExperiencesManager, 'playExperience'>) {}

  /** The cloud may know commands that this player doesn't. */
  async carryOut(job: AgentJob): Promise<void> {
    await this.commands.get(job.command)?.(job, parseJobArgumentsString(job.arguments) ?? {});
  }

  private async play(job: AgentJob): Promise<void> {
    const { id, name } = readExperience(job);
    if (await ExperienceDownloaderService.isDownloaded(id)) {
      await this.experiencesManager.playExperience(id, job.jobId);
    } else {
      const code = ErrorCode.JobXpNotFound_11003;
      const { message } = I18nService.getErrorMessages(code, { xpName: name });
      report(job, 'playExperienceFailed', message, code, true);
    }
  }

  private async updateExperience(job: AgentJob, values: Partial<JobArguments>): Promise<void> {
    this.jobsRunning.set(job.jobId, job);
    try {
      await this.download(job, values);
    } catch (failure) {
      if (failure instanceof AbortError || !this.isRunning(job)) {
        return;
      }
      const code = findDownloadErrorCode(failure);
      const { shortMessage } = I18nService.getErrorMessages(code, {
        xpName: readExperience(job).name,
      });
      report(job, 'pushExperienceFailed', shortMessage, code);
    } finally {
      this.forget(job);
    }
    // Whatever the agent takes for a wish to play must be answered, or the job would never end.
    if (values['play']) {
      await this.play(job);
    }
  }

  private async download(job: AgentJob, { url, isSharedWithMe }: Partial<JobArguments>) {
    const { id, name } = readExperience(job);
    const fileName = `${String(url).split('/').at(-1)}.json`;
    const isDownloaded = await ExperienceDownloaderService.isDownloaded(id);
    const isCurrent =
      isDownloaded && !(await ExperienceDownloaderService.isOutDated(id, undefined, fileName));
    this.throwIfCancelled(job);
    if (isCurrent) {
      report(job, 'pushExperienceSkipped', 'Latest version already on device');
      return;
    }
    report(job, 'pushingExperience', name);
    const startTime = Date.now();
    await ExperienceDownloaderService.downloadExperience({
      experienceInfo: { id, name },
      experienceKind: isSharedWithMe === true ? EExperienceKind.SHAREDWITHME : EExperienceKind.MINE,
      fileName,
      isUpdate: isDownloaded,
      onProgress: (progress) => PlayerAgentClient.sendJobProgress(progress, job, startTime),
    });
    // An update that had begun to replace the old version went on, though it was reported as cancelled.
    this.throwIfCancelled(job);
    report(job, 'pushExperienceSucceeded', name);
  }

  private cancelDownload(request: AgentJob, values: Partial<JobArguments>): void {
    const job = this.takeJobToCancel(request, values, 'UPDATE_EXP');
    if (job) {
      const { id, name } = readExperience(job);
      ExperienceDownloaderService.cancelDownloadExperience(id);
      PlayerAgentClient.postEvent({
        eventName: 'pushExperienceCanceled',
        eventMessage: name,
        requestorJob: request,
        jobContext: job,
      });
    }
  }

  /** Its success is reported by the agent, after the restart. */
  private async updatePlayer(job: AgentJob, { url }: Partial<JobArguments>): Promise<void> {
    let startTime = Date.now();
    this.jobsRunning.set(job.jobId, job);
    try {
      await PlayerUpdateService.getInstance().updatePlayer(
        url?.toString(),
        (version) => {
          startTime = Date.now();
          report(job, 'updatingPlayer', version ?? undefined);
        },
        (progress) => PlayerAgentClient.sendJobProgress(progress, job, startTime),
      );
    } catch (failure) {
      if (this.forget(job)) {
        const message = failure instanceof Error ? failure.message : String(failure);
        report(job, 'updatePlayerFailed', message, -1, true);
      }
    }
  }

  private async cancelPlayerUpdate(request: AgentJob, values: Partial<JobArguments>) {
    const job = this.takeJobToCancel(request, values, 'UPDATE_PLAYER');
    if (job) {
      try {
        await PlayerUpdateService.getInstance().cancelUpdatePlayer();
      } finally {
        // Nothing else would end the job now.
        PlayerAgentClient.postEvent({
          eventName: 'updatePlayerCanceled',
          requestorJob: request,
          jobContext: job,
        });
      }
    }
  }

  private takeJobToCancel(request: AgentJob, { jobid }: Partial<JobArguments>, command: string) {
    const job = this.jobsRunning.get(String(jobid).toLowerCase());
    if (job?.command !== command) {
      PlayerAgentClient.postEvent({
        eventName: 'jobCancelFailed',
        eventMessage: '',
        eventCode: 1,
        requestorJob: request,
      });
      return undefined;
    }
    this.forget(job);
    return job;
  }

  /** The next occurrence of a job has the same identifier. */
  private isRunning(job: AgentJob): boolean {
    return this.jobsRunning.get(job.jobId) === job;
  }

  private throwIfCancelled(job: AgentJob): void {
    if (!this.isRunning(job)) {
      throw new AbortError('Cancelled');
    }
  }

  /** Gives whether it was still running. */
  private forget(job: AgentJob): boolean {
    return this.isRunning(job) && this.jobsRunning.delete(job.jobId);
  }
}

function report(
  job: AgentJob,
  eventName: string,
  eventMessage?: string,
  eventCode = 0,
  forceJobEnded = false,
): void {
  const jobContext = job;
  PlayerAgentClient.postEvent({ eventName, eventMessage, eventCode, forceJobEnded, jobContext });
}

/** Of one without name, reports give the identifier. */
function readExperience(job: AgentJob): { id: string; name: string } {
  const { id = '', name }: Partial<JobArguments> = parseJobArgumentsString(job.arguments) ?? {};
  return { id: String(id), name: String(name || id) };
}

/** Credentials that failed for a reason of their own say less than the state of the network does. */
function findDownloadErrorCode(failure: unknown): ErrorCode {
  if (
    failure instanceof PlayerError &&
    (failure.code !== ErrorCode.ExperienceGetCredentialsFailed_20411 || !failure.innerError)
  ) {
    return failure.code;
  }
  return navigator.onLine
    ? ErrorCode.ExperienceDownloadNetworkIssues_20410
    : ErrorCode.ExperienceDownloadOffline_20409;
}

function stop(): void {
  const experience = ExperienceService.getInstance().experience as Experience | null;
  if (!experience) {
    throw new Error('No experience is playing.');
  }
  experience.raiseExitRequestedEvent();
}

async function sendSnapshot(job: AgentJob, values: Partial<JobArguments>): Promise<void> {
  const readNumber = (name: string) => parseInt(String(values[name]), 10) || undefined;
  const snapshot = await takeSnapshot(readNumber('quality') ?? 100, readNumber('width')).catch(
    (failure: unknown) => console.error(failure),
  );
  PlayerAgentClient.sendSnapshot({ jobContext: job, snapshot: snapshot ?? null });
}

async function sendLogs(job: AgentJob): Promise<void> {
  const id = await DiagnosticService.sendDiagnostic();
  const outcome = id
    ? { eventName: 'diagnosticSent', eventMessage: `New diagnostic '${id}'` }
    : { eventName: 'diagnosticFailed', eventMessage: 'Diagnostic failed', eventCode: 1 };
  PlayerAgentClient.postEvent({ ...outcome, requestorJob: job, jobContext: job });
}
