import type { ConfigurationValues, ElementConfiguration } from '../core/element-json/records';
import '../elements/basic/text/text-component';
import type { Layer } from '../runtime/containers/layer';
import type { PinboardContainer } from '../runtime/containers/pinboard-container';
import '../views/layer/layer-component';
import { asset, layer } from './element-records';
import { TestScreen } from './test-screen';

/** A text of 100 by 100 pixels whose middle is at 200, 200, unless its container says otherwise. */
export function card(
  container: ConfigurationValues = {},
  rest: Partial<ElementConfiguration> = {},
): ElementConfiguration {
  const box = { x: 200, y: 200, width: 100, height: 100, ...container };
  return asset('Text', rest.name ?? 'Card', { container: box, ...rest });
}

/** Draws a layer of 400 by 400 pixels. `item` is the first of its items, and `box` the container of that. */
export async function showPinboard(items: ElementConfiguration[], { scale = 1 } = {}) {
  const screen = TestScreen.open({ scale });
  const container = { width: 400, height: 400 };
  const board = await screen.show<Layer>(layer('Board', items, { container }));
  await vi.dynamicImportSettled();
  await screen.clock.settle();
  const [item] = board.visibleItems;
  screen.triggers.length = 0;
  const raised = (kind: RegExp) => screen.triggers.filter((trigger) => kind.test(trigger));
  const { visitor, clock } = screen;
  return { screen, visitor, clock, board, item, box: item.container as PinboardContainer, raised };
}
