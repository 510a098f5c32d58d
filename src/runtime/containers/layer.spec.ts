/*
 * Builds a foreground layer of three items, a, b and c, before each test and checks it through its
 * visible items and their containers. The drawing tests push containers forward or back and read
 * the order back from visibleItems, where the last item lies in front.
 */
import { vi } from 'vitest';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { TestActor } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { Layer } from './layer';
import { VisualAssetContainer } from './visual-asset-container';

let stage: TestStage;
let layer: Layer;

beforeEach(async () => {
  stage = TestStage.open();
  const record = {
    type: Layer.className,
    layerType: 'experienceForeground',
    properties: { backgroundType: 'Color' },
    container: {},
    items: ['a', 'b', 'c'].map((name) => ({ type: TestActor.className, name, container: {} })),
  };
  layer = await stage.add(record, VisualAssetContainer);
});

it('knows where in the experience it belongs', () => {
  expect(layer.layerType).toBe('experienceForeground');
});

it('lets touches through, also after its record is applied again', async () => {
  // Passing undefined applies the layer's own record once more. That record asks for a "Color"
  // background, which must again give way to "None".
  layer.applyConfiguration(undefined, true);
  await stage.clock.settle();
  expect([layer.backgroundType, layer.container?.pointerEvents]).toEqual(['None', 'none']);
  expect(layer.visibleItems[0].container?.pointerEvents).toBe('auto');
});

it('draws its items in the order that they ask for, and redraws only for a change', () => {
  const [a, b] = layer.visibleItems.map(({ container }) => container as VisualAssetContainer);
  const order = () => layer.visibleItems.map(({ name }) => name).join('');
  const detectChanges = vi.fn();
  RenderEngine.registerComponent(layer, { changeDetector: { detectChanges } });
  RenderEngine.update();
  // The item a is already at the back, so the order stays as it was and the second update must not
  // redraw.
  a.pushToBackground();
  RenderEngine.update();
  expect([order(), detectChanges.mock.calls.length]).toEqual(['abc', 1]);

  a.pushToForeground();
  expect(order()).toBe('bca');
  // From "bca", pushing b forward gives "cab", and pushing a back gives "acb". The single update
  // after both brings just one more redraw.
  b.pushToForeground();
  a.pushToBackground();
  RenderEngine.update();
  expect([order(), detectChanges.mock.calls.length]).toEqual(['acb', 2]);
  RenderEngine.unregisterComponent(layer);
});

it('hears an item once, however often the items are asked for', async () => {
  // The layer has already requested its items in initialize. A second listener added by this
  // request would show as a second call below.
  await layer.requestItems(0, -1);
  const changeItemPosition = vi.spyOn(layer, 'changeItemPosition');
  layer.visibleItems[0].containerAsAny.pushToForeground();
  expect(changeItemPosition).toHaveBeenCalledOnce();
});
