import type { Page } from 'playwright-core';
import { demoAccount } from '../services/accounts';
import type { StandInCloud } from '../stand-in-cloud';

/**
 * Stores a session in the profile of a page that has the player open, as a sign-in would. The player
 * finds it when it is opened next.
 */
export async function signIn(
  page: Page,
  cloud: StandInCloud,
  account = demoAccount,
  environment = 'prod',
): Promise<void> {
  // Tests leave pages at any moment, and the reply to a renewal would be lost with them.
  cloud.accounts.takesRefreshTokensOnce = false;
  const { licenseToken, refreshToken } = cloud.accounts.createSession(account, environment);
  const name = environment === 'prod' ? 'tokens' : `tokens_${environment}`;
  await page.evaluate(storeTokens, { name, tokens: { kvl: licenseToken, refresh: refreshToken } });
}

function storeTokens({ name, tokens }: { name: string; tokens: Record<string, string> }) {
  return new Promise((resolve, reject) => {
    const tables = Object.keys(tokens);
    // The database library counts its versions in tens.
    const opening = indexedDB.open(name, 10);
    opening.onupgradeneeded = () =>
      tables.forEach((table) => opening.result.createObjectStore(table));
    opening.onerror = () => reject(opening.error);
    opening.onsuccess = () => {
      const transaction = opening.result.transaction(tables, 'readwrite');
      for (const table of tables) {
        transaction.objectStore(table).clear();
        transaction.objectStore(table).add(tokens[table], 'whole');
      }
      transaction.oncomplete = () => resolve(undefined);
      transaction.onabort = () => reject(transaction.error);
      opening.result.close();
    };
  });
}
