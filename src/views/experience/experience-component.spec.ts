/*
 * Shows whole experiences in the real component and checks what reaches the page. openView mounts
 * the component and collects its outcomes, and its give function sets a configuration and returns
 * the element that came of it. Time runs on the screen's clock, so tests can stop halfway through
 * a transition. The last group covers scene backgrounds, partly by steering the browser's network
 * through its debugging protocol.
 */
import { onTestFinished, vi } from 'vitest';
import { cdp, commands } from 'vitest/browser';
import { EElementState } from '../../core/declaration/element-state';
import { EBackgroundType } from '../../core/element-json/enumerations';
import type { ExperienceConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { arrivedFiles } from '../../core/resources/arrived-files';
import { Resource } from '../../core/resources/resource';
import { ResourceService } from '../../core/resources/resource-service';
import '../../elements/basic/text/text-component';
import { FontService } from '../../loading/fonts/font-service';
import type { Layer } from '../../runtime/containers/layer';
import type { Experience } from '../../runtime/experience/experience';
import type { ExperienceContainer } from '../../runtime/experience/experience-container';
import { asset, experience, goTo, layer, on, scene } from '../../testing/element-records';
import { serveMedium } from '../../testing/test-media';
import { TestScreen } from '../../testing/test-screen';
import { ExperienceComponent } from './experience-component';

/**
 * A drawing held in the address itself, so it loads without any server.
 */
const picture = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>`;
/**
 * A function, because the size of the body is to be read when a test points, not when the module
 * loads.
 */
const middle = () => ({ x: document.body.clientWidth / 2, y: document.body.clientHeight / 2 });

/**
 * What rest holds replaces whole entries: a test that gives its own container has to repeat x and
 * y, and loses the type 'Static' unless it names one.
 */
function text(name: string, rest = {}) {
  const container = { x: 960, y: 540, type: 'Static' };
  return asset('Text', name, { properties: { text: name }, container, ...rest });
}

function openView() {
  const screen = TestScreen.open();
  const component = screen.mount(ExperienceComponent);
  const view = component.instance;
  // Names of loaded experiences and failures share one list, so a test sees at once if something
  // came too often or in the wrong order.
  const outcomes: unknown[] = [];
  view.experienceLoaded.subscribe(({ name }) => outcomes.push(name));
  view.error.subscribe((failure) => outcomes.push(failure));
  // Settles twice: first for the work that the new configuration starts, then for what the
  // explicit change detection draws.
  const give = async (configuration: ExperienceConfiguration) => {
    view.configuration = configuration;
    await screen.clock.settle();
    view.changeDetector.detectChanges();
    await screen.clock.settle();
    return view.element as Experience;
  };
  const texts = () => screen.findAll('korvel-text').map(({ innerText }) => innerText);
  return { screen, component, outcomes, give, texts };
}

it('blurs the first scene for the size of the page', async () => {
  const { give, screen } = openView();
  const playing = await give(
    experience([scene('A', [text('One', { container: { x: 960, y: 540, blur: 10 } })])]),
  );
  const { scale } = ExperienceService.getInstance();
  // At a scale of 1 the expected blur would be the plain 10 pixels, and the test would pass
  // without any scaling. At 0.5 it has to be 5.
  expect(scale).not.toBe(1);
  // The scene's first visible item is its layer, and the text is in there.
  const [item] = (playing.currentScene!.visibleItems[0] as Layer).visibleItems;
  expect(item.container).toMatchObject({
    filter: expect.stringContaining(`blur(${10 * scale}px)`),
  });
  await screen.clock.settle();
});

it('draws both scenes while one fades into the other, and nothing stays of the way', async () => {
  const { screen, give, texts } = openView();
  // A tap on the text fades to the named scene within one second.
  const fadesTo = (name: string) => ({
    triggers: [on('Tapped', goTo(name, { name: 'BlackFade', duration: 1 }))],
  });
  await give(
    experience([
      scene('A', [text('One', fadesTo('B'))], { properties: { leavingSceneBehavior: 'keepAll' } }),
      scene('B', [text('Two', fadesTo('A'))], {
        properties: { leavingSceneBehavior: 'unloadAll' },
      }),
    ]),
  );
  // Advances by the full length of the fade, so the next tap meets the new scene.
  const changeScene = async () => {
    await screen.visitor.tap(middle());
    await screen.clock.advance(1000);
  };
  // From A to B and back. Both scenes have been shown once by now, so what a first visit leaves
  // for good is already in the count that the next round trip must match.
  await changeScene();
  await changeScene();
  const before = screen.stage.countHoldings();

  const finger = screen.visitor.finger();
  await finger.press(middle());
  await finger.release();
  // Half of the fade: both texts are there, with a single black background.
  await screen.clock.advance(500);
  expect(texts()).toEqual(['One', 'Two']);
  expect(screen.findAll('.blackFadeBackground')).toHaveLength(1);
  await screen.clock.settle();
  expect(texts()).toEqual(['Two']);
  expect(screen.findAll('.blackFadeBackground')).toEqual([]);

  await changeScene();
  expect(texts()).toEqual(['One']);
  // One more round trip has ended at A, so anything held beyond the earlier count would be left
  // over from the way.
  expect(screen.stage.countHoldings()).toEqual(before);
});

it('keeps the foreground in front of a scene that a transition lifts', async () => {
  const { screen, give } = openView();
  const cards = { name: 'CardStack', direction: 'LeftToRight', duration: 1 };
  const menu = text('Menu', { triggers: [on('Tapped', goTo('B', cards))] });
  await give(experience([scene('A'), scene('B')], { foregroundLayers: [layer('Bar', [menu])] }));

  const finger = screen.visitor.finger();
  await finger.press(middle());
  await finger.release();
  // A fifth of the transition, while both scenes are still on the page.
  await screen.clock.advance(200);
  expect(screen.findAll('korvel-scene')).toHaveLength(2);
  // Asks the browser what is on top in the middle. A lifted scene that covered the foreground
  // would be found instead of the menu's text.
  const inFront = document.elementFromPoint(middle().x, middle().y);
  expect(inFront?.closest('korvel-text')).toBe(screen.find('korvel-text'));
  await screen.clock.settle();
});

it('reports a contact from its press to its cancellation, and no other pointer', async () => {
  const { screen, give } = openView();
  const { container } = await give(experience([scene('A')]));
  const activity = vi.spyOn(container as ExperienceContainer, 'activityDetected');
  // splice empties the record, so each call tells only what came since the last one. The set hides
  // how many moves were reported.
  const reported = () => new Set(activity.mock.calls.splice(0).map(([, event]) => event?.type));

  const finger = screen.visitor.finger();
  await finger.press(middle());
  await finger.moveBy({ x: 50, y: 0 });
  await finger.cancel();
  expect(reported()).toEqual(new Set(['pointerdown', 'pointermove', 'pointercancel']));

  // A mouse that only hovers has no press, so its moves must not count as activity.
  await screen.visitor.mouse().moveTo(middle());
  expect(reported()).toEqual(new Set());
});

it('keeps the menu of the browser from a finger that rests, unless there is text to copy', async () => {
  const { screen, give } = openView();
  await give(experience([scene('A', [text('Words')])]));
  // Presses before it sends the event, so that the pointer in use is known by then. dispatchEvent
  // returns false if a listener prevented the default, which works only because the event is
  // cancelable.
  const hasMenu = async (pointer: ReturnType<typeof screen.visitor.finger>, place: Element) => {
    await pointer.press(place);
    const init = { bubbles: true, cancelable: true };
    const isAllowed = place.dispatchEvent(new MouseEvent('contextmenu', init));
    await pointer.release();
    return isAllowed;
  };
  const [scenery, words] = [screen.find('.scene'), screen.find('.text')];
  expect(await hasMenu(screen.visitor.finger(), scenery)).toBe(false);
  expect(await hasMenu(screen.visitor.finger(), words)).toBe(true);
  // The same spot that refuses the menu to a finger allows it to a mouse.
  expect(await hasMenu(screen.visitor.mouse(), scenery)).toBe(true);
});

it('gives the page the style of the experience for as long as it shows it', async () => {
  const { component, give } = openView();
  const read = () => document.documentElement.style.getPropertyValue('--play-icon');
  const style = { name: 'own', properties: { '--play-icon': 'url(play.svg)' } };
  await give(experience([scene('A')], { style }));
  expect(read()).toBe('url(play.svg)');
  component.destroy();
  // Destroying the component has to take the property off the root element, which outlives it.
  expect(read()).toBe('');
});

it('disposes of an unfinished tree before it builds the next', async () => {
  const { screen, give, outcomes, texts } = openView();
  let finishFonts!: () => void;
  // Only the first load hangs until finishFonts is called. The second goes through to the real
  // method, so the second experience can overtake the first.
  const fonts = vi
    .spyOn(FontService, 'loadFontFromNewJson')
    .mockReturnValueOnce(new Promise((resolve) => (finishFonts = resolve)));
  onTestFinished(() => fonts.mockRestore());
  // Both experiences use the resource id 1 with different addresses, so the address found at the
  // end tells whose resources are registered.
  const named = (name: string) =>
    experience([scene('A', [text(name)])], {
      name,
      experienceId: name,
      resources: [{ korvelId: 1, type: 'media', uri: `https://files.test/${name}.png` }],
    });

  await give(named('First'));
  // Taken while its fonts are still pending, as the service will name the second tree later.
  const first = ExperienceService.getInstance().experience as Experience;
  await give(named('Second'));
  // Lets the first load finish last. It must neither report 'First' nor put its tree or resources
  // in place of the second's.
  finishFonts();
  await screen.clock.settle();

  expect(first.state).toBe(EElementState.Disposed);
  expect(outcomes).toEqual(['Second']);
  expect(texts()).toEqual(['Second']);
  expect(ExperienceService.getInstance().experienceId).toBe('Second');
  expect(ResourceService.getResource(1)?.uri).toBe('https://files.test/Second.png');
});

