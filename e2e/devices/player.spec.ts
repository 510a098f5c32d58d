import { expect, onTestFinished } from 'vitest';
import { demoAccount } from '../../dev/cloud/services/accounts';
import type { DeviceKind } from '../../dev/devices/device';
import { listen } from '../../scripts/serve.js';
import { useDevice } from '../support/device';
import { it } from '../support/player';
import { action, experience, goTo, on, scene, text } from '../support/stored';
import { TouchScreen } from '../support/touch-screen';

/** A text that only the adapters of that platform hold. */
const marks: Record<DeviceKind, string> = {
  tizen: 'PlayerSSSPTizen',
  brightsign: 'PlayerBrightSign',
  desktop: 'PlayerRaspberryPi',
  phone: 'No plugin usbserial loaded !',
};

it.for(Object.keys(marks) as DeviceKind[])(
  'plays on %s, with the adapters of no other platform',
  async (kind, { page, play, touch }) => {
    // The device and the request listener both come before `play`, or the chunks requested during
    // start-up would be missed.
    await useDevice(page, kind);
    const scripts = new Set<string>();
    page.on('request', (request) => {
      if (/\/chunk-.*\.js$/.test(request.url())) scripts.add(request.url());
    });
    // The tap into a second scene shows that the player also takes input on this device, and gives
    // it time to request its chunks before they are counted.
    const door = text('Enter', { attachments: [on('Tapped', goTo('Inside'))] });
    await play(experience([scene('Home', [door]), scene('Inside', [text('Welcome')])]));
    await touch.tap(page.getByText('Enter'));
    await page.getByText('Welcome').waitFor();

    const code = await Promise.all([...scripts].map(async (url) => (await fetch(url)).text()));
    // All chunks are searched as one text. On tizen the result has to be exactly
    // `['PlayerSSSPTizen']`: a second entry means that another platform's adapters were loaded, an
    // empty list that its own were not.
    const loaded = Object.values(marks).filter((mark) => code.join().includes(mark));
    expect(loaded).toEqual([marks[kind]]);
  },
);

it.for<[DeviceKind, string, string]>([
  ['tizen', 'PlayerSSSPTizen', 'Stand-in display'],
  ['brightsign', 'PlayerBrightSign', 'Stand-in signage player'],
  ['desktop', 'PlayerWindows', 'Stand-in desktop'],
  ['phone', 'PlayerAndroid', 'Stand-in phone'],
])(
  'tells the cloud that it is %s, and its name',
  async ([kind, application, name], { page, cloud }) => {
    await useDevice(page, kind);
    // The page was open before the device was set, so it is loaded again to let the start-up run
    // on that device.
    await page.reload();
    await page.getByLabel('Email address').fill(demoAccount.email);
    await page.keyboard.press('Enter');
    await page.getByPlaceholder('Insert password').fill(demoAccount.password);
    await page.keyboard.press('Enter');
    await page.waitForURL('**/dashboard');
    // The sign-in is known by the `"pwd"` field in its body. It is looked for only after the
    // dashboard has opened, when the request must have been recorded.
    const signIn = cloud.requests.find(({ body }) => body.includes('"pwd"'))!;
    expect(JSON.parse(signIn.body)).toMatchObject({
      application,
      deviceName: encodeURIComponent(name),
    });
  },
);

it('plays while a machine that has just been switched on does not know itself yet', async ({
  signedInPage: page,
  address,
  cloud,
  expectedErrors,
}) => {
  // Has to match the message with which the route below answers.
  expectedErrors.push(/still starting/);
  await useDevice(page, 'desktop');
  await page.clock.install();
  // Looks at the path alone, so the host and port of the query do not matter. It is kept in a
  // constant because `unroute` needs the same function again.
  const isQuery = ({ pathname }: URL) => pathname.includes('/hardware/');
  // The failure stands only in the body of an otherwise successful answer. Without the header the
  // browser would withhold a cross-origin answer, and the player would see a network error instead
  // of this message.
  await page.route(isQuery, (route) =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: { failure: { message: 'still starting' } },
    }),
  );
  // Collects the device id from each request body that holds one under either key; other requests
  // add nothing. An empty id is collected too, because `??` replaces only null and undefined.
  const findDevices = () =>
    cloud.requests.flatMap(
      ({ body }) => /"(?:deviceId|DeviceKey)":"([^"]*)"/.exec(body)?.[1] ?? [],
    );
  // Requests made before this point may already hold ids, so the checks below look only at what
  // comes after this index.
  const known = findDevices().length;
  await page.goto(address);
  /** Each look is a second later for the player. */
  const later = <T>(look: () => T) =>
    expect.poll(async () => {
      await page.clock.fastForward(1000);
      return look();
    });
  await later(() => page.locator('korvel-dashboard').count()).toBe(1);
  // While the query fails, no id may be sent at all, not even an empty one.
  expect(findDevices().slice(known)).toEqual([]);

  // From here on the query gets its real answer, and the player has to ask again by itself, as the
  // page is not reloaded.
  await page.unroute(isQuery);
  await later(() => findDevices().length).toBeGreaterThan(known);
  for (const device of findDevices().slice(known)) {
    expect(device).toMatch(/^5-(\w{32}\|){5}1-\w{32}$/);
  }
});

