/*
 * Checks two collections against the browser's real layout: that animating their width raises no
 * error, and that their scroll position outlives a removal from the page. `showCollection` builds
 * the same four items for both. The tests alternate between settling the test's clock and waiting
 * for real frames, as both drive the views.
 */
import '../../basic/text/text-component';
import '../asset-grid/asset-grid-component';
import '../scroll/scroll-component';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { TestScreen } from '../../../testing/test-screen';

/**
 * Taken when the module loads, before a `TestScreen` opens, so it stays the browser's own function
 * even if the global is replaced later.
 */
const paint = requestAnimationFrame;

/** The browser tells of sizes by its own frames, not by those of the test's clock. */
const waitForPaint = () => new Promise<void>((resolve) => paint(() => paint(() => resolve())));

async function showCollection(type: string) {
  const screen = TestScreen.open();
  const collection = await screen.show<KorvelElement>({
    type,
    container: { width: 400, height: 200 },
    properties: { itemWidth: 300, itemHeight: 190, softMoveSpeed: 0 },
    items: [0, 1, 2, 3].map((index) => ({
      type: 'Text',
      container: { x: 300 * index, width: 300, height: 190 },
    })),
  });
  // Four items of 300 are wider than the 400 of the container, so there is room to scroll to 250.
  return { screen, container: collection.container!, viewport: screen.find('.viewport') };
}

describe.each(['AssetGrid', 'ScrollableGroupCollection'])('%s', (type) => {
  it('causes no error while its size is animated', async () => {
    const { screen, container } = await showCollection(type);
    const failures: string[] = [];
    // Errors in browser callbacks reach the window as events and would not reject the awaited
    // promises, so they are gathered here.
    const note = ({ message }: ErrorEvent) => failures.push(message);
    addEventListener('error', note);
    for (const width of [410, 420, 430]) {
      container.width = width;
      await screen.clock.settle();
      // The next step of the animation has come before the browser tells of this one.
      container.width = width + 5;
      await waitForPaint();
    }
    removeEventListener('error', note);
    expect(failures).toEqual([]);
  });

  it('is where it was after its node was moved', async () => {
    const { screen, viewport } = await showCollection(type);
    viewport.scrollLeft = 250;
    await waitForPaint();
    await screen.clock.settle();
    const host = viewport.parentElement!;
    const place = host.parentElement!;
    host.remove();
    // Real frames pass while the node is detached, so the browser handles the removal by itself
    // and not together with the return. A detached element loses its scroll offset.
    await waitForPaint();
    place.append(host);
    await waitForPaint();
    await screen.clock.settle();
    expect(viewport.scrollLeft).toBe(250);
  });
});
