/*
 * Reads the player's IndexedDB from inside the page, to tell a test how many bytes an edited file
 * of an experience takes there.
 */
import type { Page } from 'playwright-core';

/** The size of an edited workbook in the player's database; 0 without one. */
export function findSavedSize(page: Page, experienceId: string): Promise<number> {
  return page.evaluate(async (id) => {
    const settle = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const database = await settle(indexedDB.open('Experiences'));
    const store = database.transaction('resources').objectStore('resources');
    const files = (await settle(store.get(id))) as
      Record<string, { updatedContent?: Blob }> | undefined;
    // An open connection would hold up a later upgrade or deletion of the database.
    database.close();
    return (
      Object.values(files ?? {}).find((file) => file.updatedContent)?.updatedContent?.size ?? 0
    );
  }, experienceId);
}
