import type { StorageTokenResult } from '../core/cloud/cloud-records';
import { ErrorCode } from '../core/errors/error-code';
import { ResourceService } from '../core/resources/resource-service';
import { TestClock } from '../testing/test-clock';
import { ExperienceCredentials } from './experience-credentials';

const minute = 60_000;
const file = 'https://storage.test/e1/a.png';

function start(life: number) {
  const clock = TestClock.install();
  const request = vi.fn(async (): Promise<StorageTokenResult> => ({
    ok: true,
    tokens: { Signature: `s${request.mock.calls.length}` },
    tokensExpiration: new Date(Date.now() + life),
    experienceDomain: 'https://storage.test',
  }));
  const credentials: ExperienceCredentials = new ExperienceCredentials(request);
  onTestFinished(() => credentials.clear());
  return { clock, request, credentials };
}

it('signs with fresh credentials a minute before the old ones expire, until the account goes', async () => {
  const { clock, credentials } = start(10 * minute);
  expect(await credentials.update('e1', true)).toBe('https://storage.test/e1');
  await clock.advance(9 * minute - 1);
  expect(ResourceService.signUrl(file)).toBe(`${file}?Signature=s1`);
  await clock.advance(1);
  expect(ResourceService.signUrl(file)).toBe(`${file}?Signature=s2`);
  credentials.clear();
  expect([ResourceService.signUrl(file), clock.waitingTimers]).toEqual([file, 0]);
});

it('leaves no timer when it is stopped during a request', async () => {
  const { clock, credentials } = start(10 * minute);
  const update = credentials.update('e1', true);
  credentials.stopRefresh('e1');
  await update;
  expect(clock.waitingTimers).toBe(0);
});

it('keeps no signature that comes after the account has gone', async () => {
  const { credentials } = start(10 * minute);
  const update = credentials.update('e1', false);
  credentials.clear();
  await update;
  expect(ResourceService.signUrl(file)).toBe(file);
});

it('doesn’t flood the cloud when the device’s clock is ahead', async () => {
  const { clock, request, credentials } = start(-60 * minute);
  await credentials.update('e1', true);
  await clock.advance(0);
  expect(request).toHaveBeenCalledTimes(2);
  await clock.advance(minute);
  expect(request).toHaveBeenCalledTimes(8);
});

it('fails with its own code around the server’s status', async () => {
  const { request, credentials } = start(minute);
  request.mockResolvedValue({ ok: false, code: 403 });
  await expect(credentials.update('e1', true)).rejects.toMatchObject({
    code: ErrorCode.ExperienceGetCredentialsFailed_20411,
    innerError: { code: 403 },
  });
});
