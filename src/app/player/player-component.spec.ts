import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../core/cloud/agent-worker-messages';
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import type { ExperienceConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DialogService, type DialogRequest } from '../../core/errors/dialog-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { PlayerScreen } from '../../core/experience/player-screen';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { DeviceService } from '../../core/platform/device-service';
import { Platform } from '../../core/platform/platform';
import { ResourceService } from '../../core/resources/resource-service';
import { EExitPreference } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { DatabaseService } from '../../core/storage/database-service';
import { PromiseUtils } from '../../core/utils/promise-utils';
import type { StoredExperience } from '../../loading/conversion/stored-experience';
import { FontService } from '../../loading/fonts/font-service';
import type { Experience } from '../../runtime/experience/experience';
import { TriggerActionEngine } from '../../runtime/triggers/trigger-action-engine';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { experiencePath, keepExperience } from '../../testing/kept-experience';
import { startListenerCount } from '../../testing/listener-count';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { recordLog } from '../../testing/recorded-log';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { PhoneShell } from '../platforms/phone/phone-shell';
import { PlayerComponent } from './player-component';

let dialogs: DialogRequest[];
let requests: AgentRequest[];
/** Where the player has gone: "/dashboard" or "closed". */
let exits: string[];

// The dialog handler and the phone shell sit on classes, not on injected instances, so they would
// outlive a test; each is put back when the test finishes.
beforeEach(() => {
  useDevice();
  dialogs = [];
  exits = [];
  requests = answerCloudRequests();
  DialogService.dialogHandler = (request) => dialogs.push(request);
  vi.spyOn(window, 'close').mockImplementation(() => exits.push('closed'));
  onTestFinished(() => {
    vi.restoreAllMocks();
    DialogService.dialogHandler = undefined;
    PhoneShell.application = undefined;
    // A kiosk left on would make exitExperience return early in the tests that follow.
    EnvironmentService.storeKioskInfo(false);
  });
});

/** An experience whose only scene shows "This is <id>". */
function showing(id: string): Partial<StoredExperience> {
  // The id goes into both the text and the resource's address, so either tells which experience is
  // live.
  const properties = [{ name: 'text', type: 'Visual', value: `This is ${id}` }];
  const itemList = [{ name: 'Title', visual: 'DefaultText', properties }];
  return {
    spaces: [{ name: 'Home', layers: [{ name: 'Layer', visual: 'DefaultPinboard', itemList }] }],
    resources: [{ type: 'uri', defaultValue: `player://data/${id}.png` }],
  };
}

function openScreen(query: string) {
  // A behavior subject emits on subscription, so the first load starts inside ngOnInit. The
  // emitted object stays empty because the player takes the query from the page's address.
  const queryParams = new BehaviorSubject({});
  const navigateByUrl = async (url: string) => exits.push(url);
  TestBed.configureTestingModule({
    providers: [
      { provide: ActivatedRoute, useValue: { queryParams } },
      { provide: Router, useValue: { navigateByUrl } },
    ],
  });
  // The address has to be in place before the first detectChanges below, which runs ngOnInit and
  // with it the first load.
  setPageAddress(`player?${query}`);
  const fixture = TestBed.createComponent(PlayerComponent);
  fixture.detectChanges();
  const text = () => (fixture.nativeElement as HTMLElement).textContent.trim();
  return {
    player: fixture.componentInstance,
    text,
    // Polls, because the fixture is not told when a load ends; the player draws its own changes.
    shows: (expected: string) => expect.poll(text).toBe(expected),
    leave: () => fixture.destroy(),
    changeQuery: (next: string) => {
      // Address first: the emission on the next line starts the new load before it returns.
      setPageAddress(`player?${next}`);
      queryParams.next({});
    },
  };
}

/**
 * Stores only "A", so a query passed in has to name that one, whatever else it adds.
 */
async function play(query = 'id=A') {
  await keepExperience('A', showing('A'));
  const screen = openScreen(query);
  await screen.shows('This is A');
  return screen;
}

