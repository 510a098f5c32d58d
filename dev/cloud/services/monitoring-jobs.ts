import { SteadyClock } from '../../../src/core/utils/steady-clock';
import type { Claims } from '../tokens';

export interface Schedule {
  /** Without a zone, as in "2026-03-02T08:00:00". */
  StartDate?: string;
  EndDate?: string;
  Cron?: string;
  /** "UTC", or else the device's time. */
  DateReference?: string;
}

export interface Job {
  JobId: string;
  /** Without one, the job is for whichever player asks first. */
  UserId?: string;
  DeviceId?: string;
  JobType: 'USER' | 'SYSTEM';
  Command: string;
  Arguments: string;
  Priority: number;
  Status: 'WAITING_FOR_PLAYER' | 'SCHEDULED' | 'ENDED';
  Schedule: Schedule | null;
  CreationDate: string;
  LastResultDate: string | null;
}

/** Those whose end a player reports. */
const lastingCommands = ['PLAY', 'UPDATE_EXP', 'UPDATE_PLAYER', 'RESTART', 'REBOOT'];
const immediateCommands = ['UPDATE_EXP_CANCEL', 'UPDATE_PLAYER_CANCEL', 'CLEAR_JOBS'];

/** The jobs of all players, and what has become of them. */
export class MonitoringJobs {
  private readonly jobs: Job[] = [];
  private readonly given = new Set<Job>();

  /** A command that takes no time and has no schedule is a "SYSTEM" job, unless told otherwise. */
  add(Command: string, Arguments = '', details: Partial<Job> = {}): Job {
    const job: Job = {
      // In capitals, which the player must not depend on.
      JobId: `JOB-${crypto.randomUUID().slice(0, 8).toUpperCase()}`,
      JobType: details.Schedule || lastingCommands.includes(Command) ? 'USER' : 'SYSTEM',
      Command,
      Arguments,
      Priority: 5,
      Status: 'WAITING_FOR_PLAYER',
      Schedule: null,
      CreationDate: writeNow(),
      LastResultDate: null,
      ...details,
    };
    this.jobs.push(job);
    return job;
  }

  reschedule(job: Job, schedule: Schedule | null): void {
    Object.assign(job, { Schedule: schedule, Status: 'WAITING_FOR_PLAYER' });
    this.given.delete(job);
  }

  find(jobId: string | undefined): Job | undefined {
    return this.jobs.find(({ JobId }) => JobId.toLowerCase() === jobId?.toLowerCase());
  }

  /** Never an immediate one: a first poll asks for the new ones too, and would run it twice. */
  listStored(caller: Claims): Job[] {
    return this.listOpen(caller).filter((job) => !isImmediate(job));
  }

  /** Also those that a CLEAR_JOBS among them clears: the player drops them. */
  takeNew(caller: Claims): Job[] {
    const jobs = this.listOpen(caller).filter((job) => !this.given.has(job));
    for (const job of jobs) {
      this.given.add(job);
      if (job.Command === 'CLEAR_JOBS') {
        const earlier = this.jobs.slice(0, this.jobs.indexOf(job));
        const cleared = this.listStored(caller).filter((stored) => earlier.includes(stored));
        cleared.forEach((stored) => (stored.Status = 'ENDED'));
      }
    }
    return jobs;
  }

  /** Results can arrive in any order. */
  takeResult(job: Job, status: string, nextDate: string | null): void {
    if (status === 'scheduled') {
      if (job.Status === 'WAITING_FOR_PLAYER') job.Status = 'SCHEDULED';
      return;
    }
    job.LastResultDate = writeNow();
    if (status === 'deleted' || !nextDate) job.Status = 'ENDED';
  }

  private listOpen({ userId, playerId }: Claims): Job[] {
    return this.jobs.filter((job) => {
      job.UserId ??= userId;
      if (job.UserId === userId) job.DeviceId ??= playerId;
      return job.UserId === userId && job.DeviceId === playerId && job.Status !== 'ENDED';
    });
  }
}

function isImmediate({ JobType, Schedule, Command }: Job): boolean {
  return (JobType === 'SYSTEM' && !Schedule) || immediateCommands.includes(Command);
}

function writeNow(): string {
  return new Date(SteadyClock.now()).toISOString().slice(0, -1);
}
