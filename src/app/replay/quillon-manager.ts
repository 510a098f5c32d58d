import { LoggerService } from '../../core/logging/logger-service';

/** The link to the test service that replays recorded scenarios. It doesn't connect yet. */
export class QuillonManager {
  static startScenarioReplay(): void {
    LoggerService.warn(
      'quillon',
      "This version can't replay scenarios: the experience only plays.",
    );
  }
}
