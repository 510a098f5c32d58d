/*
 * Runs the import of plug-ins against scripts made up on the spot, and checks which are requested,
 * whose code is in force and what the player keeps as its own. A stub on the page's head swaps
 * each requested address for generated code, which the browser then really runs. That code
 * registers a class bearing the number of its request, so a test can tell a fresh load from a
 * remembered one. The registries and the page's globals are shared by the tests, which is why most
 * plug-in names differ from test to test.
 */
import { ConverterService } from '../core/binding/converters/converter-service';
import { Asset } from '../core/declaration/asset';
import { Factory } from '../core/declaration/factory';
import type { ExperienceConfiguration } from '../core/element-json/records';
import { EnvironmentService } from '../core/environment/environment-service';
import { ExperienceService } from '../core/experience/experience-service';
import { LoggerService } from '../core/logging/logger-service';
import { Scene } from '../runtime/experience/scene';
import { TestClock } from '../testing/test-clock';
import * as core from './core-namespace';
import { importPlugins } from './import-plugins';

const folder = 'https://cloud.test/xp/X1';

/** Answers the page's requests for scripts with plug-ins that register the type, marked with their number. */
function servePlugins(type?: string): string[] {
  const requested: string[] = [];
  // Bound before the spy replaces it, or the stub would call itself without end.
  const append = document.head.appendChild.bind(document.head);
  // Makes the experience's address the folder that plug-ins must lie in, instead of one in the
  // file cache.
  vi.spyOn(EnvironmentService, 'isCachingOnFileSystem').mockReturnValue(false);
  vi.spyOn(document.head, 'appendChild').mockImplementation((node) => {
    if (node instanceof HTMLScriptElement) {
      // The file name serves as the plug-in's global, so it must be a valid identifier.
      const name = /(\w+)\.js$/.exec(node.src)?.[1];
      // Like a bundler's entry script, it prefers a file that the page has been given before.
      const code = `(self.webpackChunk${name} ??= []).push(${requested.push(node.src)});
      var ${name} = {
        init(shared) { this.core = Object.values(shared['@korvel/core'])[0].lib(); },
        get() {
          if ('${name}' === 'Broken') throw new Error('Broken');
          const { Asset, Converter, KorvelElement } = this.core;
          const declare = () => {
            class Thing extends KorvelElement { static number = self.webpackChunk${name}[0]; }
            Asset({ name: '${type ?? name}' })(Thing);
            Converter()(Thing, 'add', { value: () => 'much more' });
          };
          if ('${name}' !== 'Silent') return declare;
          return new Promise((resolve) => (this.answer = () => resolve(declare)));
        },
      };`;
      // The real address was noted while the code was put together; from here on the element no
      // longer has it.
      node.src = `data:text/javascript,${encodeURIComponent(code)}`;
    }
    return append(node);
  });
  onTestFinished(() => void vi.restoreAllMocks());
  return requested;
}

/**
 * Plays one experience after another, as each call counts as a new one. A resource is named after
 * its file, so equal file names mean the same plug-in.
 */
function play(experienceUrl: string | null, uris: string[], lastModificationDate?: string) {
  ExperienceService.getInstance().experienceUrl = experienceUrl;
  const resources = uris.map((uri, index) => ({
    korvelId: `r-${index}`,
    type: 'interface-asset',
    name: /(\w+)\.js$/.exec(uri)?.[1],
    uri,
  }));
  return importPlugins({ resources, lastModificationDate } as ExperienceConfiguration);
}

/**
 * Undefined for an unknown type, and also for a type of the player's own, which carries no number.
 */
const numberOf = (type: string) =>
  (Factory.getConstructorByName(type) as { number?: number } | undefined)?.number;

// In turn: a sibling folder that merely begins alike (X10 against X1), a climb with "..", the same
// climb encoded, one whose slash is encoded, and two experiences without a folder. An empty
// address must not pass for the page's own, against which it would otherwise be resolved.
it.each([
  [folder, `${folder}0/Foreign.js`],
  [folder, `${folder}/../other/Foreign.js`],
  [`${folder}/`, `${folder}/%2E%2E/other/Foreign.js`],
  [folder, `${folder}/..%2Fother/Foreign.js`],
  ['', `${location.origin}/Foreign.js`],
  [null, `${folder}/Foreign.js`],
])('runs no code from outside the folder %s: %s', async (experienceUrl, uri) => {
  const requested = servePlugins();
  await play(experienceUrl, [uri]);
  expect(requested).toEqual([]);
});

