import { vi } from 'vitest';
import { MobileInAppBrowserService } from './mobile-in-app-browser-service';

class ShellBrowser extends EventTarget {
  readonly executeScript = vi.fn();
  readonly close = vi.fn();

  tell(type: string, data?: object): void {
    this.dispatchEvent(new MessageEvent(type, { data }));
  }
}

function openTwo() {
  const browsers = [new ShellBrowser(), new ShellBrowser()];
  const waiting = [...browsers];
  vi.stubGlobal('cordova', { InAppBrowser: { open: () => waiting.shift() } });
  const activityDetected = vi.fn();
  const service = new MobileInAppBrowserService();
  browsers.forEach(() => service.open({ container: { activityDetected } }, 'https://example.com'));
  return { service, browsers, activityDetected };
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('keeps the second browser when the first one exits', () => {
  const { service, browsers, activityDetected } = openTwo();
  const [first, second] = browsers;
  first.tell('exit');
  first.tell('message', { type: 'click' });
  second.tell('message', {});
  second.tell('message', { type: 'click' });
  expect(activityDetected).toHaveBeenCalledOnce();
  service.close();
  expect(second.close).toHaveBeenCalledOnce();
});

it('runs no error page in place of the bridge', async () => {
  vi.stubGlobal('fetch', async () => new Response('Not found', { status: 404 }));
  const report = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const [browser] = openTwo().browsers;
  browser.tell('loadstop');
  await expect.poll(() => report).toHaveBeenCalledOnce();
  expect(browser.executeScript).not.toHaveBeenCalled();
});
