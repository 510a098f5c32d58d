/*
 * Replaces focus and visibility with mocks, fires the window's events by hand and records what one
 * listener hears. The first entry comes from adding the listener, the others from changed mocks.
 * Once it is removed, a further event must not lengthen the record.
 */
import { PageStatusService, type PageStatus } from './page-status-service';

it('tells when the page loses the focus and when it is hidden', () => {
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible');
  const heard: PageStatus[] = [];
  const listener = (status: PageStatus) => heard.push(status);
  PageStatusService.addListenerToStatusChanges(listener);

  hasFocus.mockReturnValue(false);
  window.dispatchEvent(new Event('blur'));
  // Nothing has changed since the blur, so this event must not add a second `passive`.
  window.dispatchEvent(new Event('pageshow'));
  visibility.mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));

  expect(heard).toEqual(['active', 'passive', 'hidden']);
  expect(PageStatusService.status).toBe('hidden');

  PageStatusService.removeListenerFromStatusChanges(listener);
  vi.restoreAllMocks();
  window.dispatchEvent(new Event('focus'));
  expect(heard).toHaveLength(3);
});
