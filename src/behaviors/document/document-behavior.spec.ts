/*
 * Exercises DocumentBehavior through a small element class, first with pdf.js at work and then
 * with PdfRenderer.load replaced by a mock. The mock records every load in `loads`, in the order
 * of the calls, and a test settles it by its index, so overlapping, failing and late loads can be
 * played out step by step. The element class does not load by itself: a test sets the source and
 * then calls getPdfDoc. The autoscroll tests advance the clock of the stage, which is opened anew
 * for each test, and read the current page at fixed times.
 */
import { createPdf, pageColor } from '../../../dev/create-pdf';
import { Asset } from '../../core/declaration/asset';
import type { ConfigurationValues } from '../../core/element-json/records';
import { arrivedFiles } from '../../core/resources/arrived-files';
import { VisualAssetContainer } from '../../runtime/containers/visual-asset-container';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { recordLog } from '../../testing/recorded-log';
import { serve } from '../../testing/served-value';
import { finishTasks } from '../../testing/test-clock';
import { TestSlideShow } from '../../testing/types/test-slide-show';
import { TestStage } from '../../testing/test-stage';
import { actor } from '../../testing/test-visit';
import { DocumentBehavior } from './document-behavior';
import { type PdfDocument, PdfRenderer } from './pdf-renderer';

/**
 * Merged with the class below, so that its type has the members that the behavior brings without
 * inheritance.
 */
interface Leaflet extends DocumentBehavior {}
@Asset({ name: 'TestLeaflet', behaviors: [DocumentBehavior] })
class Leaflet extends KorvelElement {
  static override readonly className: string = 'Leaflet';

  /**
   * A book goes from page 1 to 3 and then to 5. A step past the end is ignored by goToPage, and
   * the unchanged page number is how the autoscroll notices that it can't go on.
   */
  goToNextPage(): void {
    this.goToPage(this.currentPageNumber + (this.isBook ? 2 : 1));
  }

  goToPreviousPage(): void {
    this.goToPage(this.currentPageNumber - 1);
  }

