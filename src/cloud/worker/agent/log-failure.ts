import { LoggerService } from '../../../core/logging/logger-service';

/** For a promise's `catch`: the agent goes on, whatever a database says. */
export function logFailure(text: string): (failure: unknown) => undefined {
  return (failure) => void LoggerService.error('agent', text, failure);
}
