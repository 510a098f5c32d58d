import { LoggerService } from '../../core/logging/logger-service';

/** Is given the request to run a scenario, which waits for what it returns. */
type LoginRequestListener = (runRequest: unknown) => unknown;

/** The link to the test service that replays recorded scenarios. It doesn't connect yet. */
export class QuillonManager {
  private static readonly loginRequestListeners = new Set<LoginRequestListener>();

  static subscribeToLoginRequests(listener: LoginRequestListener): void {
    QuillonManager.loginRequestListeners.add(listener);
  }

  static unsubscribeFromLoginRequests(listener: LoginRequestListener): void {
    QuillonManager.loginRequestListeners.delete(listener);
  }

  static startScenarioReplay(): void {
    LoggerService.warn(
      'quillon',
      "This version can't replay scenarios: the experience only plays.",
    );
  }
}
