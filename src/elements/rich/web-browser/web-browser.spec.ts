/*
 * Tests the web browser element with its view on a test screen, while the network checks wait for
 * answers from the test. holdChecks() comes before open(), so that the first check is held
 * already. open() shows the element and returns it with raised(), which empties the list of
 * triggers, so that an expectation covers only what happened since the last call. Later tests look
 * into the frame itself, to tell a page that is loaded again from one that merely scrolls.
 */
import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DesktopShell, type DesktopShellChannel } from '../../../core/platform/desktop-shell';
import { Platform } from '../../../core/platform/platform';
import { useDevice } from '../../../testing/stand-ins/device';
import { TestScreen } from '../../../testing/test-screen';
import { findFramingRefusal } from './embedding-check';
import type { WebBrowserModel } from './web-browser';
import './web-browser-component';

/**
 * The same origin is needed: of a page from elsewhere, the tests could read neither the location
 * nor the document. The query tells pages apart, so page('a') ends in "?a".
 */
const page = (name: string) => `${location.origin}/assets/icon.svg?${name}`;

/** Gives the embedding checks, which the test answers with headers. */
function holdChecks() {
  // In the order of the requests: answers[1] belongs to the second one. A request stays pending
  // until its entry is called; without headers it gets a plain success.
  const answers: ((headers?: HeadersInit) => void)[] = [];
  const spy = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(
      () =>
        new Promise((resolve) =>
          answers.push((headers) => resolve(new Response(null, { headers }))),
        ),
    );
  onTestFinished(() => spy.mockRestore());
  return answers;
}

async function open(properties = {}) {
  const screen = TestScreen.open();
  const browser = await screen.show<WebBrowserModel>({
    type: 'WebBrowser',
    name: 'Web',
    properties,
  });
  // slice(5) cuts what stands before the name of the trigger. Names that the pattern doesn't
  // match, such as LinkClicked, are dropped and can't fail a test.
  const raised = () =>
    screen.triggers
      .splice(0)
      .map((text) => text.slice(5))
      .filter((name) => /Url|Browsed|[lL]oad/.test(name));
  return { screen, browser, raised };
}

it('keeps a history of the addresses that its whitelist allows', async () => {
  // Gives the two pieces "a.test" and ".invalid/b": blanks are trimmed, and nothing remains behind
  // the last comma.
  const { browser, raised } = await open({ navigationWhitelist: ' a.test; .invalid/b,' });
  // With nothing to go back to, no BrowsedBack may appear in the first expectation.
  browser.backward();
  for (const address of ['a.test', 'https://a.test', '', 'http://x.invalid/b', 'c.test']) {
    browser.openUrl(address);
  }
  // Only the first and the fourth address are new and allowed. The second equals the first once
  // that has its scheme, the empty one is ignored, and the last is refused.
  expect(raised()).toEqual(['UrlChanged', 'UrlChanged', 'ForbiddenUrlRequested']);
  browser.backward();
  expect(browser.currentURL).toBe('https://a.test');
  browser.forward();
  expect(browser.currentURL).toBe('http://x.invalid/b');
  browser.backward();
  // A new address drops what lay ahead, so the forward() that follows neither moves nor raises
  // anything.
  browser.changeHomePage('a.test/home');
  browser.forward();
  expect(browser.currentURL).toBe('https://a.test/home');
  expect(raised()).toEqual(['BrowsedBack', 'BrowsedForward', 'BrowsedBack', 'UrlChanged']);
  // Before the next display frame, in which the view would ask the network for it.
  browser._currentURL = '';
});

it('reloads once for two reloads at a time, and keeps an address that is set meanwhile', async () => {
  holdChecks();
  const { screen, browser, raised } = await open({ homePage: page('a') });
  browser.reload();
  browser.reload();
  await screen.clock.advance(20);
  expect([browser.currentURL, raised()]).toEqual([page('a'), ['Reloaded']]);
  browser.reload();
  // The current address is empty at this moment. The page that is being reloaded must still get
  // into the history, which the backward() below proves.
  browser.openUrl(page('b'));
  await screen.clock.advance(20);
  await screen.remakeViews();
  expect(screen.find<HTMLIFrameElement>('iframe').src).toBe(page('b'));
  browser.backward();
  expect(browser.currentURL).toBe(page('a'));
});

it('lets no slow answer for an earlier page hide a later one', async () => {
  const checks = holdChecks();
  const { screen, browser, raised } = await open({ homePage: page('a') });
  await screen.clock.until(() => checks.length === 1);
  browser.openUrl(page('b'));
  await screen.clock.until(() => checks.length === 2);
  checks[1]();
  await screen.clock.settle();
  // The late refusal belongs to the page that was left. It may neither raise FailedToLoad nor hide
  // the second page.
  checks[0]({ 'X-Frame-Options': 'DENY' });
  await screen.clock.advance(20);
  expect(raised()).toEqual(['UrlChanged', 'Loaded']);
  expect(screen.find('iframe').style.opacity).toBe('1');
});

