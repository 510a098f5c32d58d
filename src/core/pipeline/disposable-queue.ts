export interface Disposable {
  dispose(): void;
}

let disposables: Disposable[] = [];

/**
 * Objects waiting to be disposed. Queuing does not start the pipeline: they go in the next turn that
 * something else starts.
 */
export class DisposableQueue {
  static registerDisposable(disposable: Disposable): void {
    disposables.push(disposable);
  }

  static popDisposables(): Disposable[] {
    const popped = disposables;
    disposables = [];
    return popped;
  }
}
