/*
 * Checks the basic assets in a browser, by their computed styles, pictures and texts. The first
 * test links several assets by actions, so that each touch shows its effect on another asset. The
 * second follows the keyboard focus from a text field through the buttons. Both look repeatedly or
 * pause, because the page changes some time after the input.
 */
import { expect } from 'vitest';
import { mediaFiles } from './support/media';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

const dot = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><circle cx="1" cy="1" r="1"/></svg>`;
const shipped = (name: string) => `player://data/DefaultAssets/${name}.png`;
/**
 * Spreads the assets down the scene, so that none covers another and touches can aim at a height.
 */
const at = (y: number) => ({ box: { y } });

it('plays pictures, shapes, buttons and the gauge under their stored names', async ({
  page,
  play,
  touch,
}) => {
  const grey = { backgroundColor: '#eeeeee' };
  // The actions form a chain: pressing "Unlock" enables "Fill", and releasing "Fill" sets the
  // gauge to 75. Apart from that, checking "Round" rounds the corners of "Box".
  const items = [
    asset('Image', 'Dot', {
      ...at(50),
      properties: { source: 'player://data/dot.svg', displayFillBehavior: 'Deform' },
    }),
    asset('Rectangle', 'Box', { ...at(150), properties: { cornerRadius: 5, borderThickness: 2 } }),
    asset('Linear Gauge', 'Gauge', {
      ...at(250),
      properties: {
        sourceEmptyGauge: shipped('DefaultEmptyGauge'),
        sourceFullGauge: shipped('DefaultFullGauge'),
        gaugeDirectionMode: 'RightToLeft',
        ratioValue: 10,
      },
    }),
    asset('Button', 'Fill', {
      ...at(350),
      properties: { ...grey, enabled: false },
      attachments: [
        on('Released', action('setRatioValue', 'Home/Layer/Gauge', { dRatioValue: 75 })),
      ],
    }),
    asset('ImageButton', 'Unlock', {
      ...at(450),
      properties: { releasedImage: 'player://data/dot.svg', pressedImage: shipped('DefaultImage') },
      attachments: [on('Pressed', action('enable', 'Home/Layer/Fill'))],
    }),
    asset('ToggleButton', 'Round', {
      ...at(550),
      container: 'Static',
      properties: { ...grey, checkedVeilColor: '#008000' },
      attachments: [on('Checked', action('setCornerRadius', 'Home/Layer/Box', { radius: 30 }))],
    }),
    asset('ImageToggleButton', 'Follower', at(650)),
  ];
  await play(experience([scene('Home', items)]), { 'dot.svg': dot });
  // Polls the computed value, so expectations use the browser's spelling, such as "rgb(0, 128, 0)"
  // for "#008000".
  const style = (selector: string, name: string) =>
    expect.poll(() =>
      page
        .locator(selector)
        .evaluate((node, wanted) => getComputedStyle(node).getPropertyValue(wanted), name),
    );
  const picture = (view: string) =>
    expect.poll(() => page.locator(`${view} img.shown`).getAttribute('src'));

  await picture('korvel-image').toMatch(/dot\.svg/);
  await style('korvel-image img', 'object-fit').toBe('fill');
  await style('.rectangle', 'border-width').toBe('2px');
  await style('.rectangle', 'border-radius').toBe('5px');
  // Filling from right to left at a ratio of 10 cuts 90% off the left side. At 75, further down,
  // 25% is cut.
  await style('.gauge-full', 'clip-path').toBe('inset(0px 0px 0px 90%)');
  await style('.button', 'opacity').toBe('0.3');

  // Held down at first, because the pressed picture shows only until the release.
  await touch.press(page.locator('korvel-image-button'));
  await picture('korvel-image-button').toMatch(/DefaultImage/);
  await touch.release();
  await style('.button', 'opacity').toBe('1');
  await touch.tap(page.locator('korvel-button'));
  await style('.gauge-full', 'clip-path').toBe('inset(0px 0px 0px 25%)');

  // Two visitors at once, whose fingers do not keep still.
  await touch.press({ x: 500, y: 550 }, 0);
  await touch.press({ x: 500, y: 650 }, 1);
  // Six pixels of movement must still count as a tap.
  await touch.move({ x: 506, y: 550 }, 0);
  await touch.release(0);
  await touch.release(1);
  await style('.toggle-button', 'background-color').toBe('rgb(0, 128, 0)');
  await style('.rectangle', 'border-radius').toBe('30px');
  // This button was given no pictures, so the player's own one for the checked state is expected.
  await picture('korvel-image-toggle-button').toMatch(/toggle-button-checked\.png/);
});

it('keeps the Tab key in an edit, as scanners need it, and after Escape leads it to buttons, which Enter and Space press', async ({
  page,
  play,
}) => {
  const say = (words: string) =>
    on('Released', action('changeText', 'Home/Layer/Sign', { text: words }));
  await play(
    experience([
      scene('Home', [
        text('Sign', at(50)),
        asset('TextInput', 'Name', at(150)),
        asset('Audio', 'Tone', { ...at(300), properties: { source: 'player://data/tone.mp3' } }),
        asset('Button', 'Go', {
          ...at(450),
          properties: { text: 'Go' },
          attachments: [say('Gone')],
        }),
        asset('ImageButton', 'Come', {
          ...at(600),
          properties: { text: 'Come' },
          attachments: [say('Back')],
        }),
      ]),
    ]),
    mediaFiles,
  );
  await page.getByLabel('Play', { exact: true }).waitFor();
  const focused = page.locator(':focus');
  // Moves the focus into the text field, the first stop of the scene.
  await page.keyboard.press('Tab');
  // A scanner types a code and ends it with Tab. Both codes must land in the same field, one after
  // the other and without a tab character between them.
  for (const code of ['12 a', '34 b']) {
    await page.keyboard.type(code);
    await page.keyboard.press('Tab');
    // A field that is still edited takes the focus back.
    await page.waitForTimeout(200);
  }
  expect(await page.locator('textarea').inputValue()).toBe('12 a34 b');
  // Ends the edit, after which Tab moves the focus on.
  await page.keyboard.press('Escape');
  const stops: string[] = [];
  // Each entry is one stop: Tab reaches it, and a second key, if there is one, presses it.
  for (const keys of [['Tab'], ['Tab'], ['Tab', 'Enter'], ['Tab', 'Space']]) {
    for (const key of keys) await page.keyboard.press(key);
    await page.waitForTimeout(200);
    // Controls without a label are known by their text.
    stops.push((await focused.getAttribute('aria-label')) ?? (await focused.innerText()));
    // Only a pressed button changes the sign, so the last two stops add two words each and the
    // four entries give six. The pattern fits the sign in all its states but neither button's
    // text.
    if (keys.length > 1) stops.push(await page.getByText(/Sign|Gone|Back/).innerText());
  }
  expect(stops).toEqual(['Rewind', 'Play', 'Go', 'Gone', 'Come', 'Back']);
});
