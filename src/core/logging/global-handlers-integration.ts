import { LoggerService } from './logger-service';

/** Logs failures that nobody has caught, as long as the page lives. */
export class GlobalHandlersIntegration {
  constructor() {
    globalThis.addEventListener('error', ({ error, message }) => {
      // Scripts of other origins, and some browser failures, have only a message.
      LoggerService.error('browser', error ?? message);
    });
    globalThis.addEventListener('unhandledrejection', ({ reason }) => {
      LoggerService.error('browser', 'Unhandled Promise rejection:', reason);
    });
  }
}
