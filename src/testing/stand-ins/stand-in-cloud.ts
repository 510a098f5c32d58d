import { onTestFinished } from 'vitest';
import { findHost } from '../../../dev/cloud/hosts';
import { StandInCloud } from '../../../dev/cloud/stand-in-cloud';

/**
 * Answers the page's `fetch` for the hosts of the cloud until the test ends; its tokens and delays follow
 * the test clock. Other addresses go on as before, so a test that has a `useWebServer` calls that first.
 */
export function useStandInCloud(): StandInCloud {
  const cloud = new StandInCloud();
  const fetchFromPage = globalThis.fetch;
  globalThis.fetch = async (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    if (!address.startsWith('https://') || !findHost(address)) {
      return fetchFromPage(input, init);
    }
    const request = new Request(input, init);
    const { signal } = request;
    signal.throwIfAborted();
    return new Promise((resolve, reject) => {
      // The given signal: that of the request stops following it once the request is collected.
      (init?.signal ?? signal).addEventListener('abort', function () {
        reject(this.reason);
      });
      cloud.fetch(request).then(resolve, reject);
    });
  };
  onTestFinished(() => {
    globalThis.fetch = fetchFromPage;
  });
  return cloud;
}
