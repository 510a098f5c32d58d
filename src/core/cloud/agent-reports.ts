import type { AgentJob } from './agent-job';

/** What the page tells the agent of the device, once. */
export interface AgentDevice {
  DeviceKey: string;
  DeviceName: string;
  Application: string;
  Version: string;
}

export interface AgentEvent {
  eventName: string;
  eventMessage?: string | null;
  eventCode: number;
  eventTime: Date;
  /** The job that asked for the event. */
  requestorJob?: AgentJob;
  /** Whether the event ends its job, whatever its name would say. */
  forceJobEnded?: boolean;
  /** Without one, the event concerns the job that the agent is running. */
  jobContext?: AgentJob;
}

export interface PlayingExperienceInfo {
  experienceId?: string | null;
  experienceName: string;
  lastModificationDate?: Date | string | null;
  downloadDate?: Date;
  lastOpeningDate: Date;
}

export interface FullStatusParams {
  /** Absent while nothing plays. */
  playingExperienceInfo?: PlayingExperienceInfo;
}

export interface SnapshotParams {
  jobContext: AgentJob;
  /** Its text is a data address. */
  snapshot: { base64?: string } | null;
}

export interface JobProgressParams {
  jobContext: AgentJob;
  progress: string;
}
