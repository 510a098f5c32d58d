/*
 * Tests the HTML frame against a real iframe document: links, taps, scripts and keyboard requests.
 * `open` shows the element and returns `load`, which waits for the document and must be called
 * again after the views are remade, because a new view brings a new frame.
 */
import { EKeyboardRequest } from '../../../runtime/experience/virtual-keyboard';
import { TestScreen } from '../../../testing/test-screen';
import type { HTMLModel } from './html-frame';
import './html-frame-component';

async function open(html: string, properties = {}) {
  const screen = TestScreen.open({ scale: 0.5 });
  const element = await screen.show<HTMLModel>({
    type: 'HTML5Greybox',
    properties: { html, ...properties },
  });
  // Requests are recorded here and go no further, so the keyboard test can read them back.
  const requests = vi.spyOn(element, 'requestToParents').mockImplementation(() => undefined);
  const load = async () => {
    // Longer than the view's rebuild delay of 150 ms, so the source document has been set by then.
    await screen.clock.advance(200);
    const frame = screen.find<HTMLIFrameElement>('iframe');
    await screen.clock.until(() => {
      const content = frame.contentDocument;
      // A new iframe starts with a blank document that may already be complete; the URL check
      // keeps it from being taken for the real one.
      return content?.URL === 'about:srcdoc' && content.readyState === 'complete';
    });
    await screen.clock.settle();
    return frame.contentDocument!;
  };
  return { screen, element, requests, load };
}

it('takes over links and taps in every view, also where no script may run', async () => {
  const html = '<a href="/menu">Menu</a><p>Text</p><script>document.title = "ran"</script>';
  const { screen, element, load } = await open(html, { allowScripts: false });
  await load();
  await screen.remakeViews();
  const content = await load();
  const [linkClicked, tapped] = [
    vi.spyOn(element, 'raiseLinkClicked'),
    vi.spyOn(element, 'raiseTap'),
  ];
  const click = { bubbles: true, cancelable: true, clientX: 100, clientY: 40 };
  // `dispatchEvent` returns false when a cancelable event had its default prevented, which here
  // means that the link did not navigate.
  expect(content.querySelector('a')!.dispatchEvent(new MouseEvent('click', click))).toBe(false);
  content.querySelector('p')!.dispatchEvent(new MouseEvent('click', click));
  expect(linkClicked.mock.calls).toEqual([[`${location.origin}/menu`]]);
  // Arguments 6 and 7 of `raiseTap` hold the position. The single entry belongs to the paragraph;
  // the link adds none.
  expect(tapped.mock.calls.map((tap) => tap.slice(6, 8))).toEqual([[100, 40]]);
  expect(content.title).toBe('');
});

it('asks for the keyboard only for typed text, and keeps those keys from the scene', async () => {
  const { screen, requests, load } = await open(
    '<input type="checkbox"><input type="submit"><input readonly><input id="name" autofocus>',
  );
  const content = await load();
  const keys: string[] = [];
  screen.page.onkeydown = ({ key, shiftKey }) => keys.push(`${key} ${shiftKey}`);
  for (const [index, field] of [...content.querySelectorAll('input')].entries()) {
    field.focus();
    field.dispatchEvent(
      new KeyboardEvent('keydown', { key: `${index}`, shiftKey: true, bubbles: true }),
    );
    field.click();
  }
  // The checkbox and the submit button, 0 and 1, let their keys through. The read-only field and
  // the text field, 2 and 3, keep theirs.
  expect(keys).toEqual(['0 true', '1 true']);
  await screen.remakeViews();
  const shown = requests.mock.calls.filter(([request]) => request === EKeyboardRequest.Show);
  // A set, because the same field may ask more than once through focus and click.
  expect(new Set(shown.map(([, args]) => (args as { requestor: Element }).requestor.id))).toEqual(
    new Set(['name']),
  );
  // Remaking the views takes away the field being edited, so the last request has to hide the
  // keyboard.
  expect(requests).toHaveBeenLastCalledWith(EKeyboardRequest.Hide);
});
