export interface EngineReport {
  /** Whether the engine did something, so that another turn must follow. */
  work: boolean;
}

/** What the pipeline runs in each turn. Engines are classes with static members only. */
export interface EngineType {
  update(): Promise<EngineReport> | EngineReport;
  clean(): void;
  /** Whether something waits in the engine's queue. */
  hasWork?(): boolean;
}

/** The base of every engine. */
export abstract class Engine {
  static update(): Promise<EngineReport> | EngineReport {
    throw new Error('Method not implemented.');
  }

  static clean(): void {
    throw new Error('Method not implemented.');
  }
}
