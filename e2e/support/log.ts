import type { Page } from 'playwright-core';

interface LogEntry {
  level: string;
  origin: string;
  args: unknown[];
}

/** What the player has written to its own log. In the released version nothing of it reaches the console. */
export function readLog(page: Page): Promise<LogEntry[]> {
  return readTable(page, 'Logs', 'logs');
}

/** Nothing while the player has not made the database. */
export function readTable<Row>(page: Page, name: string, table: string): Promise<Row[]> {
  return page.evaluate(
    async ([name, table]) => {
      if (!(await indexedDB.databases()).some((known) => known.name === name)) return [];
      const complete = <T>(request: IDBRequest<T>) =>
        new Promise<T>((resolve, reject) => {
          request.onsuccess = () => resolve(request.result);
          request.onerror = () => reject(request.error);
        });
      const database = await complete(indexedDB.open(name));
      const entries = await complete(database.transaction(table).objectStore(table).getAll());
      database.close();
      return entries;
    },
    [name, table],
  );
}
