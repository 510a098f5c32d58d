/*
 * Checks that five collection types still autoscroll when their data is refreshed faster than they
 * change items. Each type is mounted with 30 items, refilled sixteen times on the clock of the
 * `TestScreen`, and then judged by its position.
 */
import '../../basic/text/text-component';
import '../asset-flow/asset-flow-component';
import '../asset-grid/asset-grid-component';
import '../carousel/carousel-component';
import '../ken-burns/ken-burns-component';
import '../swap/swap-component';
import type { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import { PinboardContainer } from '../../../runtime/containers/pinboard-container';
import { collectionOf, quickAutoscroll, refill } from '../../../testing/named-items';
import { TestScreen } from '../../../testing/test-screen';
import { ElementContainerComponent } from '../../../views/base/element-container-component';

it.each(['AssetGrid', 'AssetFlow', 'Carousel', 'Swap', 'Ken Burns Effect'])(
  'moves a %s on whose data is refreshed more often than its items change',
  async (type) => {
    const screen = TestScreen.open();
    const properties = { ...quickAutoscroll, displayDuration: 1.5, transitionDuration: 0.5 };
    const element = await screen.stage.add<KorvelCollection>(
      collectionOf(type, 30, properties),
      PinboardContainer,
    );
    screen.mount(ElementContainerComponent, { element });
    // The refreshes span 8 s, more than five displays of 1.5 s, and one comes every 500 ms, so no
    // display passes without a refresh.
    for (let refresh = 0; refresh < 16; refresh++) {
      await screen.clock.advance(500);
      refill(element, 30);
    }
    // The grid moves by an offset, the other types by an index, so each needs its own property and
    // limit.
    const position = type === 'AssetGrid' ? 'scrollOffset' : 'currentPointedIndex';
    expect(Reflect.get(element, position)).toBeGreaterThan(type === 'AssetGrid' ? 660 : 2);
  },
);
