/*
 * Runs the document view on a test screen with a controlled clock, with PDFs made for each case.
 * Pages are recognised by reading the number drawn at a point of the screen, so the tests see what
 * a visitor would see, not just the state of the model. Most go through show, which waits for
 * loading to end, and then untilShown, which waits for a page to come to rest. They cover
 * settling, bitmaps, sizes, hiding, changed sources and failures.
 */
import { createPdf } from '../../../../dev/create-pdf';
import type { ConfigurationValues } from '../../../core/element-json/records';
import { recordLog } from '../../../testing/recorded-log';
import { listDrawnPages, readPageAt, serveBlob } from '../../../testing/test-media';
import { TestScreen } from '../../../testing/test-screen';
import type { Document } from './document';
import './document-component';

let screen: TestScreen;
const middle = { x: 150, y: 150 };
const canvases = () => screen.findAll<HTMLCanvasElement>('canvas');
const until = (condition: () => boolean) => screen.clock.until(condition, 60);
const disabledButtons = () => screen.findAll('button:disabled').map(({ className }) => className);

/** At rest, and filling the viewport from corner to corner. */
async function untilShown(page: number): Promise<void> {
  await screen.clock.settle();
  // Two opposite corners must show the same page, which fails while the strip stands between two.
  await until(() => readPageAt(1, 1) === page && readPageAt(298, 298) === page);
  await screen.clock.settle();
}

async function show(
  pdf: string,
  properties: ConfigurationValues = {},
  container = {},
): Promise<Document> {
  const source = serveBlob(pdf);
  const leaflet = await screen.show<Document>({
    type: 'Document',
    name: 'leaflet',
    properties: { source, ...properties },
    container,
  });
  // A loading state is set on failure too, so this also serves the test with a broken source.
  await until(() => leaflet.loadingState !== undefined);
  await screen.clock.settle();
  return leaflet;
}

beforeEach(() => {
  screen = TestScreen.open();
});

// Moving onwards means dragging against the reading order, to the left or upwards, hence the minus
// signs.
it.each([
  ['horizontal', (pixels: number) => ({ x: -pixels, y: 0 })],
  ['vertical', (pixels: number) => ({ x: 0, y: -pixels })],
])(
  'in the %s style settles on the nearest page, far into a long document too',
  async (style, onwards) => {
    const leaflet = await show(createPdf(90), { style });
    await untilShown(1);
    expect(disabledButtons()).toEqual(['previous']);
    leaflet.goToPage(88);
    await untilShown(88);
    // Pages are 300 pixels long. A drag of 100 is less than half and falls back to 88, 200 reaches
    // 89, 900 is stopped at the last page, and -200 goes back by one.
    for (const [pixels, page] of [
      [100, 88],
      [200, 89],
      [900, 90],
      [-200, 89],
    ]) {
      await screen.visitor.drag(middle, onwards(pixels));
      await untilShown(page);
      expect([leaflet.currentPageNumber, leaflet.isScrolling]).toEqual([page, false]);
    }
    await screen.visitor.tap(screen.find('.next'));
    await untilShown(90);
    expect(disabledButtons()).toEqual(['next']);
    // 3100 is ten pages and a third, nearest to the eleventh.
    leaflet.scrollToOffset(10 * 300 + 100);
    await untilShown(11);
  },
);

it('leaves the strip to a finger that catches it', async () => {
  const leaflet = await show(createPdf(5));
  leaflet.goToLastPage();
  // Long enough for the scrolling to have begun, but not to have ended, so that the finger catches
  // a moving strip.
  await screen.clock.advance(50);
  const finger = screen.visitor.finger();
  await finger.press(middle);
  await finger.moveBy({ x: -40, y: 0 }, 50);
  const position = screen.find('.viewport').scrollLeft;
  await screen.clock.advance(1000);
  // The finger rests for a second without letting go: the strip must neither travel on to the last
  // page nor count as at rest.
  expect([screen.find('.viewport').scrollLeft, leaflet.isScrolling]).toEqual([position, true]);
  await finger.release();
});

