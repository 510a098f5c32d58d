interface Task {
  message: string;
  resolve: (value: unknown) => void;
  reject: (reason: unknown) => void;
}

interface Answer {
  data?: unknown;
  error?: unknown;
}

/** Background workers of one script, each started for a message and gone when none waits any more. */
export class WorkerPool {
  private readonly workers = new Set<Worker>();
  private readonly waitingTasks: Task[] = [];
  /** A copy in memory, for the life of the page: the player's host may go away. */
  private keptScriptUrl?: string;
  private isFetchingScript = false;

  constructor(
    private readonly scriptUrl: string,
    private readonly sizeLimit: number,
    /** Milliseconds from a message to its answer. */
    private readonly timeLimit: number,
  ) {}

  /** Completes with the answer to the message. */
  run(message: string): Promise<unknown> {
    void this.keepScript();
    return new Promise((resolve, reject) => {
      this.waitingTasks.push({ message, resolve, reject });
      this.startWorkers();
    });
  }

  private async keepScript(): Promise<void> {
    if (this.keptScriptUrl || this.isFetchingScript) {
      return;
    }
    this.isFetchingScript = true;
    try {
      const response = await fetch(this.scriptUrl);
      if (response.ok) {
        this.keptScriptUrl = URL.createObjectURL(await response.blob());
      }
    } catch {
      // Workers load the script themselves until a later try succeeds, and report when they can't.
    } finally {
      this.isFetchingScript = false;
    }
  }

  private startWorkers(): void {
    while (this.workers.size < this.sizeLimit) {
      const task = this.waitingTasks.shift();
      if (!task) {
        return;
      }
      try {
        const worker = new Worker(this.keptScriptUrl ?? this.scriptUrl);
        this.workers.add(worker);
        this.runOn(worker, task);
      } catch (error) {
        task.reject(error);
      }
    }
  }

  private runOn(worker: Worker, { message, resolve, reject }: Task): void {
    const finish = (isUsable: boolean) => {
      clearTimeout(timer);
      worker.onmessage = worker.onerror = worker.onmessageerror = null;
      const next = isUsable ? this.waitingTasks.shift() : undefined;
      if (next) {
        this.runOn(worker, next);
        return;
      }
      worker.terminate();
      this.workers.delete(worker);
      this.startWorkers();
    };

    worker.onmessage = ({ data: answer }: MessageEvent<Answer | null>) => {
      finish(true);
      if (answer?.error !== undefined) {
        reject(answer.error);
      } else {
        resolve(answer?.data);
      }
    };
    worker.onmessageerror = (event) => {
      console.error(`messageerror in worker '${this.scriptUrl}':`, event);
      finish(true);
      reject(event);
    };
    // Also when the script could not be loaded: such a worker never answers.
    worker.onerror = (event) => {
      console.error(`Error in worker '${this.scriptUrl}':`, event);
      finish(false);
      reject(event);
    };
    const timer = setTimeout(() => {
      finish(false);
      reject(new Error('Timeout'));
    }, this.timeLimit);
    worker.postMessage(message);
  }
}
