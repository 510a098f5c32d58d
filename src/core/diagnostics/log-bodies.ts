import type { LogEntry } from '../logging/log-entry';
import { DateUtils } from '../utils/date-utils';

/** The service takes no longer ones. */
const maximumLength = 1_040_000;

/** The request bodies that carry the log entries, as many in each as it can hold. */
export function* createLogBodies(entries: readonly LogEntry[]): Generator<string> {
  const texts = entries.map((entry) => JSON.stringify(entry));
  let next = 0;
  while (next < texts.length) {
    const name = DateUtils.toLocalTime(entries[next].date);
    let body = `{"logName":"${name}","logs":[${texts[next++]}`;
    while (next < texts.length && body.length + texts[next].length < maximumLength) {
      body += `,${texts[next++]}`;
    }
    yield `${body}]}`;
    if (texts[next]?.length >= maximumLength) {
      // It could only go alone, in a body that the service may refuse.
      next++;
    }
  }
}