/**
 * Looked up at each call: after a change of query it gives the next experience, so a test that
 * needs the first must take hold of it beforehand.
 */
const running = () => ExperienceService.getInstance().experience as Experience;

/**
 * Keeps the order of sending and drops other requests, such as the full status. An experience that
 * plays gives "playingExperience 0", a failed one its error code in place of the 0.
 */
function events(): string[] {
  return requests
    .filter(({ action }) => action === AgentActionType.SendEvent)
    .map(({ params }) => params as { eventName: string; eventCode: number })
    .map(({ eventName, eventCode }) => `${eventName} ${eventCode}`);
}

/** Experience "A" waits at this step until the test lets it go on or fail. */
async function holdUp(step: 'conversion' | 'fonts') {
  // The promise runs its executor at once, so this is assigned before anything can call it.
  let end!: (failure?: Error) => void;
  const held = new Promise<void>((resolve, reject) => {
    end = (failure) => (failure ? reject(failure) : resolve());
  });
  const wait = vi.fn(() => held);
  // The fonts are held by a mock that works once: the first load to get there waits, and the next
  // one passes.
  if (step === 'fonts') {
    await keepExperience('A', showing('A'));
    vi.spyOn(FontService, 'loadFontFromNewJson').mockImplementationOnce(wait);
  } else {
    // The conversion is held by an asset whose descriptor the web server doesn't deliver until the
    // test ends the wait. Experiences without that asset are not slowed.
    const descriptorPath = { defaultValue: 'player://data/Slow.kvd' };
    const externalAssets = [{ name: 'Slow', externalAssetName: 'Slow', descriptorPath }];
    await keepExperience('A', { ...showing('A'), externalAssets });
    useWebServer({
      [`${experiencePath('A')}/Files/Slow.kvd`]: () => wait().then(() => new Response('{}')),
    });
  }
  return {
    // Exactly one call: the load has arrived at the step, and nothing has asked for it twice.
    isReached: () => expect.poll(() => wait.mock.calls).toHaveLength(1),
    end: async (failure?: Error) => {
      // The pause after the release gives an overtaken load time to do its harm, so that the
      // checks that follow would notice it.
      end(failure);
      await PromiseUtils.timeout(150);
    },
  };
}

describe('playing', () => {
  it('shows the loading box, then the experience, and tells the agent', async () => {
    const downloadDate = new Date('2026-01-02');
    await keepExperience('A', showing('A'), { downloadDate });
    const screen = openScreen('id=A');
    // Needs no polling: the first load clears the screen, and so draws the loading box, before it
    // waits for anything.
    expect(screen.text()).toMatch(/Loading experience\s*Please wait/);
    await screen.shows('This is A');

    expect(events()).toEqual(['playingExperience 0']);
    // The last request has to be the one that names the experience; an emptier status sent after
    // it would hide from the agent what plays.
    expect(requests.at(-1)?.params).toMatchObject({
      playingExperienceInfo: { experienceId: 'A', experienceName: 'A', downloadDate },
    });
    const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
    expect((await experiences.get('A'))?.lastOpeningDate).toBeInstanceOf(Date);
  });

  it('ends an experience at once for a new query, and leaves the next its files and identity', async () => {
    await keepExperience('B', showing('B'));
    const screen = await play();
    const first = running();
    screen.changeQuery('id=B');
    // Checked without waiting, because the old experience is disposed of in the same call that
    // emits the new query.
    expect(first.state).toBe(EElementState.Disposed);
    // Falls into the gap when the first experience is gone and the next is not yet shown, and must
    // not hinder the next.
    window.dispatchEvent(new Event('resize'));
    await screen.shows('This is B');

    expect(ExperienceService.getInstance()).toMatchObject({
      experienceId: 'B',
      experienceUrl: experiencePath('B'),
    });
    // The resource of "B" is looked up by its identity after the switch. Had "A" been disposed of
    // late, it would have taken this entry with it.
    const [{ korvelId }] = (running().configuration as ExperienceConfiguration).resources ?? [];
    expect(ResourceService.getResource(Number(korvelId))?.uri).toContain('B.png');
  });

  it('reports a view that fails, and only once however often it is drawn', async () => {
    await play();
    const report = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const failure = new Error('Broken view');
    // The getter stands for any value that a view reads while it is drawn, and it throws each
    // time.
    const read = vi.spyOn(running(), 'showBlackFadeMask', 'get').mockImplementation(() => {
      throw failure;
    });
    RenderEngine.forceFullUpdate();
    // Waits for a second reading; after a single one, "only once" would prove nothing.
    await expect.poll(() => read.mock.calls.length).toBeGreaterThan(1);
    expect(report.mock.calls).toEqual([[failure]]);
  });

  it('leaves nothing behind when the screen is left', async () => {
    // Starts before the screen is opened, so that each listener the player adds has to be removed
    // again for the count to return to 0.
    const countListeners = startListenerCount();
    const screen = await play();
    const experience = running();
    screen.leave();
    expect(experience.state).toBe(EElementState.Disposed);
    expect(IdentifiableService.getAllIdentifiables()).toEqual([]);
    expect(countListeners()).toBe(0);
  });
});

