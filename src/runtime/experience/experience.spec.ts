/*
 * Plays whole experiences on a test visit and checks what comes of them: the scene on show, the
 * shared services, the in-app browser and fetch. Each test builds its records, begins a visit,
 * acts through keys, taps or direct calls and compares the result. Several tests collect scene
 * names or calls in one string or list, so that a single expectation checks their order as well.
 * Spies sit on objects that outlive a test, so they are restored after each one.
 */
import { vi } from 'vitest';
import { deploymentSettings } from '../../core/environment/deployment-settings';
import { ExperienceService } from '../../core/experience/experience-service';
import {
  NavigationDirection,
  SceneNavigationRequests,
} from '../../core/experience/scene-navigation-requests';
import { InAppBrowserService } from '../../core/platform/in-app-browser-service';
import { ResourceService } from '../../core/resources/resource-service';
import { call, experience, layer, on, scene } from '../../testing/element-records';
import { replaceService } from '../../testing/stand-ins/test-service';
import { actor, TestVisit } from '../../testing/test-visit';
import { ElementManager } from '../element/element-manager';
import type { Experience } from './experience';
import { EKeyboardRequest } from './virtual-keyboard';

afterEach(() => {
  vi.restoreAllMocks();
});

describe('keys', () => {
  const slides = () =>
    experience([scene('A'), scene('B'), scene('C')], { properties: { keyboardNavigation: true } });

  it('turn the scenes while that is allowed and nobody types', async () => {
    const visit = await TestVisit.begin(slides());
    // From A the keys give B, C, B, B, A, B: the x is no navigation key and leaves the scene as it
    // is.
    let way = '';
    for (const key of ['ArrowRight', 'PageDown', 'ArrowUp', 'x', 'PageUp', 'ArrowDown']) {
      await visit.press(key);
      way += visit.sceneName;
    }
    expect(way).toBe('BCBBAB');

    // Either ArrowLeft would lead from B to A. The first is ignored because a focused text field
    // counts as typing, the second because switching the property off removes the key triggers.
    // The field must be gone by then, or it would mask the second check.
    const field = document.body.appendChild(document.createElement('textarea'));
    field.focus();
    await visit.press('ArrowLeft');
    field.remove();
    visit.experience.keyboardNavigation = false;
    await visit.press('ArrowLeft');
    expect(visit.sceneName).toBe('B');
  });

  it('close the experience with an Escape that no trigger uses', async () => {
    // The KeyPressed trigger of A takes the Escape for itself. B has none, so the same key asks
    // for the exit there.
    const guarded = scene('A', [], { triggers: [on('KeyPressed')] });
    const visit = await TestVisit.begin(experience([guarded, scene('B')]));
    const onExit = vi.fn();
    visit.experience.subscribeToExitRequested(onExit);

    await visit.press('Escape');
    expect(onExit).not.toHaveBeenCalled();
    await visit.enter('B');
    await visit.press('Escape');
    expect(onExit).toHaveBeenCalledOnce();
  });
});

describe('the on-screen keyboard', () => {
  it('serves one input at a time, hides at each navigation and goes with the experience', async () => {
    const calls: unknown[] = [];
    // The layer is set in initService, which runs before initializeChildren, so it gets the
    // experience as its parent like any other layer.
    replaceService('VirtualKeyboardService', {
      initService: (played: Experience) => {
        played.virtualKeyboardLayer = ElementManager.createElement(layer('Keys'));
      },
      showVirtualKeyboard: () => calls.push('show'),
      hideVirtualKeyboard: (immediately: boolean) => calls.push(immediately ? 'gone' : 'hide'),
      dispose: () => calls.push('dispose'),
    });
    const visit = await TestVisit.begin(experience([scene('A', [actor('Input')])]));
    const input = Object.assign(visit.find('Input'), { keepFocus: true, isFocused: true });
    const pageField = { focus: () => calls.push('focus') };
    expect(visit.find('Keys').parent).toBe(visit.experience);

    // The first Show gives 'show'. The second takes both flags from the input and gives 'focus'
    // and 'show', and the Hide gives 'hide'. Entering a scene hides immediately, which gives
    // 'gone', and the removal ends with 'dispose'.
    input.requestToParents(EKeyboardRequest.Show, { requestor: input });
    input.requestToParents(EKeyboardRequest.Show, { requestor: pageField });
    input.requestToParents(EKeyboardRequest.Hide);
    await visit.enter('A');
    await visit.stage.remove(visit.experience);

    expect(input).toMatchObject({ keepFocus: false, isFocused: false });
    expect(calls).toEqual(['show', 'focus', 'show', 'hide', 'gone', 'dispose']);
  });
});

