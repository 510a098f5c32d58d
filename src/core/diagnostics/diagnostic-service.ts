/*
 * Creates a diagnostic at the player service and then sends the stored logs to it. The first
 * request carries a report on account, device, experience and jobs, and its answer gives the
 * identifier under which the logs are posted. A refused or failed report ends the process before
 * any log is sent, while lost logs don't change the result.
 */
import { AccountSource } from '../cloud/account-source';
import { AgentActionType } from '../cloud/agent-action-type';
import { AgentWorkerClient } from '../cloud/agent-worker-client';
import { PlayerAPIService } from '../cloud/endpoints/player-api-service';
import { EnvironmentService } from '../environment/environment-service';
import { ExperienceService } from '../experience/experience-service';
import { IndexedDBLoggerChannel } from '../logging/indexed-db-logger-channel';
import { LoggerService } from '../logging/logger-service';
import { SystemInfoService } from '../platform/system-info-service';
import { DateUtils } from '../utils/date-utils';
import { isPresent } from '../utils/is-present';
import { SanitizerUtils } from '../utils/sanitizer-utils';
import { CrashReportService } from './crash-report-service';
import { createLogBodies } from './log-bodies';

/** Sends the maker's support what it needs to help. Failures are only logged. */
export class DiagnosticService {
  /** Gives the identifier of the new diagnostic, or nothing when it could not be created. */
  static async sendDiagnostic(): Promise<string | undefined> {
    try {
      const response = await post('diagnostic/initialize', JSON.stringify(await createReport()));
      if (!response.ok) {
        return undefined;
      }
      const { diagnosticId } = (await response.json()) as { diagnosticId: string };
      LoggerService.info('diagnostic', 'Initialized diagnostic with id:', diagnosticId);
      // The identifier becomes part of the request path, so it goes through the sanitizer first.
      // The message and the result below keep it as received.
      await this.sendLogs(SanitizerUtils.sanitizeUrl(diagnosticId));
      CrashReportService.sendMessage(`Received new diagnostic: '${diagnosticId}'`);
      return diagnosticId;
    } catch (failure) {
      LoggerService.error('diagnostic', 'Fail to send diagnostic', failure);
      return undefined;
    }
  }

  /** Sends all stored log entries, the oldest first. What can't be sent keeps nothing else back. */
  static async sendLogs(diagnosticId: string): Promise<void> {
    // After a failure `reportLostLogs` returns nothing, so `entries` is undefined and the loop has
    // no bodies to send.
    const entries = await IndexedDBLoggerChannel.extractLogs(0, 0).catch(reportLostLogs);
    for (const body of createLogBodies(entries ?? [])) {
      // The entries were read before the loop, so nothing logged from here on joins this
      // diagnostic.
      LoggerService.log('diagnostic', `Sending diagnostic logs. Request body size: ${body.length}`);
      // Each request has its own catch; a single one around the loop would end it at the first
      // refusal.
      await sendLogBody(diagnosticId, body).catch(reportLostLogs);
    }
  }
}

async function sendLogBody(diagnosticId: string, body: string): Promise<void> {
  const { ok, status } = await post(`diagnostic/${diagnosticId}/logs`, body);
  // `fetch` also resolves for statuses such as 413 or 500, so the refusal has to be turned into an
  // error to get reported.
  if (!ok) {
    throw new Error(`The service answered with status ${status}.`);
  }
}

function reportLostLogs(failure: unknown): void {
  LoggerService.error('diagnostic', 'Fail to send logs for diagnostic', failure);
}

function post(path: string, body: string): Promise<Response> {
  return fetch(PlayerAPIService.getPlayerAPIEndpoint(path, EnvironmentService.environment), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
  });
}

/**
 * A rejection in here reaches the catch of `sendDiagnostic`, and no report is sent. Values that
 * are undefined, such as `userId` without an account, drop out when the report is turned into
 * JSON.
 */
async function createReport(): Promise<object> {
  const account = await AccountSource.getAccount();
  const systemInfo = SystemInfoService.getInstance();
  const { experienceId, experienceName } = ExperienceService.getInstance();
  // One moment serves all three date fields, so that UTC time, local time and time zone agree.
  const now = new Date();
  return {
    userId: account?.userId,
    playerVersion: systemInfo.getApplicationVersion(true),
    deviceKey: await systemInfo.getDeviceId(),
    deviceName: await systemInfo.getDeviceName(),
    deviceId: account?.playerId,
    os: await systemInfo.getOS(),
    platform: await systemInfo.getPlatform(),
    userAgent: navigator.userAgent,
    dateUTC: now,
    dateLocal: DateUtils.toLocalTime(now),
    timezone: DateUtils.getTimezone(now),
    experienceId,
    experienceName,
    ...(await describeApplication()),
  };
}

async function describeApplication(): Promise<object> {
  const { applicationKind, environment } = EnvironmentService;
  // An embedded experience reports the address of its page, and the worker is not asked for jobs.
  if (applicationKind === 'embedded-experience') {
    return { url: window.location.href };
  }
  const jobs = await AgentWorkerClient.sendRequestToWorker({
    action: AgentActionType.ListJobs,
    environment,
  });
  // Without an answer the key is left out altogether, rather than sent as null.
  return isPresent(jobs) ? { jobs } : {};
}
