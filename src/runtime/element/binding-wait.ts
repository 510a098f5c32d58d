import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { PromiseUtils } from '../../core/utils/promise-utils';

const longestWait = 1000;

/** Waits until the first values of an element's bindings have come, or for a second at most. */
export class BindingWait {
  #isCancelled = false;
  #end!: () => void;
  readonly #cancellation = new Promise<void>((resolve) => {
    this.#end = resolve;
  });

  constructor(elementName: string, firstValues: readonly Promise<unknown>[], onEnded: () => void) {
    void this.#run(elementName, firstValues).then(() => {
      if (!this.#isCancelled) {
        onEnded();
      }
    });
  }

  /** Nobody hears of the end, and no timer is left. */
  cancel(): void {
    this.#isCancelled = true;
    this.#end();
  }

  async #run(elementName: string, firstValues: readonly Promise<unknown>[]): Promise<void> {
    try {
      await PromiseUtils.waitUntil(
        Promise.race([Promise.allSettled(firstValues), this.#cancellation]),
        longestWait,
        true,
        `Initializing bindings for element ${elementName} took longer than 1s. Going to Loaded state, regardless.`,
      );
    } catch (reason) {
      LoggerService.debug(
        LogLevel.Warning,
        'player',
        `Error while waiting for bindings for element ${elementName}`,
        reason,
      );
    }
  }
}
