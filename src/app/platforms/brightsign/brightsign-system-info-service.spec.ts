/*
 * Checks the wait for the network and the online events against a pretended device. `plug` holds
 * the listener that the service registers with the stubbed hotplug class, so a test attaches or
 * detaches the network by calling it. Fake timers let the ten seconds pass at once.
 */
import { vi } from 'vitest';
import { BrightSignSystemInfoService } from './brightsign-system-info-service';

let plug: (event: { attached: boolean }) => void;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('process', undefined);
  vi.stubGlobal(
    'BSDeviceInfo',
    class {
      deviceUniqueId = 'D7E8';
    },
  );
  vi.stubGlobal(
    'NetworkhotplugClass',
    class {
      addEventListener = (_type: string, listener: typeof plug) => (plug = listener);
    },
  );
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('answers after ten seconds on a device without network', async () => {
  const answer = vi.fn();
  void new BrightSignSystemInfoService().getDeviceId().then(answer);
  plug({ attached: false });
  // At 9,999 of 10,000 milliseconds the detached network still holds the answer back.
  await vi.advanceTimersByTimeAsync(9_999);
  expect(answer).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(answer).toHaveBeenCalledWith('D7E8');
});

it('is online only when both the browser and the device say so', () => {
  const service = new BrightSignSystemInfoService();
  const events: string[] = [];
  service.addOnlineListener(() => events.push('online'));
  service.addOfflineListener(() => events.push('offline'));
  // This event finds no network attached and isn't reported. The offline event after it is, as it
  // doesn't depend on the plug. Attaching the network while the browser is offline is silent
  // again.
  window.dispatchEvent(new Event('online'));
  window.dispatchEvent(new Event('offline'));
  plug({ attached: true });
  expect(events).toEqual(['offline']);
  window.dispatchEvent(new Event('online'));
  expect(events).toEqual(['offline', 'online']);
});
