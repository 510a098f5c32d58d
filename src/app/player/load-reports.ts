/*
 * Tells the outside how a load has ended. Success updates the experience's opening date and goes
 * to the agent as an event and a full status. A failure is first brought into the form of a
 * PlayerError, whose code picks the messages: the short one goes to the agent, the long one back
 * to the caller for a dialog.
 */
import { PlayerAgentClient } from '../../cloud/player-agent-client';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import type { DialogRequest } from '../../core/errors/dialog-service';
import { ErrorCode } from '../../core/errors/error-code';
import { I18nService } from '../../core/errors/i18n-service';
import { PlayerError } from '../../core/errors/player-error';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import type { Experience } from '../../runtime/experience/experience';
import type { ExperienceLoad } from './experience-load';

// How a load has ended. An agent's job to play an experience ends only with one of these two events.

export function reportPlaying(experience: Experience, { downloadDate }: ExperienceLoad): void {
  const { experienceId, name, lastModificationDate } = experience;
  if (experienceId) {
    ExperienceService.updateXpLastOpeningDate(experienceId);
  }
  PlayerAgentClient.postEvent({ eventName: 'playingExperience', eventMessage: name });
  PlayerAgentClient.sendFullStatus({
    experienceId,
    experienceName: name,
    lastModificationDate,
    downloadDate,
    lastOpeningDate: new Date(),
  });
}

/** Gives what a dialog says about it. */
export function reportFailure(failure: unknown, load: ExperienceLoad): DialogRequest {
  const { code, innerError } = toPlayerError(failure);
  const { title, message, shortMessage } = I18nService.getErrorMessages(code, {
    xpName: load.experienceName,
  });
  PlayerAgentClient.postEvent({
    eventName: 'playExperienceFailed',
    eventMessage: shortMessage,
    eventCode: code,
  });
  // Anything can be thrown, so innerError may be absent or have no stack; a thrown string gives an
  // empty stack here instead of a second failure.
  const stack = (innerError as Partial<Error> | null | undefined)?.stack ?? '';
  return { title, message: `${message}\n(stack: ${stack})`, code };
}

function toPlayerError(failure: unknown): PlayerError {
  // Passes without a log entry or crash report; a failed conversion, for one, has made both before
  // it throws its PlayerError.
  if (failure instanceof PlayerError) {
    return failure;
  }
  LoggerService.error('player', 'Fail to load experience', failure);
  CrashReportService.notify(failure);
  return new PlayerError(ErrorCode.ExperienceLoadingFailed_20404, failure);
}
