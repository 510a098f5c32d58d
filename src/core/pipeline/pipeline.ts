import { IdentifiableService } from '../declaration/identifiable-service';
import { LoggerService } from '../logging/logger-service';
import type { EngineType } from './engine';

export enum PipelineState {
  Stopped = 'Stopped',
  Looping = 'Looping',
}

/**
 * The player's only loop. It runs the engines once for each display frame while any of them has work,
 * then rests until something starts it again.
 */
export class Pipeline {
  private static engines: readonly EngineType[] = [];
  private static isRunning = false;
  private static isInTurn = false;
  private static frameRequest: number | undefined;

  static get state(): PipelineState {
    return this.isRunning ? PipelineState.Looping : PipelineState.Stopped;
  }

  static registerEngine(engine: EngineType): void {
    this.engines = [...this.engines, engine];
  }

  static unregisterEngine(engine: EngineType): void {
    this.engines = this.engines.filter((other) => other !== engine);
  }

  static unregisterAllEngines(): void {
    this.engines = [];
  }

  static start(): void {
    if (!this.isRunning && !this.isInTurn) {
      this.continue(true);
    }
  }

  /** One turn over all engines. */
  static async update(): Promise<void> {
    let hasWork = false;
    this.isInTurn = true;
    try {
      // What was queued after its engine's last place must not wait for another start. Nothing is
      // awaited from that question to the end of the turn: a promise could queue more in between.
      hasWork = (await this.updateEngines()) || this.engines.some((engine) => engine.hasWork?.());
    } finally {
      this.isInTurn = false;
      this.continue(hasWork);
    }
  }

  /** Empties every engine and forgets every registered object; the engines stay registered. */
  static clean(): void {
    for (const engine of this.engines) {
      try {
        engine.clean();
      } catch (failure) {
        LoggerService.error('pipeline', 'Engine clean failed.', failure);
      }
    }
    IdentifiableService.clear();
  }

  private static async updateEngines(): Promise<boolean> {
    let hasWork = false;
    for (const engine of this.engines) {
      try {
        const report = await engine.update();
        hasWork ||= report.work;
      } catch (failure) {
        LoggerService.error('pipeline', 'Engine update failed.', failure);
      }
    }
    return hasWork;
  }

  /** Sets the running flag and requests the next frame in one step, so that one request is pending at most. */
  private static continue(isRunning: boolean): void {
    this.isRunning = isRunning;
    if (isRunning) {
      this.frameRequest ??= requestAnimationFrame(() => {
        this.frameRequest = undefined;
        this.update().catch((failure: unknown) => {
          LoggerService.error('pipeline', failure);
        });
      });
    }
  }
}