it('shows a page that failed in the desktop shell once a reload succeeds', async () => {
  const listeners = new Set<Parameters<DesktopShellChannel['on']>[1]>();
  DesktopShell.channel = {
    send: () => undefined,
    on: (_name, listener) => listeners.add(listener),
    removeListener: (_name, listener) => listeners.delete(listener),
  };
  // The channel is static and would otherwise be there for later tests too.
  onTestFinished(() => void (DesktopShell.channel = undefined));
  const checks = holdChecks();
  const { screen, browser } = await open({ homePage: page('a') });
  await screen.remakeViews();
  // The view that was replaced must have removed its listener; otherwise there would be two.
  expect(listeners.size).toBe(1);
  listeners.forEach((listener) => listener({}, page('a'), 'No network'));
  expect(screen.find('.error-container').textContent).toContain('message: No network');
  // Forgets the requests made so far, so that checks[0] is the one of the reload. The array must
  // stay the same, as the spy goes on adding to it.
  checks.length = 0;
  browser.reload();
  await screen.clock.advance(20);
  await screen.clock.until(() => checks.length > 0);
  checks[0]();
  await screen.clock.until(() => screen.findAll('.error-container').length === 0);
});

it.for([
  ['player', Platform.Web, "frame-ancestors 'none'", false],
  ['player', Platform.IOS, 'Frame-Ancestors *', true],
  ['player', Platform.IOS, "default-src 'self'", false],
  [
    'embedded-experience',
    Platform.Web,
    "frame-ancestors 'self' https://play.korvel.example",
    false,
  ],
  [
    'embedded-experience',
    Platform.Web,
    'frame-ancestors a; img-src https://play.korvel.example',
    true,
  ],
] as const)('in the %s on %s, "%s" refuses: %s', async ([kind, platform, policy, refuses]) => {
  useDevice(platform);
  EnvironmentService.applicationKind = kind;
  const checks = holdChecks();
  const refusal = findFramingRefusal(page('a'), new AbortController().signal);
  // The request is there without any waiting, so findFramingRefusal() has to call fetch before it
  // first awaits something. In the last row the host stands under img-src only, which doesn't
  // count as leave to frame the page.
  checks[0]({ 'Content-Security-Policy': policy });
  expect((await refusal) !== undefined).toBe(refuses);
});

it('comes back from where a script has led its frame when it is asked to, and stays there for a binding', async () => {
  holdChecks();
  const { screen, browser, raised } = await open({ homePage: page('a') });
  // Looked up anew each time, since coming back can replace the frame, and for a moment there may
  // be none.
  const frame = () => screen.findAll<HTMLIFrameElement>('iframe').at(0);
  const shown = () => frame()?.contentWindow?.location.search;
  await screen.clock.until(
    () => shown() === '?a' && frame()?.contentDocument?.readyState === 'complete',
  );
  browser.openUrl(page('a'));
  // A reload would have emptied the address at once, so this shows that none has begun while the
  // frame is still at its page.
  expect(browser.currentURL).toBe(page('a'));

  const leave = async () => {
    // A page that is left within its "load" event would count as the arrival.
    const [navigation] = frame()!.contentWindow!.performance.getEntriesByType('navigation');
    await screen.clock.until(() => (navigation as PerformanceNavigationTiming).loadEventEnd > 0);
    // Changes the page inside the frame, as a script in it would; the model's address stays the
    // same.
    frame()!.contentWindow!.location.href = page('form');
    await screen.clock.until(() => browser.isFrameElsewhere);
  };
  await leave();
  // Assigns as a binding does. The setter ignores an address that is already current, so the frame
  // stays at the form.
  browser.homePage = page('a');
  await screen.clock.advance(20);
  expect(shown()).toBe('?form');
  for (const comeBack of [
    () => browser.openUrl(page('a')),
    () => browser.changeHomePage(page('a')),
  ]) {
    comeBack();
    await screen.clock.until(() => shown() === '?a');
    await screen.clock.until(() => !browser.isFrameElsewhere);
    await screen.clock.advance(100);
    await leave();
  }
  // There is no history to go back to: coming back twice has neither added an entry nor raised
  // Reloaded or UrlChanged.
  browser.backward();
  expect(raised()).toEqual([]);
});

it('comes back from a form after a link to a part of the page, and leaves the answer its own links', async () => {
  holdChecks();
  // As links bring it.
  const home = '%C3%BC';
  const { screen, browser } = await open({ homePage: page('ü') });
  const shown = () => screen.findAll<HTMLIFrameElement>('iframe').at(0)?.contentDocument;
  const showsAt = (end: string) =>
    screen.clock.until(() => shown()?.readyState === 'complete' && shown()!.URL.endsWith(end));
  await showsAt(`?${home}`);
  await screen.clock.advance(20);
  const first = shown();
  // Spelled differently from the home page, yet the same page once "ü" is encoded. The frame only
  // scrolls and keeps its document.
  browser.openUrl(page(`${home}#part`));
  await showsAt(`?${home}#part`);
  expect(shown()).toBe(first);

  shown()!.location.href = page('form');
  await screen.clock.until(() => browser.isFrameElsewhere);
  browser.openUrl(page(`${home}#part`));
  await showsAt(`?${home}#part`);
  await screen.clock.advance(20);

  // As a form does that is answered at its own address.
  shown()!.location.reload();
  await screen.clock.until(() => browser.isFrameElsewhere);
  const answer = shown()!;
  const link = document.createElement('a');
  link.href = '#results';
  answer.documentElement.append(link);
  // The view gives the link its target some time after it was added; a click before that would
  // test something else.
  await screen.clock.until(() => link.target === '_blank');
  link.click();
  await showsAt(`?${home}#results`);
  expect(shown()).toBe(answer);
  browser.openUrl(page('ü#end'));
  await showsAt(`?${home}#end`);
  // Although only the part behind "#" differs, the answer of the form must give way to the page,
  // so a new document is expected.
  expect(shown()).not.toBe(answer);
});
