/*
 * Tests the map from the outside: a scene with one map is shown on a test screen, changed by
 * actions, properties or gestures, and judged by its viewport, the place of its items, the
 * triggers raised and the tile addresses asked for. showMap sets up the scene and stands in for
 * the network. The tests advance a controlled clock and wait for rest before they look, since
 * moves end over several frames.
 */
import '../../basic/text/text-component';
import './map-component';
import { onTestFinished } from 'vitest';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { ExperienceService } from '../../../core/experience/experience-service';
import { Platform } from '../../../core/platform/platform';
import { serve } from '../../../testing/served-value';
import { TestScreen } from '../../../testing/test-screen';
import type { MapCollection } from './map-collection';
import { EMapDisplayMode, EMapLanguage } from './map-enumerations';
import type { MapItemContainer } from './map-item-container';

/** No request is ever answered. */
async function showMap(properties = {}, scale = 1) {
  // Addresses in the order they were asked for, from images and fetch alike.
  const requests: string[] = [];
  const spies = [
    vi
      .spyOn(HTMLImageElement.prototype, 'src', 'set')
      .mockImplementation((address) => void requests.push(address)),
    vi
      .spyOn(window, 'fetch')
      .mockImplementation((address) => new Promise(() => requests.push(address as string))),
  ];
  // Both spies sit on globals of the page, so they have to go before the next test.
  onTestFinished(() => spies.forEach((spy) => spy.mockRestore()));
  const screen = TestScreen.open({ scale });
  // At scale 1 the map's centre is pixel 200, 200. The second item has no coordinates, for the
  // tests of centring.
  const map = await screen.show<MapCollection>({
    type: 'Map',
    name: 'Map',
    container: { width: 400, height: 400 },
    properties: { zoom: 10, ...properties },
    items: [
      {
        type: 'Text',
        name: 'Pin',
        container: { width: 40, height: 20, latitude: 20, longitude: 0.1 },
      },
      { type: 'Text', name: 'Nowhere', container: { width: 40, height: 20 } },
    ],
  });
  const rest = async () => {
    await screen.clock.advance(300);
    await screen.clock.settle();
  };
  // The map's first move is over when a test receives it, so triggers that are counted later stem
  // from the test itself.
  await rest();
  const pin = () => {
    const { x, y, width, height } = screen
      .find('korvel-map-container > div')
      .getBoundingClientRect();
    // The centre of the first item, rounded. Zoom 10 has 256 * 1024 / 360 = 728 pixels to a
    // degree, so the pin at longitude 0.1 starts 73 pixels right of the middle.
    return [Math.round(x + width / 2), Math.round(y + height / 2)];
  };
  const moves = () => screen.triggers.filter((line) => line.endsWith('MapViewportChanged')).length;
  return { screen, map, requests, rest, pin, moves };
}

it.each([
  [{ mapboxStyleUrl: 'mapbox://styles/Ann_1/night-2' }, '/styles/v1/Ann_1/night-2/tiles/256/10/'],
  [{ mapboxStyleUrl: 'ann.old' }, '/v4/ann.old/10/'],
  [{ displayMode: 'Hybrid' }, '/styles/v1/mapbox/satellite-streets-v9/tiles/256/10/'],
])('asks for the tiles of %o', async (properties, path) => {
  // The token holds an ampersand, to show that it is encoded in the query and cannot start a
  // parameter of its own.
  const { requests } = await showMap({ mapboxToken: 'a&b', ...properties });
  expect(requests[0]).toContain(deploymentSettings.maps.mapboxTiles + path);
  expect(requests[0]).toMatch(/\?access_token=a%26b$/);
});

