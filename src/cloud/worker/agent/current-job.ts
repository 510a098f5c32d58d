import type { AgentJob } from '../../../core/cloud/agent-job';
import type { AgentEvent } from '../../../core/cloud/agent-reports';
import { asksToPlay, readJobIdArgument } from './job-kinds';

/** One run of the job that holds the queue. */
export class CurrentJob {
  isDownloadOver = false;
  /** Its outcome is known, and on its way to the service. */
  isEnding = false;
  /** Gives a restart up that the page doesn't begin. */
  restartTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(public job: AgentJob) {}

  /** Whether an event that names no job is about this one, and not about a visitor's doing or another job. */
  isMeantBy({ eventName, requestorJob }: AgentEvent): boolean {
    const { job } = this;
    if (this.isEnding) {
      return false;
    }
    switch (eventName) {
      case 'playingExperience':
      case 'playExperienceFailed':
        return job.command === 'PLAY' || (this.isDownloadOver && asksToPlay(job));
      case 'jobCancelFailed':
        return (readJobIdArgument(requestorJob, 'jobid') ?? job.jobId) === job.jobId;
      default:
        return true;
    }
  }
}
