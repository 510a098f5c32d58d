/*
 * Takes the service through one life: a report before any client, two clients, a signed-in user
 * and a sign-out. The service keeps its client at module level, so these steps build on each other
 * and their order counts.
 */
import { useDevice } from '../../testing/stand-ins/device';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { AccountSource } from '../cloud/account-source';
import type { AccountInfo } from '../cloud/cloud-records';
import { CrashReportService, type CrashReportClient } from './crash-report-service';

it('reports through its first client, with the device and whoever is signed in', async () => {
  const client = {
    setTags: vi.fn(),
    setUser: vi.fn(),
    clearUser: vi.fn(),
    captureException: vi.fn(),
    captureMessage: vi.fn(),
  } satisfies CrashReportClient;
  let account: AccountInfo | null = { userId: 'ann', userMail: 'ann@korvel.example' };
  AccountSource.query = async () => account;
  useDevice();
  setPageAddress('?env=dev');
  const failure = new Error('broken');

  // No client is there yet, so this error must be missing from the calls checked below.
  CrashReportService.notify(new Error('too early'));
  CrashReportService.initialize(client);
  // This client would fail the test if the later report reached it.
  CrashReportService.initialize({ ...client, captureException: () => expect.unreachable() });
  CrashReportService.notify(failure);
  CrashReportService.sendMessage('Hello');

  expect(client.captureException.mock.calls).toEqual([[failure, 'error']]);
  expect(client.captureMessage.mock.calls).toEqual([['Hello', 'info']]);
  // `initialize` doesn't wait for its look-ups, hence the polling.
  await expect
    .poll(() => client.setUser)
    .toHaveBeenCalledWith({ id: 'ann', email: 'ann@korvel.example' });
  await expect
    .poll(() => client.setTags)
    .toHaveBeenCalledWith(expect.objectContaining({ env: 'dev' }));

  account = null;
  AccountSource.changes.deliver();
  await expect.poll(() => client.clearUser).toHaveBeenCalledOnce();

  // The account source is shared, so the query set here must not outlast the test.
  AccountSource.query = undefined;
  AccountSource.changes.clear();
});