it('shows a notice, and keeps its tiles, until it has a token', async () => {
  const { screen, map, requests, rest } = await showMap();
  map.setDisplayMode(EMapDisplayMode.Satellite);
  // An unknown mode is dropped, so just the change to Satellite is among the triggers below.
  map.setDisplayMode('Moon' as EMapDisplayMode);
  await rest();
  expect(screen.triggers.filter((line) => line.includes('DisplayMode'))).toHaveLength(1);
  expect(screen.find('.no-token').textContent).toContain('Please add an access token.');
  expect(requests.join()).not.toContain('satellite');
  // The mode chosen earlier was stored although its tiles were not asked for; the token now brings
  // them in.
  map.mapboxToken = 'own';
  await rest();
  expect(requests.at(-1)).toMatch(/satellite-v9.*=own$/);
  expect(screen.findAll('.no-token')).toEqual([]);
  // New tiles go into the same map: a second viewport would mean that it had been built twice.
  expect(screen.findAll('.ol-viewport')).toHaveLength(1);
});

it('takes its display mode from a web service', async () => {
  const { map } = await showMap();
  // The value served is not the plain string, so the accessor has to convert it before it looks
  // for the mode.
  map.displayMode = serve('Satellite');
  expect(map.displayMode).toBe('Satellite');
});

it('asks Bing in its language, and counts the first drag while that is silent', async () => {
  const { screen, map, requests, rest, moves } = await showMap({
    mapProvider: 'Bing',
    bingMapsKey: 'K',
    language: 'French',
  });
  await screen.visitor.drag({ x: 100, y: 100 }, { x: 0, y: 100 });
  map.language = EMapLanguage.German;
  await rest();
  // The list is compared as a whole, so one early request in the default culture would fail the
  // test.
  expect(requests).toEqual([
    expect.stringMatching(/RoadOnDemand.*key=K&c=fr-FR/),
    expect.stringMatching(/c=de-de/),
  ]);
  expect(moves()).toBe(1);
  expect(map.longitude.value).toBe(0);
  expect(map.latitude.value).toBeGreaterThan(20.05);
});

it('adjusts its zoom to the display scale once, and takes a boundary once', async () => {
  const { screen, map, rest, pin, moves } = await showMap({}, 0.5);
  await screen.remakeViews();
  await rest();
  expect(map.zoom).toBeCloseTo(9);
  // The scale of 0.5 takes one level off the zoom, and the second view must not take another. At
  // zoom 9 the pin lies 36 pixels from the middle of a map 200 pixels wide: 100 + 36 = 136.
  expect([pin(), moves()]).toEqual([[136, 100], 0]);
  await screen.remakeViews(() => map.setViewportBoundary(50, -10, 40, 10));
  await rest();
  // The 20 degrees from west to east decide the zoom: 200 pixels / (256 * 20 / 360) = 14.06, whose
  // base-2 logarithm is 3.81.
  expect(map.getViewport()).toEqual([45, 0, expect.closeTo(3.81, 1)]);
  map.centerOnItem('Pin');
  map.centerOnItem('Nowhere');
  // Refused for its side of 0. The pin must therefore still be in the middle after the next view
  // is made, which also shows that the earlier boundary is not applied again.
  map.setViewportBoundary(50, 0, 40, 10);
  await screen.remakeViews();
  await rest();
  expect(pin()).toEqual([100, 100]);
});

it('shows the same area in a smaller window, and its first zoom in the first one again', async () => {
  const { screen, map, rest, moves } = await showMap({ minZoom: 9.5 });
  await screen.rescale(0.25);
  await screen.clock.advance(1000);
  // Two levels off 10 would be 8, but minZoom holds it at 9.5.
  expect(map.zoom).toBe(9.5);
  // The visitor may have been in another scene meanwhile.
  await screen.remakeViews(() => (ExperienceService.getInstance().scale = 0.8));
  await rest();
  // Worked out from the design zoom of 10 and not from the limited 9.5: 10 - 0.32 = 9.68, which is
  // above the minimum.
  expect(map.zoom).toBeCloseTo(10 + Math.log2(0.8));
  await screen.rescale(1);
  await screen.clock.advance(1000);
  await rest();
  expect([map.zoom, moves()]).toEqual([expect.closeTo(10), 0]);
});

