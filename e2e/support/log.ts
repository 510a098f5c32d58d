import type { Page } from 'playwright-core';

interface LogEntry {
  level: string;
  origin: string;
  args: unknown[];
}

/** What the player has written to its own log. In the released version nothing of it reaches the console. */
export function readLog(page: Page): Promise<LogEntry[]> {
  return page.evaluate(async () => {
    const complete = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const database = await complete(indexedDB.open('Logs'));
    const entries = await complete(database.transaction('logs').objectStore('logs').getAll());
    database.close();
    return entries;
  });
}