it('loads each plug-in once, whatever becomes of the others', async () => {
  const requested = servePlugins();
  const debug = vi.spyOn(LoggerService, 'debug');
  const uris = ['Broken', 'WeatherMap', 'Weather', 'Weather'].map((name) => `${folder}/${name}.js`);
  await play(`${folder}/`, uris);
  // The fourth address repeats the name 'Weather', so three requests remain. 'Broken' uses up
  // number 1, which leaves 2 and 3 for the others.
  expect(requested).toEqual(uris.slice(0, 3));
  expect([numberOf('WeatherMap'), numberOf('Weather')]).toEqual([2, 3]);
  expect(debug.mock.calls.map((call) => call[2])).toEqual(["Plug-in 'Broken' is skipped."]);
});

it('goes on without a plug-in that never answers, and says so', async () => {
  const clock = TestClock.install();
  servePlugins();
  const warn = vi.spyOn(LoggerService, 'warn');
  const page = window as { Silent?: { answer?: () => void } };
  const loading = play(folder, [`${folder}/Silent.js`, `${folder}/Answering.js`]);
  // The answer exists only once the plug-in has been asked for its code. Moving the clock before
  // that could miss the wait that is to run out.
  await clock.until(() => page.Silent?.answer !== undefined);
  await clock.advance(30_000);
  await loading;
  expect([numberOf('Silent'), numberOf('Answering')]).toEqual([undefined, 2]);
  expect(warn.mock.calls.join()).toMatch(/'Silent' does not answer/);

  // The next experience has begun, so an answer to the former one must no longer change a
  // converter.
  await play(folder, []);
  const add = ConverterService.findConverter('add');
  page.Silent?.answer?.();
  await clock.advance(0);
  expect(ConverterService.findConverter('add')).toBe(add);
});

// The repeated Monday keeps number 1. A new date or another folder loads again, and so does the
// return to the first folder, since the other experience's plug-in has taken the name meanwhile.
it("gives each experience, and each update of it, its own plug-in's code", async () => {
  servePlugins();
  const other = 'https://cloud.test/xp/X2';
  const numbers = [];
  for (const [url, date] of [
    [folder, 'Monday'],
    [folder, 'Monday'],
    [folder, 'Tuesday'],
    [other, 'Tuesday'],
    [folder, 'Tuesday'],
  ]) {
    await play(url, [`${url}/Queue.js`], date);
    numbers.push(numberOf('Queue'));
  }
  expect(numbers).toEqual([1, 1, 2, 3, 4]);
});

it('lets what a plug-in declares count in the experiences that ship it, and nowhere else', async () => {
  const requested = servePlugins('Sundial');
  await play(folder, []);
  class Sundial {}
  // The player's own type, loaded when an experience uses it.
  Asset({ name: 'Sundial' })(Sundial);
  // Taken while no plug-in is shipped, as the measure for the rounds below.
  const add = ConverterService.findConverter('add');

  // Shipped, not shipped, shipped again: the third round must bring the declarations back without
  // a second request.
  for (const uris of [[`${folder}/Dial.js`], [], [`${folder}/Dial.js`]]) {
    await play(folder, uris);
    const isShipped = uris.length > 0;
    expect(Factory.getConstructorByName('Sundial') !== Sundial).toBe(isShipped);
    expect(ConverterService.findConverter('add') !== add).toBe(isShipped);
  }
  expect(requested).toHaveLength(1);
});

it("lets no plug-in replace one of the player's own types", async () => {
  const requested = servePlugins('Scene');
  await play(folder, [`${folder}/Impostor.js`]);
  // The script did run, so it is the registration that was refused and not the address.
  expect(requested).toHaveLength(1);
  expect(Factory.getConstructorByName('Scene')).toBe(Scene);
});

// 'Clock' has a stored name for this property already and keeps it, while 'Sundial' has none and
// takes the plug-in's. The old type 'Variable' is taken as well.
it("leaves the player's own types their stored names", () => {
  for (const type of ['Clock', 'Sundial']) {
    core.PTADictionary({ type, oldType: 'Variable', properties: { Timezone: 'shadow' } })(class {});
  }
  const names = ['Clock', 'Sundial'].map((type) =>
    core.PTADictionaryService.convertProperty('Timezone', type),
  );
  expect(names).toEqual(['timezone', 'shadow']);
  expect(core.PTADictionaryService.convertOldType('Variable')).toBe('GlobalVariable');
});

it("leaves the page its global of a plug-in's name", async () => {
  const requested = servePlugins();
  const { Geolocation } = window;
  // The second date stands for an update, which would make an ordinary plug-in load anew.
  for (const date of ['Monday', 'Tuesday']) {
    await play(folder, [`${folder}/Geolocation.js`], date);
  }
  expect([requested, window.Geolocation]).toEqual([[], Geolocation]);
});

// Both names must give the very same class, or static state and instanceof checks would differ
// between plug-ins.
it('offers the second names that published plug-ins use', () => {
  expect(core.SentryService).toBe(core.CrashReportService);
  expect(core.XScriptLine).toBe(core.XScriptCommand);
  expect(core.TwitterUser).toBe(core.TweetUser);
});
