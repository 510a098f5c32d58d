export interface AgentJobSchedule {
  startDate?: string | null;
  endDate?: string | null;
  cron?: string | null;
  /** "UTC", or anything else for the device's local time. */
  dateReference?: string | null;
}

export interface AgentJobExecution {
  lastExecutionDate?: Date;
  /** When the agent last ran the job or examined it for missed occurrences. */
  lastExecutionCheck?: Date;
  lastExecutionStatus?: 'ok' | 'failed';
  lastExecutionCode?: number;
}

/** What the agent does itself, in the worker. */
type WorkerCommand = 'CLEAR_JOBS' | 'DELETE_JOB' | 'POLLING_FAST' | 'POLLING_SLOW' | 'FULL_STATUS';

/** What the page does. */
export type PageCommand =
  | 'PLAY'
  | 'UPDATE_EXP'
  | 'UPDATE_EXP_CANCEL'
  | 'UPDATE_PLAYER'
  | 'UPDATE_PLAYER_CANCEL'
  | 'STOP'
  | 'SNAPSHOT'
  | 'LOGS'
  | 'RESTART'
  | 'REBOOT'
  | 'CONFIG';

/** What this player knows. A job may name another: that is handed to the page, which ignores it. */
export type AgentCommand = WorkerCommand | PageCommand;

/** A job of the remote-management agent. What the server sends beyond these members travels along. */
export interface AgentJob {
  /** In lower case, like the two identifiers below. */
  jobId: string;
  userId?: string;
  deviceId?: string;
  /** "SYSTEM" or "USER". */
  jobType?: string;
  /** Mostly an `AgentCommand`. */
  command: string;
  /** Read with `parseJobArgumentsString`. */
  arguments?: string | null;
  /** Among jobs that are due together, the lower number runs first. */
  priority?: number;
  status?: string;
  /** Without one the job runs as soon as it can. */
  schedule?: AgentJobSchedule | null;
  creationDate?: Date;
  lastResultDate?: Date;
  lastExecution?: AgentJobExecution;
  /** Absent when the job has expired. */
  nextExecutionDate?: Date;
}
