import { EnvironmentService } from '../environment/environment-service';
import { WorkerPool } from './worker-pool';

/** Evaluates the expressions of authors where they cannot hold up the page. */
export class WorkerService {
  static readonly POOL_SIZE_LIMIT = 32;
  /** Milliseconds after which an expression without result has failed. */
  static readonly EVALUATION_TIME_LIMIT = 30_000;

  private static readonly evaluationPool = new WorkerPool(
    // Shipped as it is: hosts take the media type, without which no worker starts, from the ending.
    'assets/workers/eval.worker.js',
    WorkerService.POOL_SIZE_LIMIT,
    WorkerService.EVALUATION_TIME_LIMIT,
  );

  /** Completes with the value of the expression; the texts "true" and "false" give booleans. */
  static async eval(code: string): Promise<unknown> {
    if (EnvironmentService.traits.evaluatesInWorkers) {
      return WorkerService.evaluationPool.run(code);
    }
    const value: unknown = globalThis.eval(code);
    return typeof value === 'string' && /^(true|false)$/i.test(value)
      ? value.toLowerCase() === 'true'
      : value;
  }
}
