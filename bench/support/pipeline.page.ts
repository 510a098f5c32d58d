import { DataEngine } from '../../src/core/pipeline/data-engine';
import { GarbageCollectorEngine } from '../../src/core/pipeline/garbage-collector-engine';
import { Pipeline, PipelineState } from '../../src/core/pipeline/pipeline';
import { RenderEngine } from '../../src/core/pipeline/render-engine';
import { TriggerActionEngine } from '../../src/runtime/triggers/trigger-action-engine';

// As the player registers them.
for (const engine of [
  DataEngine,
  TriggerActionEngine,
  DataEngine,
  GarbageCollectorEngine,
  RenderEngine,
]) {
  Pipeline.registerEngine(engine);
}

/** Takes turn after turn until the pipeline rests. Waiting for the display between them is no work of ours. */
export async function settle(): Promise<void> {
  do {
    await Pipeline.update();
  } while (Pipeline.state === PipelineState.Looping);
}