describe('an experience', () => {
  it('turns its scenes when that is asked from outside', async () => {
    const visit = await TestVisit.begin(experience([scene('A'), scene('B'), scene('C')]));
    const { Next, Previous } = NavigationDirection;
    [Next, Next, Previous].forEach(SceneNavigationRequests.requestSceneNavigation);
    expect(visit.sceneName).toBe('B');
  });

  it('goes to its first and last scene, and to one by its place', async () => {
    // The index '1' is a string that has to be converted before it is used. The index 3 is one
    // past the last of three scenes and must change nothing.
    const ways = {
      Last: call('Experience', 'goToLast', { transition: { name: 'CrossFade', duration: 1 } }),
      First: call('Experience', 'goToFirst'),
      Second: call('Experience', 'goToIndex', { index: '1' }),
      Beyond: call('Experience', 'goToIndex', { index: 3 }),
    };
    const signs = Object.entries(ways).map(([name, action]) =>
      actor(name, { triggers: [on('Tapped', action)] }),
    );
    // The signs stand in a layer of the experience and not in a scene, so they can still be tapped
    // after a scene change.
    const foregroundLayers = [layer('Signs', signs)];
    const scenes = [scene('A'), scene('B'), scene('C')];
    const visit = await TestVisit.begin(experience(scenes, { foregroundLayers }));
    let way = '';
    for (const sign of ['Last', 'First', 'Second', 'Beyond']) {
      await visit.tap(sign);
      await visit.clock.settle();
      way += visit.sceneName;
    }
    expect(way).toBe('CABB');
  });

  it('flips the screen further each time, also in the middle of a flip', async () => {
    const visit = await TestVisit.begin(experience([scene('A')]));
    // The second flip starts while the first is under way. It aims at 180 + 180 = 360, not at the
    // angle reached so far plus 180.
    void visit.experience.rotate(1);
    await visit.clock.advance(300);
    void visit.experience.rotate(1);
    await visit.clock.settle();
    expect(visit.experience.transform).toBe('rotate(360deg)');
  });

  it('takes a simulated activity for a touch', async () => {
    const container = {
      isUserActivityTimerActive: true,
      activityDetectedTriggersConfiguration: [{ korvelId: 1, delayBetweenUserInteractions: 0 }],
    };
    const sensor = actor('Sensor', { triggers: [on('Tapped', call('A', 'simulateUserActivity'))] });
    const visit = await TestVisit.begin(experience([scene('A', [sensor])], { container }));
    await visit.tap('Sensor');
    expect(visit.stage.triggers).toContain('Experience: UserActivityDetected');
  });

  it('leaves files and identity to the next one, when it is disposed after that has started', async () => {
    const identified = (experienceId: string) =>
      experience([scene(experienceId)], {
        experienceId,
        resources: [{ korvelId: 5, uri: 'a.png' }],
      });
    const held = () => [
      ExperienceService.getInstance().experienceId,
      Boolean(ResourceService.getResource(5)),
    ];
    const visit = await TestVisit.begin(identified('A'));
    const first = visit.experience;
    const second = visit.build(identified('B'));

    // The second experience is the newest by now: removing the first leaves 'B' and file 5 in
    // place, and removing the second clears both.
    await visit.stage.remove(first);
    expect(held()).toEqual(['B', true]);
    await visit.stage.remove(second);
    expect(held()).toEqual([null, false]);
  });
});

describe('calling a URL', () => {
  // Quotes keep commas and brackets inside the address, and the options behind them stay as
  // written. Without quotes the text is cut at the first closing bracket and split at commas, and
  // each option is trimmed: 'top=1 , left=2' becomes 'top=1,left=2'. An empty address falls back
  // to the home page.
  it.each([
    ['open("https://a.test/x,y_(z)",top=1, left=2)', 'https://a.test/x,y_(z)', 'top=1, left=2'],
    ['open("https://a.test")', 'https://a.test', ''],
    ['open(https://a.test, top=1 , left=2)', 'https://a.test', 'top=1,left=2'],
    ['open()', deploymentSettings.homePage, ''],
  ])('inappbrowser://%s opens the browser', async (command, url, options) => {
    const open = vi.spyOn(InAppBrowserService.getInstance(), 'open').mockReturnValue();
    const visit = await TestVisit.begin(experience([]));
    await visit.experience.callURL(`inappbrowser://${command}`);
    expect(open.mock.calls).toEqual([[visit.experience, url, options]]);
  });

  it('sends requests to web addresses only, and never fails', async () => {
    // The fetch is rejected, yet callURL resolves, since the failure is caught and logged. The
    // file address has no listed protocol and is no browser command, so it causes no call at all.
    const request = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('offline'));
    const close = vi.spyOn(InAppBrowserService.getInstance(), 'close');
    const visit = await TestVisit.begin(experience([]));
    for (const url of ['https://lamp.test/on', 'file:///etc', 'inappbrowser://close()']) {
      await visit.experience.callURL(url);
    }
    expect(request.mock.calls.map(([url]) => url)).toEqual(['https://lamp.test/on']);
    expect(close).toHaveBeenCalledOnce();
  });
});
