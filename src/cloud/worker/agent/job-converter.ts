import type { AgentJob, AgentJobSchedule } from '../../../core/cloud/agent-job';
import { StringUtils } from '../../../core/utils/string-utils';

/** A job as the monitoring service writes it: the names of its members begin with a capital. */
export type VexaJob = Record<string, unknown>;

export class JobConverter {
  static convertJobFromVexa(record: VexaJob): AgentJob {
    const job = rename(record, StringUtils.toLowerCaseFirstChar) as unknown as AgentJob;
    if (job.schedule) {
      job.schedule = readSchedule(job.schedule);
    }
    for (const name of ['jobId', 'userId', 'deviceId'] as const) {
      job[name] &&= job[name].toLowerCase();
    }
    for (const name of ['creationDate', 'lastResultDate'] as const) {
      job[name] = job[name] ? new Date(markAsUtc(String(job[name]))) : undefined;
    }
    job.lastExecution = { lastExecutionDate: job.lastResultDate };
    return job;
  }

  static convertJobToVexa(job: AgentJob): VexaJob {
    const schedule = job.schedule && rename(job.schedule, StringUtils.toUpperCaseFirstChar);
    return rename({ ...job, schedule }, StringUtils.toUpperCaseFirstChar);
  }

  /** A seventh field would be the year. */
  static cutCronFields(cron: string): string {
    return cron.split(' ').slice(0, 6).join(' ');
  }
}

/** One that names no date and no repetition is none. */
function readSchedule(record: object): AgentJobSchedule | null {
  const schedule: AgentJobSchedule = rename(record, StringUtils.toLowerCaseFirstChar);
  if (!schedule.startDate && !schedule.endDate && !schedule.cron) {
    return null;
  }
  if (schedule.dateReference === 'UTC') {
    schedule.startDate &&= markAsUtc(schedule.startDate);
    schedule.endDate &&= markAsUtc(schedule.endDate);
  }
  return schedule;
}

/** The service writes its dates without a zone. */
function markAsUtc(text: string): string {
  return text.endsWith('Z') ? text : `${text}Z`;
}

function rename(record: object, convert: (name: string) => string): Record<string, unknown> {
  return Object.fromEntries(Object.entries(record).map(([name, value]) => [convert(name), value]));
}