// Four cases: each of the two steps ends late, once well and once with a failure, and neither
// ending may be noticed.
describe.each(['conversion', 'fonts'] as const)('a load that waits for its %s', (step) => {
  it.each([undefined, new Error('Too late')])('is overtaken in silence (%s)', async (failure) => {
    const log = recordLog();
    const hold = await holdUp(step);
    await keepExperience('B', showing('B'));
    const screen = openScreen('id=A');
    // The query may change only when "A" is held. Any sooner, the mock that works once could catch
    // "B" instead, and the test would wait for a text that never comes.
    await hold.isReached();
    screen.changeQuery('id=B');
    await screen.shows('This is B');
    await hold.end(failure);

    expect(screen.text()).toBe('This is B');
    expect(ExperienceService.getInstance()).toMatchObject({
      experienceId: 'B',
      experienceUrl: experiencePath('B'),
    });
    // A single event, that of "B": the overtaken load reports neither success nor failure.
    expect(events()).toEqual(['playingExperience 0']);
    expect([...dialogs, ...log.filter(({ level }) => level === 'error')]).toEqual([]);
  });

  it.each([undefined, new Error('Too late')])(
    'ends its job, and shows nothing, when the screen is left (%s)',
    async (failure) => {
      const hold = await holdUp(step);
      // A job has something waiting for the outcome, so even a load nobody looks at any more must
      // report its end.
      const screen = openScreen('id=A&job=true');
      await hold.isReached();
      screen.leave();
      await hold.end(failure);

      // One report and no more. Which path sends it depends on whether the view had already begun
      // to load, so only the name is compared and not the code.
      await expect.poll(events).toEqual([expect.stringContaining('playExperienceFailed')]);
      expect(dialogs).toEqual([]);
      expect(IdentifiableService.getAllIdentifiables()).toEqual([]);
    },
  );
});

