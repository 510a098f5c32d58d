import { type Identifiable, IdentifiableService } from '../declaration/identifiable-service';
import { LoggerService } from '../logging/logger-service';
import { isPresent } from '../utils/is-present';
import { type Disposable, DisposableQueue } from './disposable-queue';
import { Engine, type EngineReport } from './engine';

/** Disposes what was queued since the last turn. */
export class GarbageCollectorEngine extends Engine {
  static override update(): EngineReport {
    const disposables = DisposableQueue.popDisposables();
    disposables.forEach(disposeAndUnregister);
    return { work: disposables.length > 0 };
  }

  static override clean(): void {
    for (
      let disposables = DisposableQueue.popDisposables();
      disposables.length > 0;
      disposables = DisposableQueue.popDisposables()
    ) {
      disposables.forEach(disposeAndUnregister);
    }
  }
}

/** Each object goes on its own, so that a failing one does not keep the others alive. */
function disposeAndUnregister(disposable: Disposable & Identifiable): void {
  try {
    disposable.dispose();
  } catch (failure) {
    LoggerService.error('pipeline', 'Fail to dispose an object.', failure);
  }
  if (isPresent(disposable.korvelId)) {
    IdentifiableService.unregisterIdentifiable(disposable);
  }
}
