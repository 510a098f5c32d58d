import { onTestFinished } from 'vitest';
import { IdentifiableService } from '../core/declaration/identifiable-service';
import { DataEngine } from '../core/pipeline/data-engine';
import { type Disposable, DisposableQueue } from '../core/pipeline/disposable-queue';
import { GarbageCollectorEngine } from '../core/pipeline/garbage-collector-engine';
import { Pipeline } from '../core/pipeline/pipeline';
import { TriggerActionEngine } from '../runtime/triggers/trigger-action-engine';
import { TestClock } from './test-clock';

/** Delivers changes, handles triggers and disposes objects for one test, and at its end everything that is registered. */
export function startTestPipeline(): TestClock {
  const clock = TestClock.install();
  for (const engine of [DataEngine, TriggerActionEngine, DataEngine, GarbageCollectorEngine]) {
    Pipeline.registerEngine(engine);
  }
  onTestFinished(async () => {
    for (const object of IdentifiableService.getAllIdentifiables()) {
      DisposableQueue.registerDisposable(object as Disposable);
    }
    await disposeQueued(clock);
    Pipeline.clean();
    Pipeline.unregisterAllEngines();
  });
  return clock;
}

/** Queued objects go in the next turn that something starts. */
export async function disposeQueued(clock: TestClock): Promise<void> {
  Pipeline.start();
  await clock.settle();
}
