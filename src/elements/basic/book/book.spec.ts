/*
 * Reads generated PDFs in the browser the way a visitor does. The book is turned by taps, strokes,
 * buttons and calls on the model, and the tests look at which page is drawn at a point on the left
 * and one on the right. They wait by the clock of the TestScreen until the expected spread is
 * open, then compare the model's page and the recorded triggers with it.
 */
import { createPdf } from '../../../../dev/create-pdf';
import type { ConfigurationValues } from '../../../core/element-json/records';
import { listDrawnPages, readPageAt, serveBlob } from '../../../testing/test-media';
import { TestScreen } from '../../../testing/test-screen';
import type { Book } from './book';
import './book-component';

let screen: TestScreen;
/**
 * The outer two points lie on the areas that turn pages, the middle one between them.
 */
const [left, middle, right] = [40, 170, 260].map((x) => ({ x, y: 100 }));
const rightToLeft = { readingDirection: 'RightToLeft' };
const until = (condition: () => boolean) => screen.clock.until(condition, 60);
const countBitmaps = () => listDrawnPages(screen.findAll<HTMLCanvasElement>('canvas')).length;
const disabledButtons = () => screen.findAll('button:disabled').map(({ className }) => className);
/**
 * Pages that are not open keep their labels in the document, so only visible ones are counted.
 */
const labels = () =>
  screen
    .findAll('.page-number')
    .filter((label) => label.checkVisibility())
    .map((label) => label.textContent);

/** Such as "2|3", or "|1" for a cover. */
async function untilOpen(spread: string): Promise<void> {
  await screen.clock.settle();
  // A side without a page adds nothing to the joined text, which makes "|1" of a cover.
  await until(() => [left, right].map(({ x, y }) => readPageAt(x, y)).join('|') === spread);
}

/**
 * The Tapped trigger has no actions; it is there so that a tap of the book shows up among the
 * recorded triggers.
 */
async function show(pageCount: number, properties: ConfigurationValues = {}): Promise<Book> {
  const book = await screen.show<Book>({
    type: 'Book',
    name: 'book',
    properties: { source: serveBlob(createPdf(pageCount)), ...properties },
    triggers: [{ trigger: 'Tapped', actions: [] }],
  });
  await until(() => countBitmaps() > 0);
  await screen.clock.settle();
  return book;
}

beforeEach(() => {
  screen = TestScreen.open();
});

// Each row lists the spreads in reading order and the page that the model holds on each of them,
// which is the higher one of the two.
describe.each([
  [4, 'LeftToRight', ['|1', '2|3', '4|'], [1, 3, 4]],
  [5, 'LeftToRight', ['|1', '2|3', '4|5'], [1, 3, 5]],
  [4, 'RightToLeft', ['1|', '3|2', '|4'], [1, 3, 4]],
  [5, 'RightToLeft', ['1|', '3|2', '5|4'], [1, 3, 5]],
])('of %i pages, %s', (count, readingDirection, spreads, pages) => {
  it.each(['sides', 'buttons'])('is read to its end and back by its %s', async (means) => {
    const book = await show(count, { readingDirection });
    // Reversing changes the array itself, so each call is given one of its own.
    const order = <T>(pair: T[]) => (book.isRightToLeft ? pair.reverse() : pair);
    const buttons = order(['previous', 'next']);
    const [back, onwards] =
      means === 'sides' ? order([left, right]) : buttons.map((name) => screen.find(`.${name}`));
    await untilOpen(spreads[0]);
    // The steps are indexes into the spreads: from the cover to the end and back to the cover.
    for (const [place, step] of [
      [onwards, 1],
      [onwards, 2],
      [back, 1],
      [back, 0],
    ] as const) {
      await screen.visitor.tap(place);
      await untilOpen(spreads[step]);
      expect(book.currentPageNumber).toBe(pages[step]);
      // On the first spread only the button that leads back is disabled, on the last only the one
      // that leads onwards, and between them neither.
      expect(disabledButtons()).toEqual([[buttons[0]], [], [buttons[1]]][step]);
    }
    expect(screen.triggers).toContain('book: MovedToLastPage');
    expect(screen.triggers).not.toContain('book: Tapped');
  });
});

