/*
 * Checks that five collection types go on autoscrolling in spite of two kinds of interruption:
 * data that is refreshed again and again, and a scene that is left and entered again. Both tests
 * share `timing` and move time with the clock of their `TestScreen`. The first mounts a single
 * collection and looks at its final position; the second builds an experience of two scenes and
 * leaves the checking to `expectAutoscrollRounds`.
 */
import '../../basic/text/text-component';
import '../asset-flow/asset-flow-component';
import '../asset-grid/asset-grid-component';
import '../carousel/carousel-component';
import '../ken-burns/ken-burns-component';
import '../swap/swap-component';
import { IdentifiableService } from '../../../core/declaration/identifiable-service';
import type { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import { PinboardContainer } from '../../../runtime/containers/pinboard-container';
import type { Experience } from '../../../runtime/experience/experience';
import { expectAutoscrollRounds } from '../../../testing/autoscroll-rounds';
import { experience, scene } from '../../../testing/element-records';
import { collectionOf, names, quickAutoscroll, refill } from '../../../testing/named-items';
import { TestScreen } from '../../../testing/test-screen';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { ExperienceComponent } from '../../../views/experience/experience-component';
import type { AssetGridCollection } from '../asset-grid/asset-grid-collection';

const types = ['AssetGrid', 'AssetFlow', 'Carousel', 'Swap', 'Ken Burns Effect'];
/**
 * The two durations come after the spread, so they win over those of `quickAutoscroll`.
 */
const timing = { ...quickAutoscroll, displayDuration: 1.5, transitionDuration: 0.5 };

it.each(types)(
  'moves a %s on whose data is refreshed more often than its items change',
  async (type) => {
    const screen = TestScreen.open();
    const element = await screen.stage.add<KorvelCollection>(
      collectionOf(type, 30, timing),
      PinboardContainer,
    );
    screen.mount(ElementContainerComponent, { element });
    // Sixteen steps of 500 ms make 8 s. About three refreshes fall within one display of 1.5 s, so
    // a collection that began its wait anew at each refresh would stay on its first item.
    for (let refresh = 0; refresh < 16; refresh++) {
      await screen.clock.advance(500);
      refill(element, 30);
    }
    // The grid is judged by its scroll offset, the others by a zero-based index, where above 2
    // means the fourth item or a later one.
    const position = type === 'AssetGrid' ? 'scrollOffset' : 'currentPointedIndex';
    expect(Reflect.get(element, position)).toBeGreaterThan(type === 'AssetGrid' ? 660 : 2);
  },
);

it.each(types)(
  'goes on with a %s whose scene is left at any moment and entered again',
  async (type) => {
    const screen = TestScreen.open();
    const { clock } = screen;
    const view = screen.mount(ExperienceComponent).instance;
    // A grid of such cells shows one at a time.
    const items = [collectionOf(type, 4, { ...timing, itemWidth: 380 })];
    const properties = { leavingSceneBehavior: 'keepAll' };
    view.configuration = experience([scene('Hall'), scene('Show', items, { properties })]);
    await clock.settle();
    view.changeDetector.detectChanges();
    await clock.settle();
    const player = view.element as Experience;
    const enter = async (name: string) => {
      player.goToScene(name);
      await clock.advance(500);
    };
    await enter('Show');
    const collection = IdentifiableService.getAllIdentifiables().find(
      (object) => Reflect.get(object, 'name') === type,
    ) as AssetGridCollection;
    // Returns a function, since the disturbances are run later by the helper. The 5 s spent in the
    // other scene exceed a display and a transition together, which take 2 s.
    const leaveAfter = (milliseconds: number) => async () => {
      await clock.advance(milliseconds);
      await enter('Hall');
      expect(screen.findAll('korvel-text')).toEqual([]);
      await clock.advance(5000);
      await enter('Show');
    };
    // Both branches yield a zero-based index. The grid's comes from its offset at 395 per item:
    // 790 reads as 2, and rounding absorbs a small remainder.
    const readIndex = () =>
      type === 'AssetGrid'
        ? Math.round(collection.scrollOffset / 395)
        : collection.currentPointedIndex;
    await expectAutoscrollRounds(screen, {
      items: names(4),
      readShown: () => [String(readIndex())],
      disturbances: [0, 400, 800, 1200].map(leaveAfter),
    });
    await enter('Hall');
  },
);
