import { LoggerService } from '../../core/logging/logger-service';

/** Work on the page that has to measure it in between: `const width = yield* measure(() => …)`. */
export type LayoutTask<Result = void> = Generator<() => unknown, Result, unknown>;

export function* measure<Value>(read: () => Value): LayoutTask<Value> {
  return (yield read) as Value;
}

const waiting = new Map<object, () => LayoutTask>();

/**
 * Runs the task after the current render and before it is painted, once for each owner. All tasks go in
 * step, so that the browser lays the page out once for each of their measurements, however many they are.
 */
export function requestLayoutTask(owner: object, task: () => LayoutTask): void {
  if (waiting.size === 0) {
    queueMicrotask(runTasks);
  }
  waiting.set(owner, task);
}

export function cancelLayoutTask(owner: object): void {
  waiting.delete(owner);
}

function runTasks(): void {
  let running = [...waiting.values()].map((start) => ({
    task: start(),
    read: (): unknown => null,
  }));
  waiting.clear();
  while (running.length > 0) {
    const measurements = running.map(({ read }) => read());
    running = running.flatMap(({ task }, index) => {
      try {
        const step = task.next(measurements[index]);
        return step.done ? [] : { task, read: step.value };
      } catch (failure) {
        LoggerService.error('player', 'Fail to lay out a view.', failure);
        return [];
      }
    });
  }
}