it('comes to rest on the last request, and then asks for no more frames', async () => {
  const book = await show(20);
  // Two calls 200 milliseconds apart and the press after them must add up to three spreads, from
  // |1 to 6|7.
  for (let press = 0; press < 2; press++) {
    book.goToNextPage();
    await screen.clock.advance(200);
  }
  const finger = screen.visitor.finger();
  await finger.press(right);
  await finger.release();
  await untilOpen('6|7');
  await screen.clock.settle();
  expect(book.currentPageNumber).toBe(7);
  // A flip that ends late must not set the model back to the page it was meant for.
  expect(screen.triggers).not.toContain('book: MovedToPreviousPage');

  await finger.press(right);
  await finger.release();
  // The request follows the press at once and must win over the flip that the press began.
  book.goToFirstPage();
  await untilOpen('|1');
  expect(book.currentPageNumber).toBe(1);
});

it('is turned by a stroke towards the spine, but not by a press that is cancelled, or one in the middle', async () => {
  const book = await show(8);
  const finger = screen.visitor.finger();
  await finger.press(right);
  await finger.cancel();
  await screen.visitor.tap(middle);
  await screen.visitor.drag(right, { x: -10, y: 100 });
  // None of the gestures so far has turned the page, but the tap in the middle has reached the
  // book as a tap.
  expect([book.currentPageNumber, screen.triggers.includes('book: Tapped')]).toEqual([1, true]);
  await screen.visitor.drag(right, { x: -200, y: 20 });
  await untilOpen('2|3');
});

it('takes no input while its container is in charge, and is tapped everywhere', async () => {
  const book = await show(4);
  // The sides no longer turn pages in this state, so the tap on the right is reported as a tap of
  // the book.
  book.containerAsAny.parentOverrideContainerContentRelation = 'ContainerFocused';
  await screen.clock.settle();
  await screen.visitor.tap(right);
  expect([book.currentPageNumber, screen.triggers.includes('book: Tapped')]).toEqual([1, true]);
});

it('keeps its page in the other direction and in its next view', async () => {
  const book = await show(9, { showPageNumbers: true });
  book.goToPage(5);
  await untilOpen('4|5');
  Object.assign(book, rightToLeft);
  await untilOpen('5|4');
  await screen.remakeViews();
  await untilOpen('5|4');
  // More than one spread here would mean that an earlier renderer had left its elements behind.
  expect([labels(), screen.findAll('.flip-spread').length]).toEqual([['5/9', '4/9'], 1]);
  // Offset 0 is the left end, where the last pages lie when reading from right to left.
  book.scrollToOffset(0);
  await untilOpen('9|8');
});

it('is laid out anew on its page when its box has got another size', async () => {
  const book = await show(9);
  book.goToPage(5);
  await untilOpen('4|5');
  const widthOfPages = () => screen.find('.flip-spread').getBoundingClientRect().width;
  const width = widthOfPages();
  // Emptied so that only triggers caused by the new size are left to look at.
  screen.triggers.length = 0;
  Object.assign(book.container!, { width: book.container!.width * 2, height: 400 });
  // Longer than the pause of 200 milliseconds after which a new size is applied.
  await screen.clock.advance(300);
  await until(() => countBitmaps() > 0);
  expect([widthOfPages() / width, book.currentPageNumber]).toEqual([expect.closeTo(2, 1), 5]);
  expect(screen.triggers.filter((trigger) => /Page/.test(trigger))).toEqual([]);
});

it('gives a single page a back, however often it is built', async () => {
  const book = await show(1, { showPageNumbers: true });
  // Builds the book a second time, after which the total must still be 2.
  await screen.remakeViews();
  await untilOpen('|1');
  expect([book.totalPageNumber, labels()]).toEqual([2, ['1/1']]);
});

it('autoscrolls from right to left, with at most 12 bitmaps, and 6 after a rest', async () => {
  const book = await show(40, rightToLeft);
  // Nine turns, from 3|2 to 19|18; the higher page stands on the left in this direction.
  for (let page = 3; page <= 19; page += 2) {
    book.autoscrollForwardOverride();
    await untilOpen(`${page}|${page - 1}`);
    expect(countBitmaps()).toBeLessThanOrEqual(12);
  }
  await screen.clock.advance(5000);
  // The open spread and the ones on both sides of it: pages 16 to 21 around page 19.
  await until(() => countBitmaps() === 6);
});
