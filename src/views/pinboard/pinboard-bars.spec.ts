/*
 * Checks the bars of a pinboard item by touching a card on a test pinboard and reading the page
 * afterwards. Time runs on the test clock, so fades and the hiding of the bar are stepped through
 * by advancing it. Several tests remake the views halfway, to show that pinning and exporting are
 * remembered by the container and not by its view.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ToolsBarBehavior } from '../../behaviors/items/tools-bar-behavior';
import { Asset } from '../../core/declaration/asset';
import { BUTTON_BUMPY } from '../../core/page/button-style';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { on } from '../../testing/element-records';
import { card, showPinboard } from '../../testing/test-pinboard';
import { AssetComponentBase } from '../base/asset-component-base';
import { RegisterComponent } from '../base/component-registry';

/**
 * An item with an export button. Its two export methods are mocks, so a test can count the calls
 * that the view makes.
 */
@Asset({ name: 'TestPhoto', behaviors: [ToolsBarBehavior] })
class Photo extends KorvelElement {
  static override readonly className: string = 'Photo';

  requestExport = vi.fn();
  cancelExport = vi.fn();
}

@Component({ selector: 'test-photo', template: '', changeDetection: ChangeDetectionStrategy.Eager })
class PhotoComponent extends AssetComponentBase {}
RegisterComponent({ model: Photo })(PhotoComponent);

const middle = { x: 200, y: 200 };

// Each row gives the container's settings and the labels expected after a tap, in the order of the
// page. A static item offers no close button even when it is set to show one.
it.each([
  [{ type: 'Default' }, []],
  [{ type: 'Default', showCloseButton: true }, ['Close']],
  [{ type: 'Pin' }, ['Pin']],
  [{ type: 'Pin', showCloseButton: true }, ['Pin', 'Close']],
  [{ type: 'Static', showCloseButton: true }, []],
])('offers a touched item with %j the buttons %j', async (container, labels) => {
  const { screen, visitor } = await showPinboard([card(container)]);
  expect(screen.findAll('button')).toEqual([]);
  await visitor.tap(middle);
  expect(screen.findAll('button').map((button) => button.ariaLabel)).toEqual(labels);
});

// The second release comes 3000 ms after the first. At 4900 ms after it, 7900 ms have passed since
// the first release and the bar still shows, so the second hold started the five seconds anew;
// 5100 ms after it, the bar is gone.
it('dims the bar while the item is held, and hides it five seconds after the last release', async () => {
  const { screen, visitor, clock } = await showPinboard([card({ type: 'Pin' })]);
  const opacities = () => screen.findAll('.strip').map(({ style }) => style.opacity);
  const finger = visitor.finger();
  await finger.press(middle);
  expect(opacities()).toEqual(['0.3']);
  await finger.release();
  await clock.advance(3000);
  await finger.press(screen.find('.pin'));
  await finger.moveBy({ x: 20, y: 0 }, 100);
  await finger.release();
  await clock.advance(4900);
  expect(opacities()).toEqual(['1']);
  await clock.advance(200);
  expect(opacities()).toEqual([]);
});

// The item starts at 200. The first drag takes it to 220, the second finds it pinned and changes
// nothing, and the third, after unpinning, takes it to 240.
it('holds a pinned item in place, also in a new view, until it is unpinned', async () => {
  const { screen, visitor, clock, box, raised } = await showPinboard([
    card({ type: 'Pin' }, { triggers: [on('Tapped')] }),
  ]);
  await visitor.drag(middle, { x: 20, y: 0 });
  await visitor.tap(screen.find('.pin'));
  await screen.remakeViews();
  await visitor.drag(middle, { x: 20, y: 0 });
  // Longer than the five seconds after which a bar hides: the tap that follows still finds the
  // button, so a pinned item keeps its bar.
  await clock.advance(6000);
  expect(box.x).toBe(220);

  await visitor.tap(screen.find('.pinned'));
  await visitor.drag(middle, { x: 20, y: 0 });
  expect(box.x).toBe(240);
  expect(screen.findAll('.pinned')).toEqual([]);
  // The card listens for taps, yet no Tapped is raised: pressing its pin button doesn't count as
  // tapping the item.
  expect(raised(/inned|Tapped/)).toEqual(['Card: Pinned', 'Card: Unpinned']);
});