it('keeps at most 12 bitmaps while it is leafed through, and those nearby afterwards', async () => {
  const leaflet = await show(createPdf(40));
  for (let page = 2; page <= 20; page++) {
    leaflet.goToNextPage();
    await until(() => listDrawnPages(canvases()).includes(page + 1));
    expect(listDrawnPages(canvases()).length).toBeLessThanOrEqual(12);
  }
  expect(listDrawnPages(canvases())).toHaveLength(12);
  await screen.clock.advance(5000);
  // Page 20 keeps two neighbours on either side, but 22 was not drawn yet, as drawing reaches only
  // one page ahead.
  expect(listDrawnPages(canvases())).toEqual([18, 19, 20, 21]);
});

it('fits each page by its own format, again after a change of size', async () => {
  const leaflet = await show(
    createPdf(3, (page) => ({ width: 100, height: 200, rotation: page === 2 ? 90 : 0 })),
  );
  const sizes = () =>
    canvases()
      .map(({ width, height }) => `${width}x${height}`)
      .join(' ');
  leaflet.goToNextPage();
  await untilShown(2);
  // A page of 100 by 200 fits a square of 300 as 150 by 300, and the turned second page as 300 by
  // 150.
  await until(() => sizes() === '150x300 300x150 150x300');
  await screen.rescale(2);
  // The thumbnail covers the 100 ms until the pages are drawn at the new size.
  expect(screen.findAll('.thumbnail')).toHaveLength(1);
  await screen.clock.advance(100);
  await until(
    () => sizes() === '300x600 600x300 300x600' && screen.findAll('.thumbnail').length === 0,
  );
  expect([readPageAt(1, 1), readPageAt(598, 598)]).toEqual([2, 2]);
});

it('is laid out when it is shown, on the page and at the size that it got while hidden', async () => {
  const leaflet = await show(createPdf(5));
  const setShown = async (isShown: boolean) => {
    leaflet.container!.isShown.localValue = isShown;
    await screen.clock.advance(200);
  };
  await setShown(false);
  await screen.remakeViews(() => leaflet.goToPage(3));
  expect(canvases()).toEqual([]);
  await setShown(true);
  await untilShown(3);
  expect([canvases().length, disabledButtons()]).toEqual([5, []]);

  await setShown(false);
  leaflet.goToPage(5);
  await screen.rescale(2);
  await screen.clock.advance(1000);
  await setShown(true);
  await untilShown(5);
  // The canvas doubles with the scale, while the model's sizes stay unscaled: a viewport of 300,
  // and four further pages of 300 make 1200.
  expect([canvases()[4].height, leaflet.viewportSize, leaflet.maxScrollOffset]).toEqual([
    600, 300, 1200,
  ]);
});

it('shows the same page in its next view, and only the pages of the next source', async () => {
  const leaflet = await show(createPdf(5));
  leaflet.goToPage(4);
  await untilShown(4);
  await screen.remakeViews();
  await untilShown(4);
  leaflet.changeSource(serveBlob(createPdf(1)));
  await until(() => canvases().length === 1);
  await untilShown(1);
  expect(screen.findAll('button')).toEqual([]);
});

it('leaves a damaged page blank, and tries it ever less often', async () => {
  const log = recordLog();
  const leaflet = await show(createPdf(5));
  // Bound to its document, because it is called on its own once the method has been replaced.
  const getPage = leaflet.pdfDoc!.getPage.bind(leaflet.pdfDoc);
  leaflet.pdfDoc!.getPage = (page) =>
    page === 4 ? Promise.reject(new Error('damaged')) : getPage(page);
  const failures = () =>
    log.filter(({ args }) => String(args[0]).startsWith('Can not get 4 page')).length;
  leaflet.goToPage(4);
  await until(() => listDrawnPages(canvases()).includes(5));
  // A change of page draws just once; a change of size starts the drawing that is retried.
  await screen.rescale(1);
  await screen.clock.advance(60_000);
  // One failure comes from the change of page. The others come at 100 ms after the change of size
  // and at each doubling of that, up to 51,200 ms, which makes ten; the next would be due at
  // 102,400.
  expect(failures()).toBe(11);
  leaflet.goToPage(2);
  await untilShown(2);
  await screen.clock.advance(120_000);
  // Leaving the page has ended the retries, even over two minutes.
  expect(failures()).toBe(11);
});

it('shows a placeholder for what is no PDF', async () => {
  recordLog();
  await show('<html>Not found</html>');
  // The placeholder mentions the element by its name.
  expect(screen.find('media-error').textContent).toContain('leaflet');
});