describe('a failed load', () => {
  async function fail(query: string) {
    const screen = openScreen(query);
    // A failure shows exactly one dialog, and the tests below rely on it being the first in the
    // list.
    await expect.poll(() => dialogs).toHaveLength(1);
    return screen;
  }

  // Each row gives a description, the expected code and what to store first. The odd heights are
  // for checkPlayability: Number('tall') is NaN, which is not above 0, and 1e308 exceeds the
  // longest side of 2 ** 25 pixels, so both end with 20404.
  it.each<[string, number, () => Promise<void>]>([
    ['is not on the device', 20404, async () => {}],
    ['has lost its file', 20406, () => keepExperience('A', {}, {}, 'other.json')],
    ['is no JSON', 20406, () => keepExperience('A', '<html>')],
    ['cannot be converted', 20402, () => keepExperience('A', '{}')],
    ['has no scene', 20404, () => keepExperience('A', {})],
    ...['', 'tall', {}, 1e308].map((height): [string, number, () => Promise<void>] => [
      `is ${JSON.stringify(height)} high`,
      20404,
      () => keepExperience('A', { ...showing('A'), height: height as number }),
    ]),
    [
      'cannot be built',
      20403,
      () => keepExperience('A', { spaces: [{ name: 'No scene', visual: 'DefaultText' }] }),
    ],
  ])('of an experience that %s says %i', async (_, code, prepare) => {
    await prepare();
    const screen = await fail('id=A');
    // The pattern's "s" flag lets the dot match line breaks, as a stack runs over several lines.
    expect(dialogs).toMatchObject([{ code, message: expect.stringMatching(/\n\(stack: .+\)$/s) }]);
    // The loading box stays beneath the dialog, because a failed load never counts as loaded.
    expect(screen.text()).toContain('Loading experience');
    screen.leave();
    // Read after leaving, so it also shows that leaving adds no second report.
    expect(events()).toEqual([`playExperienceFailed ${code}`]);
  });

  // "OK" forces the exit unless the load belongs to a job. Without a job the first row gets out of
  // the kiosk to the dashboard; with one, the second row stays where it is.
  it.each([
    ['id=A&kiosk=true', ['/dashboard']],
    ['id=A&kiosk=true&job=true', []],
  ])('at "%s" leads on "OK" to %j', async (query, expected) => {
    await fail(query);
    dialogs[0].actions?.[0].callback?.();
    // An exit that must not happen can't be polled for, so both rows wait a moment before they
    // compare.
    await PromiseUtils.timeout(20);
    expect(exits).toEqual(expected);
  });

  it('takes its dialog away from the next experience', async () => {
    await keepExperience('B', showing('B'));
    const screen = await fail('id=A');
    screen.changeQuery('id=B');
    // Aborted within the same call that changes the query, long before "B" is on the screen.
    expect(dialogs[0].signal?.aborted).toBe(true);
    await screen.shows('This is B');
  });
});

