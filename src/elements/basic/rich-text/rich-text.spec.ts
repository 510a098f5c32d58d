/*
 * Checks how rich text is laid out, cleaned and kept apart from the rest of the page. Each test
 * opens its own screen, shows markup and reads the resulting DOM.
 */
import { TestScreen } from '../../../testing/test-screen';
import type { RichText } from './rich-text';
import './rich-text-component';

it('shows its markup at the display scale, and replaces all of it, also in a new view', async () => {
  const screen = TestScreen.open({ scale: 0.5 });
  const text = await screen.show<RichText>({ type: 'RichText' });
  expect([text.text, screen.page.textContent]).toEqual(['', '']);

  text.text = '<p style="height: 40px">First</p>';
  await screen.clock.settle();
  // The box is laid out at design size and then scaled by a transform, which this measurement
  // includes: the height of 40 becomes 20 at scale 0.5.
  expect(screen.find('p').getBoundingClientRect()).toMatchObject({ width: 150, height: 20 });
  await screen.remakeViews();
  expect(screen.page.textContent).toBe('First');
  text.text = '';
  await screen.clock.settle();
  expect(screen.find('.container').innerHTML).toBe('');
});

it('runs nothing of the markup, and opens its links in another window', async () => {
  const screen = TestScreen.open();
  const text = `<b onclick="steal()">Bold</b><script>steal()</script>
    <a href="javascript:steal()">Bad</a><a href="https://example.com/">Good</a>`;
  await screen.show({ type: 'RichText', properties: { text } });
  expect(screen.page.innerHTML).not.toContain('steal');
  expect(screen.find<HTMLAnchorElement>('a[href]').target).toBe('_blank');
});

it('applies its style rules to itself alone', async () => {
  const screen = TestScreen.open();
  // The stray brace would close a block that was merely wrapped around the rules, and let the
  // later ones out to the page.
  const text =
    '<p>Own</p><style>p { opacity: 0.5 } } p, body { opacity: 0.5 } body { opacity: 0 }</style>';
  await screen.show({ type: 'RichText', properties: { text: '<p>Other</p>' } });
  await screen.show({ type: 'RichText', properties: { text } });
  // A search of the document does not enter shadow trees, so `screen.find('p')` below gets the
  // paragraph of the other text.
  const own = screen.find('.container > div').shadowRoot!.querySelector('p')!;
  const opacities = [own, screen.find('p'), document.body].map(
    (node) => getComputedStyle(node).opacity,
  );
  expect(opacities).toEqual(['0.5', '1', '1']);
});
