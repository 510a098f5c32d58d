/*
 * Tests which type names the resolver knows, and what is drawn for elements whose type it does not
 * know.
 */
import type { KorvelCollection } from '../runtime/collections/korvel-collection';
import { TestScreen } from '../testing/test-screen';
import { ComponentResolverService } from './component-resolver-service';

// 'richtext' fails by its case alone. 'constructor' would be found on a plain object used as a
// table, but is not in a Map.
it.each([
  ['RichText', true],
  ['richtext', false],
  ['Experience', false],
  ['constructor', false],
])('answers for the type "%s" with %s', async (type, isKnown) => {
  expect(await ComponentResolverService.importComponentForType(type)).toBe(isKnown);
});

it('shows unknown types as a text that says so, and their items in a grid', async () => {
  await ComponentResolverService.importComponentForType('Text');
  await ComponentResolverService.importComponentForType('AssetGrid');
  const screen = TestScreen.open();
  const shelf = await screen.show<KorvelCollection>({
    type: 'Shelf',
    container: { width: 400 },
    items: ['Hologram', 'Scent'].map((type) => ({ type, container: {} })),
  });
  expect(screen.findAll('korvel-text').map((text) => text.textContent)).toEqual([
    "Asset 'Hologram' is not currently supported",
    "Asset 'Scent' is not currently supported",
  ]);
  const second = screen.viewOf(shelf.visibleItems[1]).getBoundingClientRect();
  // The x fits a centred row with a gap of 15: 150 + 15 + 150 leaves 85 of 400, and 42.5 + 150 +
  // 15 is 207.5.
  expect(second).toMatchObject({ x: 207.5, y: 75, width: 150, height: 150 });
  expect(shelf.isNextDisabled).toBe(true);

  shelf.removeSource(shelf.visibleItems[0]);
  await screen.clock.settle();
  expect(screen.findAll('korvel-text')).toHaveLength(1);
});