  override dispose(): void {
    // The behavior leaves this call to its class. Without it a planned retry, a page report or the
    // wait for a missing file would outlive the element.
    this.disposeDocument();
    super.dispose();
  }
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

function add(properties: ConfigurationValues): Promise<Leaflet> {
  return stage.add<Leaflet>({ type: 'TestLeaflet', name: 'leaflet', properties, container: {} });
}

describe('with the real renderer', () => {
  async function open(content: string): Promise<Leaflet> {
    const source = URL.createObjectURL(new Blob([content]));
    onTestFinished(() => {
      URL.revokeObjectURL(source);
    });
    const leaflet = await add({ source });
    // Resolves once the load has its outcome, so the loading state can be read right away, be it
    // Loaded or Failed.
    await leaflet.getPdfDoc();
    return leaflet;
  }

  it('opens a PDF in the shipped worker, and gives both up when it goes', async () => {
    const terminate = vi.spyOn(Worker.prototype, 'terminate');
    onTestFinished(() => {
      terminate.mockRestore();
    });
    const leaflet = await open(createPdf(3, () => ({ width: 200, height: 100 })));
    expect(leaflet).toMatchObject({
      loadingState: 'Loaded',
      totalPageNumber: 3,
      currentPageNumber: 1,
    });
    // Opening on page 1 is no move: the setter raises nothing while there is no former page
    // number.
    expect(stage.triggers).toEqual([]);

    const page = await leaflet.pdfDoc!.getPage(3);
    const scale = leaflet.computeScale(page, 50, 50);
    // The smaller of 50 / 200 and 50 / 100. The picture is then 50 by 25, so the pixel read at 9,
    // 9 lies within it.
    expect(scale).toBe(0.25);
    const canvas = document.createElement('canvas');
    const viewport = page.getViewport({ scale });
    await page.render({ canvas, viewport, intent: 'print' }).promise;
    expect([...canvas.getContext('2d')!.getImageData(9, 9, 1, 1).data]).toEqual([
      ...pageColor(3),
      255,
    ]);

    // The library gives up a worker that can't start, and works in the page.
    expect(terminate).not.toHaveBeenCalled();
    await stage.remove(leaflet);
    // disposeDocument starts the clean-up without waiting for it, so the worker may end some time
    // after the removal.
    await stage.clock.until(() => terminate.mock.calls.length === 1);
  });

  it('fails on what is no PDF', async () => {
    const log = recordLog();
    expect((await open('<html>Not found</html>')).loadingState).toBe('Failed');
    expect(log.map(({ args }) => args[0])).toContain("Fail to load the document of 'leaflet'.");
  });
});

describe('with a renderer that the test answers for', () => {
  // One call of PdfRenderer.load, open until the test answers it. Both answers wait for the tasks
  // to finish, so the loader has reacted when they resolve.
  interface Load {
    url: string;
    succeed(numPages: number): Promise<void>;
    fail(message: string): Promise<void>;
  }
  let loads: Load[];
  let destruction: Promise<void>;

  beforeEach(() => {
    loads = [];
    destruction = Promise.resolve();
    const load = vi.spyOn(PdfRenderer, 'load').mockImplementation((url) => ({
      promise: new Promise((resolve, reject) => {
        loads.push({
          url,
          succeed: (numPages) => (resolve({ numPages } as PdfDocument), finishTasks()),
          fail: (message) => (reject(new Error(message)), finishTasks()),
        });
      }),
      // Looked up at the time of the call, so a test can put a pending promise in its place.
      // Destroying does not settle the load, which lets a replaced one still answer late.
      destroy: () => destruction,
    }));
    onTestFinished(() => {
      load.mockRestore();
    });
  });

  async function request(leaflet: Leaflet, source: string): Promise<void> {
    leaflet.source = source;
    // Not awaited, because the load ends only when the test answers it. Finishing the tasks takes
    // the loader through its clean-up to the call of PdfRenderer.load.
    void leaflet.getPdfDoc();
    await finishTasks();
  }

  async function open(pageCount: number, properties: ConfigurationValues = {}): Promise<Leaflet> {
    const leaflet = await add(properties);
    await request(leaflet, 'leaflet.pdf');
    await loads[0].succeed(pageCount);
    return leaflet;
  }

  // The order of the triggers counts. A book from 3 to 5 tells of the left page 4 and then of 5,
  // hence PageChanged twice. From 3 to 1 it tells of the first page before the step back, since
  // the step of two is checked later, and page 1 has no left page.
  it.each([
    [1, 2, false, 'MovedToNextPage PageChanged'],
    [2, 1, false, 'MovedToPreviousPage MovedToFirstPage PageChanged'],
    [9, 10, false, 'MovedToNextPage MovedToLastPage PageChanged'],
    [3, 5, false, 'PageChanged'],
    [3, 5, true, 'MovedToNextPage PageChanged PageChanged'],
    [3, 1, true, 'MovedToFirstPage MovedToPreviousPage PageChanged'],
    [3, 11, false, ''],
    [3, 0, false, ''],
  ])('from page %i to %i of ten, as a book %s, tells "%s"', async (from, to, isBook, tells) => {
    const leaflet = await open(10, { isBook });
    leaflet.goToPage(from);
    // Drops what the move to the starting page has raised.
    stage.triggers.length = 0;
    leaflet.goToPage(to);
    expect(stage.triggers.join(' ').replaceAll('leaflet: ', '')).toBe(tells);
    expect(leaflet.currentPageNumber).toBe(tells ? to : from);
  });

  it('tells of the last page also where a web service names it', async () => {
    const leaflet = await open(10);
    stage.triggers.length = 0;
    // Goes past goToPage straight to the setter, which has to turn the text into a number:
    // compared strictly, '10' would not equal the total of 10.
    leaflet.currentPageNumber = serve('10');
    expect(stage.triggers).toEqual(['leaflet: MovedToLastPage', 'leaflet: PageChanged']);
  });

  it('is empty without a source', async () => {
    recordLog();
    const leaflet = await open(10);
    await request(leaflet, '');
    expect(leaflet).toMatchObject({
      loadingState: 'Empty',
      pdfDoc: null,
      totalPageNumber: 0,
      currentPageNumber: 1,
    });
  });

  it('tries an interrupted load again, until it is disposed', async () => {
    const leaflet = await add({});
    await request(leaflet, 'leaflet.pdf');
    await loads[0].fail('Worker was destroyed');
    // Exactly the delay after which the loader tries again, so the second load exists from here
    // on.
    await stage.clock.advance(1000);
    await loads[1].fail('Worker was destroyed');
    // An interruption is not reported as a failure, so the state is as it was before the first
    // load.
    expect(leaflet.loadingState).toBeUndefined();
    await stage.remove(leaflet);
    expect(stage.clock.waitingTimers).toBe(0);
  });

  it('loads a missing file again once a download has brought it', async () => {
    const leaflet = await add({});
    await request(leaflet, 'late.pdf');
    await loads[0].fail('Not found');
    arrivedFiles.deliver('late.pdf');
    await finishTasks();
    await loads[1].succeed(3);
    // The load that followed the first delivery has ended the wait, so this one must start
    // nothing. The count of three loads below confirms it.
    arrivedFiles.deliver('late.pdf');
    expect(leaflet).toMatchObject({ loadingState: 'Loaded', totalPageNumber: 3 });

    await request(leaflet, 'never.pdf');
    await loads[2].fail('Not found');
    await stage.remove(leaflet);
    // The removal has to withdraw the wait for the file that never came, as the registry is shared
    // by all elements.
    expect([loads.length, arrivedFiles.size]).toEqual([3, 0]);
  });

  it('takes no notice of loads that were replaced', async () => {
    const leaflet = await add({});
    for (const source of ['first.pdf', 'second.pdf', 'third.pdf']) {
      await request(leaflet, source);
    }
    await loads[2].succeed(3);
    // Both answers belong to earlier requests. Neither the failure nor the 2 pages may replace the
    // 3 pages of the last one.
    await loads[0].fail('Not found');
    await loads[1].succeed(2);
    expect(leaflet).toMatchObject({ loadingState: 'Loaded', totalPageNumber: 3 });
  });

  it('loads, once, the source that came while it cleaned up after a failure', async () => {
    const leaflet = await add({});
    let endDestruction!: () => void;
    // Keeps the clean-up after the failure open, so that both following requests wait for the same
    // one. When it ends, only the last request is still wanted.
    destruction = new Promise((resolve) => (endDestruction = resolve));
    await request(leaflet, 'first.pdf');
    await loads[0].fail('Not found');
    await request(leaflet, 'second.pdf');
    await request(leaflet, 'third.pdf');
    endDestruction();
    await finishTasks();
    expect(loads.map(({ url }) => url)).toEqual(['first.pdf', 'third.pdf']);
  });

  describe('turned by its autoscroll', () => {
    const autoscroll = { autoscroll: true, autoscrollFirstTimeDelay: 5 };

    /** The page in the middle of each of the next display times. */
    async function watch(leaflet: Leaflet, count: number): Promise<string> {
      const pages = [];
      // Half a display time, so that each sample is taken well away from a turn. The samples
      // follow at 7.5 s, 12.5 s and so on, and the first one already shows the page after the
      // first turn.
      await stage.clock.advance(2500);
      while (pages.length < count) {
        await stage.clock.advance(5000);
        pages.push(leaflet.currentPageNumber);
      }
      return pages.join('');
    }

    // Each digit is one sample of a document of 4 pages. By default the last page stays, a maximum
    // of 3 ends it there, Reverse goes back from 4 by single pages, and JumpToStart follows 4 with
    // 1.
    it.each([
      [{}, '234444'],
      [{ autoscrollMaxPage: 3 }, '233333'],
      [{ autoscrollEndBehavior: 'Reverse' }, '234321'],
      [{ autoscrollEndBehavior: 'JumpToStart' }, '234123'],
    ])('with %j shows the pages %s', async (properties, pages) => {
      expect(await watch(await open(4, { ...autoscroll, ...properties }), 6)).toBe(pages);
    });

    it('ends a book at the spread that shows its last page for the autoscroll', async () => {
      // The steps lead from 1 to 3 and 5. Page 4 is never the current one, but it is the left page
      // beside 5, so the autoscroll must end there.
      const book = await open(9, { ...autoscroll, isBook: true, autoscrollMaxPage: 4 });
      expect(await watch(book, 4)).toBe('3555');
    });

    it('does not stop in the middle when the reader has turned back from the end', async () => {
      const leaflet = await open(4, autoscroll);
      leaflet.goToLastPage();
      // Has to revoke the end that the line before has announced; otherwise the autoscroll would
      // rest on page 2 or 3.
      leaflet.goToPage(2);
      expect(await watch(leaflet, 3)).toBe('344');
    });

    it('turns around when it is started on the last page', async () => {
      const leaflet = await open(4, { autoscrollEndBehavior: 'Reverse' });
      leaflet.goToLastPage();
      // Started on page 4, the autoscroll first tries page 5, which goToPage refuses. Only then
      // does it learn of the limit, so 4 is seen twice before 3 and 2.
      leaflet.toggleAutoscroll();
      expect(await watch(leaflet, 4)).toBe('4432');
    });

    it('begins when its document comes late', async () => {
      recordLog();
      const leaflet = await add(autoscroll);
      await request(leaflet, '');
      await stage.clock.advance(60_000);
      await request(leaflet, 'leaflet.pdf');
      // Still the first entry, as a request without a source never reaches PdfRenderer.load.
      await loads[0].succeed(4);
      expect(await watch(leaflet, 2)).toBe('23');
    });

    it('goes on when a single page is replaced by a longer document', async () => {
      const leaflet = await open(1, { ...autoscroll, autoscrollEndBehavior: 'JumpToStart' });
      await stage.clock.advance(60_000);
      await request(leaflet, 'longer.pdf');
      // The page number is 1 before and after, so the setter returns early. The autoscroll goes on
      // because showDocument notifies it in any case.
      await loads[1].succeed(3);
      expect(await watch(leaflet, 3)).toBe('231');
    });

    it('does not hold up the collection around it when it has no pages', async () => {
      // No document is ever requested for it, so its total stays 0. At its turn it has to end its
      // part itself, or the show would wait for it forever.
      const leaflet = { type: 'TestLeaflet', properties: autoscroll, container: {} };
      const show = await stage.add<TestSlideShow>(
        {
          type: TestSlideShow.className,
          items: [leaflet, actor('next')],
          properties: { ...autoscroll, autoscrollAutoplayMediaTypes: ['TestLeaflet'] },
          container: {},
        },
        VisualAssetContainer,
      );
      await stage.clock.advance(7500);
      expect(show.selectedIndex).toBe(1);
      await stage.clock.advance(5000);
      expect(show.selectedIndex).toBe(2);
    });
  });
});