it.each([
  ['hides a placed item', false, 1],
  ['removes an opened item', true, 0],
])('%s when it has faded', async (_, detached, itemsLeft) => {
  const { screen, visitor, clock, board, item, box } = await showPinboard([
    card({ showCloseButton: true }),
  ]);
  item.detached = detached;
  const view = screen.viewOf(item);
  await visitor.tap(middle);
  screen.find('.close').click();
  // Halfway through the fade of half a second the item already counts as closed, but is still
  // seen. The next 400 ms go past the end.
  await clock.advance(250);
  expect([item.closed, view.checkVisibility()]).toEqual([true, true]);
  expect(box.appliedOpacity).toBeLessThan(0.9);
  await clock.advance(400);
  expect([view.checkVisibility(), board.visibleItems.length]).toEqual([false, itemsLeft]);
});

// The failed animation must not leave the opened item behind, as its removal comes after the
// hiding.
it('removes an opened item whose hiding fails', async () => {
  const { screen, visitor, board, item, box } = await showPinboard([
    card({ showCloseButton: true }),
  ]);
  item.detached = true;
  vi.spyOn(box, 'hide').mockRejectedValue(new Error('No animation'));
  await visitor.tap(middle);
  await visitor.tap(screen.find('.close'));
  expect(board.visibleItems).toEqual([]);
});

it('exports by its button, and follows the sharing queue', async () => {
  const { screen, visitor, clock, item, box } = await showPinboard([
    card({ type: 'Static' }, { type: 'TestPhoto' }),
  ]);
  const { requestExport, cancelExport } = Object.assign(item as Photo, { showExportButton: true });
  // The bars are imported only when a view first shows one. The first settling lets the view ask
  // for them, and the second draws them once the import is done.
  await clock.settle();
  await vi.dynamicImportSettled();
  await clock.settle();
  await visitor.tap(screen.find('.export'));
  // Stands for the answer of the sharing queue. The new view has to read it from the container,
  // otherwise the next tap would request a second export and not cancel the first.
  box.exported = true;
  await screen.remakeViews();
  await visitor.tap(screen.find('.exported'));
  expect([requestExport.mock.calls, cancelExport.mock.calls]).toEqual([[[]], [[]]]);
  expect(screen.findAll('.exported')).toEqual([]);
});

it("gives the item's own look to its bar alone, for as long as it has one", async () => {
  // The colour has its alpha first, so it comes out as opaque red. A radius of 0 is a real value
  // here and must give square corners, and the spaces and brackets of the file name must be
  // escaped to work within a CSS address.
  const look = {
    displayButtonsFillColor: '#FFFF0000',
    displayButtonsRadius: 0,
    displayButtonsFlat: false,
    closeButtonIcon: 'data:,close (1).svg',
  };
  const { screen, visitor, clock, box } = await showPinboard([
    card({ showCloseButton: true, ...look }),
  ]);
  screen.page.style.setProperty('--display-buttons-fill-color', 'blue');
  await visitor.tap(middle);
  const button = getComputedStyle(screen.find('.close'));
  expect([button.backgroundColor, button.borderRadius]).toEqual(['rgb(255, 0, 0)', '0px']);
  expect(button.backgroundImage).toContain('close%20%281%29.svg');
  expect(button.getPropertyValue('--display-buttons-flat')).toBe(BUTTON_BUMPY);

  // Without a colour of its own the button falls back to the blue of the page. The computed style
  // is live, so the same object shows the new colour.
  box.displayButtonsFillColor = null;
  await clock.settle();
  expect(button.backgroundColor).toBe('rgb(0, 0, 255)');
});