it('plays on a phone whose plug-ins never answer', async ({ page, play }) => {
  const device = await useDevice(page, 'phone');
  await page.clock.install();
  let questions = 0;
  // The counter lives in the test process; the page can reach it only through this exposed
  // function.
  await page.exposeFunction('noteQuestion', () => questions++);
  // Runs in the page before the player's own scripts, and needs `window.Capacitor` to be there by
  // then.
  await page.addInitScript(() => {
    const { Capacitor: shell, noteQuestion } = window as unknown as {
      Capacitor: { nativePromise: (plugin: string, ...call: unknown[]) => Promise<unknown> };
      noteQuestion: () => void;
    };
    const { nativePromise } = shell;
    shell.nativePromise = (plugin, ...call) =>
      ['Device', 'KeepAwake'].includes(plugin)
        ? new Promise(() => noteQuestion())
        : nativePromise(plugin, ...call);
  });
  // Not awaited yet, because the clock has to move while the player is still starting.
  const playing = play(experience([scene('Home', [text('Welcome')])]));
  // The jump must come after the first question. Made earlier, it would be over before the player
  // had begun to wait for an answer.
  await expect.poll(() => questions).toBeGreaterThan(0);
  await page.clock.fastForward(5000);
  await playing;
  await page.getByText('Welcome').waitFor();
  expect(device.calls.flat()).not.toContain('KeepAwake.keepAwake');
});

it('tells the desktop shell that it is a kiosk', async ({ page, address }) => {
  const device = await useDevice(page, 'desktop');
  await page.goto(`${address}?kiosk=true`);
  await page.getByRole('main').waitFor();
  expect(device.calls).toContainEqual(['update-kiosk-mode', true, false]);
});

it('stays awake while a visitor works in a foreign page', async ({ browser, page, play }) => {
  const site = await listen((_path, response) => {
    response.writeHead(200, { 'content-type': 'text/html' });
    // The page stops each touch at its body, so a listener that waits for it to bubble up to the
    // document would hear nothing. The link changes only the fragment, so the page and the script
    // in it stay loaded.
    response.end('<body ontouchstart="event.stopPropagation()"><a href="#menu">Menu</a>');
  });
  onTestFinished(site.close);
  // In a window of its own: of two pages in one, the browser draws the hidden one once a second.
  const foreignPage = await browser.newPage({ hasTouch: true });
  onTestFinished(() => foreignPage.close());
  await foreignPage.goto(site.address);
  const touch = await TouchScreen.of(foreignPage);
  const device = await useDevice(page, 'phone');
  await page.clock.install();

  const timeoutInSeconds = 4;
  const open = action('CallURL', undefined, { url: `inappbrowser://open(${site.address})` });
  const browsing = scene('Browsing', [text('Browsing')], {
    attachments: [{ inactivityTrigger: { timeoutInSeconds, actions: [goTo('Gone')] } }],
  });
  const home = scene('Home', [
    text('Open', { attachments: [on('Tapped', open)] }),
    text('Begin', { box: { y: 100 }, attachments: [on('Tapped', goTo('Browsing'))] }),
  ]);
  await play(experience([home, browsing, scene('Gone', [text('Gone')])]));
  await page.getByText('Open').tap();

  // What the shell does: it runs the script that it is given, and passes the page's messages on.
  await expect.poll(() => device.emit('browser.loadstop')).toBe(1);
  const findScript = () => device.calls.find(([name]) => name === 'browser.executeScript')?.[1];
  await expect.poll(findScript).toBeDefined();
  const messages: { type: string }[] = [];
  // A message is listed only after the device has passed it on, so the checks on `messages` also
  // tell that the player's side was served first.
  await foreignPage.exposeFunction('passOn', async (message: string) => {
    const data = JSON.parse(message);
    await device.emit('browser.message', { type: 'message', data });
    messages.push(data);
  });
  // The handler has to exist before the script posts to it. The script runs twice on purpose: the
  // single `linkClicked` expected below shows that a second run does not report everything double.
  await foreignPage.evaluate(`webkit = { messageHandlers: { cordova_iab: { postMessage: passOn } } };
    ${findScript()}; ${findScript()}`);
  await touch.tap(foreignPage.getByText('Menu'));
  await expect.poll(() => messages.map(({ type }) => type)).toContain('click');
  expect(messages.filter(({ type }) => type === 'linkClicked')).toEqual([
    { type: 'linkClicked', url: `${site.address}#menu` },
  ]);

  await page.getByText('Begin').tap();
  await page.getByText('Browsing').waitFor();
  // Each round moves the clock by 4 * 250 = 1000 ms, so six rounds make 6 seconds, more than the 4
  // seconds of the trigger. The scene survives only if the drags in the foreign page restart its
  // countdown.
  for (let drag = 0; drag < 6; drag++) {
    // Each drag has to bring a new message before the clock moves, or the countdown could run on
    // without it.
    const heard = messages.length;
    await touch.drag({ x: 300, y: 300 }, { x: 300, y: 400 });
    await expect.poll(() => messages.length).toBeGreaterThan(heard);
    await page.clock.fastForward(timeoutInSeconds * 250);
  }
  expect(await page.getByText('Gone').count()).toBe(0);
  // Without further touches the full 4 seconds end the scene, which shows that the trigger was
  // working all along.
  await page.clock.fastForward(timeoutInSeconds * 1000);
  await page.getByText('Gone').waitFor();
});
