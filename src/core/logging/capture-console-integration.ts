/*
 * Replaces the named console functions with ones that pass their arguments to the logger, while
 * the logger's own printing goes straight to the replaced functions.
 */
import { isPrintedByLogger } from './console-output';
import type { ConsoleFunctionName } from './console-output';
import { LogLevel } from './log-level';
import { LoggerService } from './logger-service';

const origin = 'console';

/** Logs what is written to the console, as long as the page lives. */
export class CaptureConsoleIntegration {
  constructor(dispatchToConsole = false, ...names: ConsoleFunctionName[]) {
    for (const name of names) {
      // Taken before the replacement, so a second instance for the same name wraps the first.
      const replaced = console[name].bind(console) as (...args: unknown[]) => void;
      console[name] = (...args: unknown[]) => {
        if (isPrintedByLogger()) {
          replaced(...args);
          return;
        }
        // Only debug takes a level ahead of the origin.
        if (name === 'debug') {
          LoggerService.debug(LogLevel.Verbose, origin, ...args);
        } else {
          LoggerService[name](origin, ...args);
        }
        if (dispatchToConsole) {
          replaced(...args);
        }
      };
    }
  }
}