it('follows an item to longitude 0, and the last of actions in frames that follow each other', async () => {
  const { screen, map, rest, pin } = await showMap();
  (map.visibleItems[0].container as MapItemContainer).setCoordinates(0, 0);
  // One viewport per frame, so that a new action arrives before the last move has settled. The
  // final 0, 0 must win, and must count as a coordinate and not as a missing value.
  for (const degrees of [3, 2, 1, 0]) {
    map.setMapViewport(degrees, degrees, 8);
    await screen.clock.frame();
  }
  await rest();
  expect(pin()).toEqual([200, 200]);
  expect(map.getViewport()).toEqual([0, 0, expect.closeTo(8)]);
});

it('shows an item in its own scale, at rest and after a move', async () => {
  const { screen, map, rest, pin } = await showMap();
  const width = () => screen.find('korvel-map-container > div').getBoundingClientRect().width;
  const place = pin();
  map.visibleItems[0].container!.scale = 2;
  await screen.clock.settle();
  // Twice the width of 40 about the same centre: the scale must not shift the item.
  expect([pin(), width()]).toEqual([place, 80]);
  map.centerOnItem('Pin');
  await rest();
  expect([pin(), width()]).toEqual([[200, 200], 80]);
});

it('takes actions again after a move that ended just after a resize', async () => {
  const { screen, map, rest, pin } = await showMap();
  // The resize comes just before the move, and the move must still end. Otherwise isMapMoving
  // would stay true and the centring below might be lost.
  window.dispatchEvent(new Event('resize'));
  map.zoom = 9;
  await rest();
  map.centerOnItem('Pin');
  await screen.clock.advance(1000);
  await rest();
  expect([pin(), map.isMapMoving]).toEqual([[200, 200], false]);
});

it('keeps to its limits, and to the last ones that made sense', async () => {
  const { map, rest } = await showMap({
    maxZoom: 12,
    longitudeTopLeftBoundary: -10,
    longitudeBottomRightBoundary: 10,
  });
  // This puts the left side beyond the right one at 10, so the earlier limits from -10 to 10 have
  // to stay in force.
  map.longitudeTopLeftBoundary = 20;
  await rest();
  map.setMapViewport(20, 50, 40);
  await rest();
  // Zoom 40 is cut to 12, where half the window, 200 pixels, spans 0.07 degrees. The centre can
  // thus come no nearer to the side at 10 than 9.93.
  expect(map.getViewport()).toEqual([20, expect.closeTo(9.93, 1), expect.closeTo(12)]);
});

it('does not take the mouse that a signage player makes of a finger for a second finger', async () => {
  const { platform } = EnvironmentService;
  EnvironmentService.platform = Platform.BrightSign;
  // The platform is shared by the tests, so the former one is put back even if this test fails.
  onTestFinished(() => void (EnvironmentService.platform = platform));
  const { screen, map, rest } = await showMap();
  const send = (type: string, pointerType: string, clientX: number) => {
    // The two kinds of pointer need different ids, or the map could not take them for two fingers
    // in the first place.
    const pointerId = pointerType === 'touch' ? 2 : 1;
    const event = { pointerId, pointerType, clientX, clientY: 50, isPrimary: true, bubbles: true };
    screen.find('.ol-viewport').dispatchEvent(new PointerEvent(type, event));
  };
  send('pointerdown', 'touch', 100);
  send('pointerdown', 'mouse', 90);
  [120, 200].forEach((x) => send('pointermove', 'touch', x));
  send('pointerup', 'mouse', 90);
  send('pointerup', 'touch', 200);
  await rest();
  // The step from 120 to 200 is 80 pixels, and 80 / 728 = 0.11 degrees to the west. The zoom of 10
  // shows that no pinch was seen.
  expect(map.getViewport()).toEqual([20, expect.closeTo(-0.11), expect.closeTo(10)]);
});