describe('leaving', () => {
  const { Close, Panel } = EExitPreference;

  // Returns the live list of listeners. Removal empties this same array, so a test can both press
  // the button and see that nothing is left.
  function usePhoneShell() {
    const listeners: (() => void)[] = [];
    PhoneShell.application = {
      minimizeApp: vi.fn(),
      addListener: (_, listener) => listeners.push(listener),
      removeAllListeners: () => listeners.splice(0),
      exitApp: async () => void exits.push('closed'),
    };
    return listeners;
  }

  // Without a preference, desktop and Android close the application and the web goes to the
  // dashboard. The preference to close is not followed on the web, iOS, Tizen or BrightSign, which
  // go to the dashboard all the same.
  it.each([
    [Platform.Web, undefined, '/dashboard'],
    [Platform.Web, Close, '/dashboard'],
    [Platform.Desktop, undefined, 'closed'],
    [Platform.Desktop, Panel, '/dashboard'],
    [Platform.Android, undefined, 'closed'],
    [Platform.IOS, Close, '/dashboard'],
    [Platform.Tizen, Close, '/dashboard'],
    [Platform.BrightSign, Close, '/dashboard'],
  ])('on %s with the preference %s: %s', async (platform, preference, expected) => {
    const { player } = openScreen('');
    // Set after the screen has opened, so the exit meets the platform of the row but ngOnInit did
    // not.
    EnvironmentService.platform = platform;
    if (platform !== Platform.Web) {
      usePhoneShell();
    }
    vi.spyOn(SettingsService, 'getSettingValue').mockResolvedValue(preference);
    await player.exitExperience();
    expect(exits).toEqual([expected]);
    // The first request already says that nothing plays, as the status is sent before the
    // preference is looked up.
    expect(requests[0]).toMatchObject({
      action: AgentActionType.SetFullStatus,
      params: { playingExperienceInfo: undefined },
    });
  });

  it.each([
    ['id=A', ['/dashboard']],
    ['id=A&kiosk=true', []],
  ])('by the exit action at "%s" leads to %j', async (query, expected) => {
    await play(query);
    // An exit that the experience asks for is not forced, so a kiosk ignores it.
    running().exit();
    await PromiseUtils.timeout(20);
    expect(exits).toEqual(expected);
  });

  it('lets the device sleep again, which was kept awake', async () => {
    const device = DeviceService.getInstance();
    const calls: string[] = [];
    vi.spyOn(device, 'keepAwake').mockImplementation(async () => void calls.push('awake'));
    vi.spyOn(device, 'allowSleep').mockImplementation(async () => void calls.push('sleep'));
    const screen = await play();
    expect(PlayerScreen.isOpen).toBe(true);
    // Leaves by both ways, one after the other, and still expects a single "sleep": only the exit
    // lets the device sleep, not the destruction of the screen.
    await screen.player.exitExperience();
    screen.leave();
    expect(calls).toEqual(['awake', 'sleep']);
    expect(PlayerScreen.isOpen).toBe(false);
  });

  it('follows the back button on Android for as long as the screen is there', async () => {
    // Has to precede the opening, since ngOnInit decides then whether to listen to the back
    // button.
    EnvironmentService.platform = Platform.Android;
    const backButton = usePhoneShell();
    const screen = openScreen('');
    backButton[0]();
    await expect.poll(() => exits).toEqual(['closed']);
    expect(events()).toEqual(['playerStopped 0']);
    screen.leave();
    expect(backButton).toEqual([]);
  });

  it.each([
    ['fails', () => Promise.reject(new Error('Offline'))],
    ['never ends', () => new Promise(() => {})],
  ])('closes the window of play mode, also when the flush %s', async (_, flush) => {
    // Play mode takes its experience from a web server, not from the database, so nothing is
    // stored here.
    const file = { presentation: { id: 'A', name: 'A', width: 800, height: 600, ...showing('A') } };
    useWebServer({ 'http://localhost:8000/korvel/experience/kvx.json': JSON.stringify(file) });
    // Replaces the list from the hook above with one whose flush is answered as the row says. The
    // row that never ends shows that the player doesn't wait for the flush without limit.
    requests = answerCloudRequests(flush);
    const screen = openScreen('scrivel');
    await screen.shows('This is A');
    const experience = running();
    await screen.player.exitExperience();
    expect(experience.state).toBe(EElementState.Disposed);
    expect(exits).toEqual(['closed']);
    // Only the flush: play mode sends the agent neither events nor a status.
    expect(requests.map(({ action }) => action)).toEqual([AgentActionType.FlushDatapoints]);
  });
});

it('shows the log panel when the setting says so, however late that is known', async () => {
  let answer!: (showLogs: boolean) => void;
  // The setting stays unanswered until the experience plays, so the panel has to draw itself, long
  // after the first drawing of the screen.
  vi.spyOn(SettingsService, 'getSettingValue').mockReturnValue(
    new Promise((resolve) => (answer = resolve)),
  );
  const screen = await play();
  answer(true);
  await expect.poll(screen.text).toContain('Clear logs');
});

it('delivers what an action changes before the same frame is drawn', async () => {
  await play();
  const steps: string[] = [];
  running().subscribeToPropertyChanged('name', () => steps.push('delivered'));
  // Takes the place of the actions for one frame. The drawing is replaced only from within it, so
  // no earlier frame can record "drawn". The name changes after the first pass of the data engine,
  // so "delivered" can come first only through its second pass.
  vi.spyOn(TriggerActionEngine, 'update').mockImplementationOnce(async () => {
    running().name = 'Renamed';
    vi.spyOn(RenderEngine, 'update').mockImplementationOnce(() => {
      steps.push('drawn');
      return { work: false };
    });
    return { work: true };
  });
  RenderEngine.forceFullUpdate();
  await expect.poll(() => steps.length).toBe(2);
  expect(steps).toEqual(['delivered', 'drawn']);
});