it('passes a failure on as it is, and lets no tree run that it cannot show', async () => {
  const { screen, give, outcomes } = openView();
  const failure = new Error('No fonts');
  const fonts = vi.spyOn(FontService, 'loadFontFromNewJson').mockRejectedValue(failure);
  onTestFinished(() => fonts.mockRestore());
  await give(experience([scene('A', [text('One')])]));
  // The failure is the only outcome: no loaded experience is reported beside it.
  expect(outcomes).toEqual([failure]);
  // Nothing of the tree that was built may still be held on the stage.
  expect(screen.stage.countHoldings().objects).toBe(0);
});

describe('the background of a scene', () => {
  async function showBackground(properties: Record<string, unknown>) {
    const view = openView();
    const { currentScene } = await view.give(experience([scene('A', [], { properties })]));
    // Searches afresh on each call, so it can be polled until the placeholder comes or goes.
    const hasPlaceholder = () => view.screen.findAll('media-error').length > 0;
    return { ...view, scene: currentScene!, hasPlaceholder };
  }

  it.each([
    [{ backgroundType: 'Color', backgroundColor: '#ff0000' }, 'rgb(255, 0, 0)'],
    [{ backgroundType: 'None', backgroundColor: '#ff0000' }, ''],
    [{ backgroundType: 'Image', backgroundImage: '' }, ''],
    [{ backgroundType: 'Video', backgroundVideo: '' }, ''],
  ])('%j has the colour "%s", and asks for no file', async (properties, color) => {
    const { screen, hasPlaceholder } = await showBackground(properties);
    // A colour counts only with the type 'Color': the same '#ff0000' with 'None' leaves the style
    // unset.
    expect(screen.find('.scene').style.backgroundColor).toBe(color);
    expect(screen.findAll('.scene [src]')).toEqual([]);
    expect(hasPlaceholder()).toBe(false);
  });

  it.each(['Image', 'Video'])(
    'says that its %s is missing, until it gets another',
    async (type) => {
      // 'data:,damaged' is plain text, which neither an image nor a film can decode, so loading
      // fails without a network.
      const { screen, scene, hasPlaceholder } = await showBackground({
        backgroundType: type,
        [`background${type}`]: 'data:,damaged',
        fillBehavior: 'Fill',
      });
      await screen.clock.until(hasPlaceholder);
      expect(screen.find('.background').style.opacity).toBe('0');

      // Changes something only in the run for 'Video'. There the second background is of another
      // kind than the one that failed.
      scene.backgroundType = EBackgroundType.Image;
      scene.backgroundImage = new Resource(picture);
      await screen.clock.settle();
      expect(hasPlaceholder()).toBe(false);
      // 'Fill' shows as the object fit 'cover', and the opacity is back from 0 to 1.
      expect(screen.find('.background').style).toMatchObject({ opacity: '1', objectFit: 'cover' });
    },
  );

  it('plays a film of another host that is given only to who names its origin', async () => {
    type Paused = { requestId: string; request: { headers: Record<string, string> } };
    const session = cdp() as {
      send(method: string, parameters?: object): Promise<unknown>;
      on(event: string, listener: (event: Paused) => void): void;
      off(event: string, listener: (event: Paused) => void): void;
    };
    const backgroundVideo = 'https://films.test/colours.mp4';
    const body = await commands.readFile('src/testing/media/colours.mp4', 'base64');
    // Plays the host: a request with an Origin header gets the film, any other fails. Browsers
    // send that header for a media file of another host only when the element asks in CORS mode,
    // so the film can appear only if the component does so.
    const answer = ({ requestId, request: { headers } }: Paused) =>
      headers['Origin']
        ? session.send('Fetch.fulfillRequest', {
            requestId,
            responseCode: 200,
            responseHeaders: [{ name: 'access-control-allow-origin', value: '*' }],
            body,
          })
        : session.send('Fetch.failRequest', { requestId, errorReason: 'Failed' });
    // Listens before interception is switched on, since a paused request waits until somebody
    // answers it.
    session.on('Fetch.requestPaused', answer);
    // The pattern holds back only this one address, so other requests go their usual way.
    await session.send('Fetch.enable', { patterns: [{ urlPattern: backgroundVideo }] });
    onTestFinished(async () => {
      session.off('Fetch.requestPaused', answer);
      await session.send('Fetch.disable');
    });
    const properties = { backgroundType: 'Video', backgroundVideo };
    const { screen, scene, hasPlaceholder } = await showBackground(properties);
    const film = screen.find<HTMLVideoElement>('.background');
    // From this state on there is a frame to show, so the film has really been decoded.
    await screen.clock.until(() => film.readyState >= film.HAVE_CURRENT_DATA);
    expect([hasPlaceholder(), film.style.opacity]).toEqual([false, '1']);

    // The next one is asked for as the first.
    scene.backgroundVideo = new Resource(await serveMedium('colours.mp4'));
    await screen.clock.settle();
    // The CORS mode that the first film needed must not carry over to the next address.
    expect(film.crossOrigin).toBeNull();
  });

  it.each(['Image', 'Video'])(
    'asks for its next %s as for the first when the one before fails in that very frame',
    async (type) => {
      const { screen, scene, hasPlaceholder } = await showBackground({
        backgroundType: type,
        [`background${type}`]: type === 'Image' ? picture : await serveMedium('colours.mp4'),
      });
      const medium = screen.find('.background');
      // The fragment makes a different address of the same file, so the change is visible in src
      // while the file stays loadable.
      const next = `${medium.getAttribute('src')}#next`;
      Object.assign(scene, { [`background${type}`]: new Resource(next) });
      // Sent in the same turn as the new source, before anything could redraw. The error therefore
      // still belongs to the old address.
      medium.dispatchEvent(new Event('error'));
      // Read without waiting: the element has to have the next address as soon as the error has
      // been handled.
      expect(medium.getAttribute('src')).toBe(next);
      // The old failure must not be charged to the next file, neither by the CORS mode nor by the
      // placeholder.
      expect([medium.getAttribute('crossorigin'), hasPlaceholder()]).toEqual([null, false]);
    },
  );

  it('appears once a download has brought its missing file', async () => {
    const session = cdp() as { send(method: string, parameters?: object): Promise<unknown> };
    // Each call replaces the whole list, so a call without addresses lifts the block.
    const block = (...urls: string[]) => session.send('Network.setBlockedURLs', { urls });
    await session.send('Network.enable');
    // Matches only addresses that end in '?late', which leaves other uses of the same picture
    // alone.
    await block('*?late');
    onTestFinished(async () => {
      await block();
    });
    const source = 'assets/defaultAssets/DefaultImage.png?late';
    const properties = { backgroundType: 'Image', backgroundImage: source };
    const { screen, hasPlaceholder } = await showBackground(properties);
    await screen.clock.until(hasPlaceholder);

    // Has to come before the delivery, or the new attempt would run into the block again.
    await block();
    arrivedFiles.deliver(source);
    await screen.clock.until(() => !hasPlaceholder());
    expect(screen.find('.background').style.opacity).toBe('1');
  });
});

it('hears the end of a drag whose item has gone meanwhile, so that inactivity is counted again', async () => {
  const { screen, give } = openView();
  // The type 'Default' in place of the helper's 'Static' lets the finger move the item.
  const movable = text('One', { container: { x: 960, y: 540, type: 'Default' } });
  const root = await give(experience([scene('A', [movable])]));
  const finger = screen.visitor.finger();
  await finger.press(middle());
  await finger.moveBy({ x: 30, y: 0 });
  const layer = root.scenes[0].visibleItems[0] as Layer;
  // Removes the item while the finger still holds it, so its element leaves the page before the
  // pointer's end arrives.
  layer.removeSource(layer.visibleItems[0]);
  await screen.clock.settle();
  expect(screen.findAll('korvel-text')).toEqual([]);
  // Watched only from here on, so that a timer started earlier can't satisfy the test.
  const start = vi.spyOn(root.container as ExperienceContainer, 'startInactivityTimer');
  await finger.cancel();
  await screen.clock.settle();
  expect(start).toHaveBeenCalled();
});
