/*
 * Types into the text inputs of played experiences, with a real keyboard and with the player's own
 * on the touch screen, and compares what the fields then hold. The tests share four inputs and a
 * pair of scenes, and address the inputs by their order in the form. The width of the keyboard's
 * container tells whether it is shown and in which form, so tests wait for it before they tap
 * keys. Two of them take a census before and after repeated edits; others reach into the running
 * experience to change its layout or what its keyboard allows.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../dev/cloud/node/sign-in';
import { demoAccount } from '../dev/cloud/services/accounts';
import type { Values } from '../dev/stored';
import {
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
} from '../dev/stored-interface-assets';
import type layouts from '../src/keyboard/layouts/layouts.json';
import { Census } from './support/census';
import { findButton, findCard } from './support/dashboard';
import { useDevice } from './support/device';
import { findExperience, findKey, tapKeys, withKeyboard } from './support/keyboard';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';
import type { TouchScreen } from './support/touch-screen';

const keyboard = await withKeyboard();
const input = (name: string, x: number, y: number, properties: Values = {}) =>
  asset('TextInput', name, {
    container: 'Static',
    box: { x, y },
    properties: { instructionText: name, ...properties },
  });
/**
 * Sits at the same place in both scenes, clear of the inputs, so that it can be tapped in the
 * middle of an edit.
 */
const door = (name: string, to: string) =>
  text(name, {
    container: 'Static',
    box: { x: 300, y: 300 },
    attachments: [on('Tapped', goTo(to))],
  });
/**
 * The order counts: 0 is the plain field, 1 the password with the dual keyboard, 2 the numeric one
 * and 3 the one that keeps line breaks.
 */
const inputs = [
  input('Name', 300, 60),
  input('Word', 900, 60, {
    isPasswordModeEnabled: true,
    forceKeyboard: true,
    keyboard: 'DUALKEYBOARD',
  }),
  input('Age', 300, 180, { characterType: 'Numeric' }),
  input('Story', 900, 180, { isLineWrap: true }),
];
const scenes = [
  scene('Form', [...inputs, door('Leave', 'Away')]),
  scene('Away', [door('Return', 'Form')]),
];
const field = (page: Page, index: number) => page.locator('korvel-text-input textarea').nth(index);
const values = (page: Page) =>
  page
    .locator('textarea')
    .evaluateAll((all) => all.map((one) => (one as HTMLTextAreaElement).value));
/**
 * Sets the caret without a tap, which would depend on where the letters are drawn.
 */
const placeCaret = (page: Page, index: number, caret: number) =>
  field(page, index).evaluate(
    (one: HTMLTextAreaElement, at) => one.setSelectionRange(at, at),
    caret,
  );
/**
 * A container that is not displayed has no box and counts as 0. Rounded, because a scaled box may
 * have fractions.
 */
const keyboardWidth = async (page: Page) =>
  Math.round((await page.locator('.keyboardContainer').boundingBox())?.width ?? 0);

it('is filled in with a real keyboard, and loads no other', async ({ page, play, touch }) => {
  // One counter for each event, shown in a text below the form, makes the edits countable from
  // outside.
  const events = ['StartEditing', 'StopEditing'];
  const { parts } = interfaceAssets(
    ...events.map((name) => interfaceAsset('SimpleCounter', name, {})),
  );
  const attachments = events.map((name) => on(name, externalAction('addOne', name)));
  const counts = events.map((name, index) =>
    text(name, { box: { y: 420 + 100 * index }, properties: { text: external(name, 'Count') } }),
  );
  const form = scene('Form', [...inputs.map((one) => ({ ...one, attachments })), ...counts]);
  await play(experience([form, scenes[1]], parts));
  const counted = () => expect.poll(() => page.locator('korvel-text').allInnerTexts());
  // The line break after "Ada" must neither enter the plain field nor end its edit, while the last
  // field keeps its own.
  for (const [index, typed] of ['Ada\n', 'secret', '42', 'one\ntwo'].entries()) {
    await touch.tap(field(page, index));
    await expect.poll(() => field(page, index).evaluate((one) => one.matches(':focus'))).toBe(true);
    await page.keyboard.type(typed);
    // Moving on ends the edit before: in the third field, index 2, three edits have started and
    // two have stopped.
    await counted().toEqual([`${index + 1}`, `${index}`]);
    if (typed === '42') {
      // Goes between the 4 and the 2, where the letter is refused and the 0 is taken: "402". The
      // caret then returns to the end.
      await page.keyboard.press('ArrowLeft');
      await page.keyboard.type('x0');
      await page.keyboard.press('ArrowRight');
    }
  }
  // A tap on the empty page leaves the focus where it is, so the "!" still lands in the last
  // field.
  await touch.tap({ x: 900, y: 600 });
  await expect.poll(() => field(page, 3).evaluate((one) => one.matches(':focus'))).toBe(true);
  await page.keyboard.type('!');
  await expect.poll(() => values(page)).toEqual(['Ada', 'secret', '402', 'one\ntwo!']);
  await page.keyboard.press('Escape');
  // Escape ends the last edit, and only now are there as many stops as starts.
  await counted().toEqual(['4', '4']);
  // The keyboard library keeps its instances in this global. Without it, no keyboard was made.
  expect(await page.evaluate(() => 'SimpleKeyboardInstances' in window)).toBe(false);
});

async function fillInForm(
  page: Page,
  touch: TouchScreen,
  expectWidth?: (width: number) => Promise<void>,
): Promise<void> {
  // Waits for the focus and, if asked, for the keyboard's width before the first key, as the keys
  // differ from field to field. A string as tokens is typed letter by letter.
  const fill = async (index: number, width: number, tokens: Iterable<string>) => {
    await touch.tap(field(page, index));
    await expect.poll(() => field(page, index).evaluate((one) => one.matches(':focus'))).toBe(true);
    await expectWidth?.(width);
    await tapKeys(page, touch, tokens);
  };
  // Gives "Rxné". With the caret at 2, behind the "x", the backspace and the "e" below make "René"
  // of it, which shows that keys work at the caret and not at the end.
  await fill(0, 850, ['{shift}', 'R', '{shift}', 'x', 'n', '{alt}', 'é', '{alt}']);
  await placeCaret(page, 0, 2);
  await tapKeys(page, touch, ['{bksp}', 'e']);
  // The dual keyboard is as wide as the letters and the number pad together: 850 + 230 = 1080.
  await fill(1, 1080, ['a', '{numpad7}']);
  // The clear key drops the 1, so that "42" is left.
  await fill(2, 230, ['{numpad1}', '{numpadclear}', '{numpad4}', '{numpad2}']);
  await fill(3, 850, ['a', '{enter}', 'b', 'd', 'e']);
  // In "a", line break, "bde" the caret 3 is behind the "b". The new line and the "c" go there and
  // push "de" along.
  await placeCaret(page, 3, 3);
  await tapKeys(page, touch, ['{enter}', 'c']);
  await expect.poll(() => values(page)).toEqual(['René', 'a7', '42', 'a\nb\ncde']);
}

it.for([1, 0.5])(
  'is filled in by touch alone at scale %d',
  async (scale, { page, play, touch }) => {
    // The keyboard shrinks with the page: at scale 0.5, the widths of 850, 1080 and 230 become
    // 425, 540 and 115.
    await page.setViewportSize({ width: 1280 * scale, height: 720 * scale });
    await play(experience(scenes, keyboard.parts), keyboard.files);
    await fillInForm(page, touch, (width) =>
      expect.poll(() => keyboardWidth(page)).toBe(width * scale),
    );
  },
);

it('loses no key of two overlapping fingers, at the end of a text and in its middle', async ({
  page,
  play,
  touch,
}) => {
  await play(experience(scenes, keyboard.parts), keyboard.files);
  await touch.tap(field(page, 0));
  await expect.poll(() => keyboardWidth(page)).toBe(850);
  // 100 characters. The even number matters: the last key, index 99, belongs to finger 1, which is
  // the one lifted after the loop.
  const sentence = 'the quick brown fox jumps over the lazy dog again '.repeat(2);
  const places = new Map<string, { x: number; y: number }>();
  for (const token of new Set(sentence)) {
    // Measured before the typing, since looking a key up between two presses would slow the
    // fingers down.
    const { x, y } = (await findKey(page, token).boundingBox())!;
    places.set(token, { x: x + 20, y: y + 20 });
  }
  const typeSentence = async () => {
    for (const [index, token] of [...sentence].entries()) {
      // The next finger goes down before the last one is lifted. For "the", finger 0 presses "t",
      // finger 1 presses "h", then finger 0 lets go and presses "e".
      await touch.press(places.get(token)!, index % 2);
      if (index > 0) await touch.release((index - 1) % 2);
    }
    await touch.release(1);
  };
  await typeSentence();
  // Behind the first "the ". The second round must go in there as a whole, with the other 96
  // characters after it.
  await placeCaret(page, 0, 4);
  await typeSentence();
  expect(await field(page, 0).inputValue()).toBe(`the ${sentence}${sentence.slice(4)}`);
});

it('hides at once with its scene, and leaves nothing behind', async ({ page, play, touch }) => {
  const census = await Census.of(page);
  await play(experience(scenes, keyboard.parts), keyboard.files);
  // Leaves the scene as soon as the keyboard has any width, without waiting for its full size.
  // Coming back by the other door gives the next round the same start.
  const interruptEdit = async () => {
    await touch.tap(field(page, 0));
    await expect.poll(() => keyboardWidth(page), { interval: 10 }).toBeGreaterThan(0);
    await touch.tap(page.getByText('Leave'));
    await page.getByText('Return').waitFor();
    await expect.poll(() => keyboardWidth(page), { interval: 10 }).toBe(0);
    await touch.tap(page.getByText('Return'));
    await page.getByText('Leave').waitFor();
  };
  // Two rounds before the census, so that what is made once and then kept does not look like a
  // leftover.
  await interruptEdit();
  await interruptEdit();
  const before = await census.count();
  // Something left behind by each round would be there 15 times more by the end.
  for (let count = 0; count < 15; count++) await interruptEdit();
  await expect.poll(() => census.count()).toEqual(before);
  expect(await keyboardWidth(page)).toBe(0);
}, 240_000);

it('leaves nothing behind of an experience that ends in the middle of an edit', async ({
  page,
  cloud,
  address,
  touch,
}) => {
  const census = await Census.of(page);
  await signIn(page, cloud);
  await useDevice(page, 'desktop');
  cloud.settings.set(demoAccount, 'keyboard', true);
  cloud.settings.set(demoAccount, 'exitExperienceBehavior', 'exitXP');
  // Takes the place and the look of a door, but its attachments replace the one that leads to a
  // scene, so the empty name goes unused.
  const exit = { ...door('Leave', ''), attachments: [on('Tapped', action('Exit'))] };
  const names = ['First', 'Second'];
  // The name serves as the id too, so these are two experiences and not two versions of one.
  for (const name of names) {
    cloud.storage.publish(
      experience([scene('Form', [inputs[0], exit])], { id: name }),
      {},
      { name },
    );
  }
  await page.goto(`${address}dashboard?splashscreen=false`);
  for (const name of names) {
    await findCard(page, name).tap();
    await findButton(findCard(page, name), 'Download').tap();
    await findButton(findCard(page, name), 'Play').waitFor();
  }
  const visitBoth = async () => {
    for (const name of names) {
      await findCard(page, name).tap();
      await findButton(findCard(page, name), 'Play').tap();
      // A trial click does not click: it only waits until the field can be hit, which the tap by
      // coordinates does not do.
      await field(page, 0).click({ trial: true });
      await touch.tap(field(page, 0));
      await expect.poll(() => keyboardWidth(page)).toBe(850);
      await tapKeys(page, touch, 'hi');
      await expect.poll(() => values(page)).toEqual(['hi']);
      // A keyboard that stayed from the experience before would make it two.
      expect(await page.locator('.keyboardWidget').count()).toBe(1);
      await touch.tap(page.getByText('Leave'));
    }
    await findCard(page, 'First').waitFor();
  };
  // The first visit to both is left out of the comparison, as it may create what later visits use
  // again.
  await visitBoth();
  const before = await census.count();
  await visitBoth();
  await visitBoth();
  await expect.poll(() => census.count()).toEqual(before);
}, 120_000);

it('fills the fields of a framed page, which hears each key', async ({ page, play, touch }) => {
  await play(experience(scenes, keyboard.parts), keyboard.files);
  await field(page, 0).waitFor();
  const running = await findExperience(page);
  await running.evaluate((xp) => {
    // A frame without an address has the origin of the page, so its document can be filled from
    // here at once.
    const frame = document.body.appendChild(document.createElement('iframe'));
    frame.style.cssText = 'position: fixed; top: 250px; left: 700px; z-index: 9999';
    const { body } = frame.contentDocument!;
    body.innerHTML = '<input><input type="email"><input type="number"><output></output>';
    // Input events bubble up to the body, and each adds a dot. This shows that the keys are heard,
    // and not just that the value is set.
    body.oninput = () => body.querySelector('output')!.append('.');
    // The frame reports by itself which field gets the focus and that it is lost. Both events
    // bubble, unlike focus and blur, so one listener serves all three fields.
    body.addEventListener('focusin', ({ target }) => xp.requestToParents(0, { requestor: target }));
    body.addEventListener('focusout', () => xp.requestToParents(1));
  });
  // Starts in a field of the player, so that the first tap in the frame also has to take the
  // keyboard over from it.
  await touch.tap(field(page, 0));
  const frame = page.frameLocator('iframe');
  const entries = [
    ['hi', 'hi'],
    ['a@b.c', 'a@b.c'],
    ['-1.5', ['-', '{numpad1}', '{numpaddecimal}', '{numpad5}']],
  ] as const;
  for (const [index, [value, tokens]] of entries.entries()) {
    await touch.tap(frame.locator('input').nth(index));
    // The first two fields get the letters, the numeric one just the number pad.
    await expect.poll(() => keyboardWidth(page)).toBe(index < 2 ? 850 : 230);
    await tapKeys(page, touch, tokens);
    expect(await frame.locator('input').nth(index).inputValue()).toBe(value);
  }
  expect(await frame.locator('output').innerText()).toHaveLength(11);
});

/** Korean is typed letter by letter. */
const words: Record<Exclude<keyof typeof layouts, 'NUMPAD'>, string> = {
  Arabic: 'سلام',
  Bulgarian: 'хляб',
  Canadian: 'déjà',
  ChineseBopomofo: 'ㄋㄧˇ',
  ChineseChaJei: '山水',
  Croatian: 'žeđ',
  Danish: 'søn',
  Dutch: 'huis',
  Finnish: 'yö',
  French: 'été',
  German: 'süß',
  Greek: 'φως',
  Hebrew: 'שלום',
  Hindi: 'पानी',
  Hungarian: 'tűz',
  Italian: 'più',
  JapaneseHiragana: 'さくら',
  Korean: '나라'.normalize('NFD'),
  LatinAmerican: 'niño',
  Lithuanian: 'ačiū',
  Norwegian: 'vær',
  Persian: 'گل',
  Polish: 'żółw',
  Portuguese: 'aço',
  PortugueseBrazilian: 'taça',
  Romanian: 'țară',
  Russian: 'ёж',
  Slovak: 'päť',
  Spanish: 'año',
  Swedish: 'små',
  SwissGerman: 'grün',
  ThaiPattachote: 'นก',
  ThaiKedmanee: 'น้ำ',
  Turkish: 'dağ',
  TurkishQ: 'kış',
  USInternational: 'hi',
  UnitedKingdom: 'tea',
};

/** Runs in the page. The keys that are squeezed, cut off or covered. */
function listMisfits(area: Element): unknown[] {
  const { left, top, right, bottom } = area.getBoundingClientRect();
  // Keys that are not displayed have no width. They are dropped first, or each of them would count
  // as squeezed.
  const keys = [...area.querySelectorAll<HTMLElement>('.hg-button')]
    .map((key) => ({ token: key.dataset['skbtn'], box: key.getBoundingClientRect() }))
    .filter(({ box }) => box.width > 0);
  // Keys that only touch do not overlap, as the comparisons are strict: one that ends at 100 and
  // one that starts at 100 are fine.
  const overlap = (a: DOMRect, b: DOMRect) =>
    a !== b && a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
  return keys
    .filter(
      ({ box }) =>
        box.width < 40 ||
        box.left < left ||
        box.top < top ||
        box.right > right ||
        box.bottom > bottom ||
        keys.some((other) => overlap(box, other.box)),
    )
    .map(({ token }) => token);
}

it('types a word in every layout, and shows all keys of each mode whole', async ({
  page,
  play,
  touch,
}) => {
  await play(experience(scenes, keyboard.parts), keyboard.files);
  await touch.tap(field(page, 0));
  await expect.poll(() => keyboardWidth(page)).toBe(850);
  const running = await findExperience(page);
  // Compares with an empty list instead of a number, so that a failure names the keys, and the
  // message the layout and mode.
  const check = async (name: string) =>
    expect(await page.locator('.keyboardWidget').evaluate(listMisfits), name).toEqual([]);
  for (const [name, word] of Object.entries(words)) {
    // Three frames give the page time to draw the new keys before they are measured.
    await running.evaluate(async (xp, language) => {
      xp.changeKeyboardLayout(language);
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }, name);
    await check(name);
    // Goes by code points, so a combining mark is a key press of its own, as in the Hindi and Thai
    // words.
    for (const letter of word) await touch.tap(findKey(page, letter));
    // Leads through all the modes that a layout has.
    for (const modifier of ['{shift}', '{shift}', '{alt}', '{shift}']) {
      // Not each layout needs to have both modifiers; one that is missing is passed over.
      if ((await findKey(page, modifier).count()) > 0) {
        await touch.tap(findKey(page, modifier));
        await check(`${name} after ${modifier}`);
      }
    }
  }
  // The field is never cleared, so it must hold all the words in the order of the table.
  expect(await field(page, 0).inputValue()).toBe(Object.values(words).join(''));
}, 120_000);

it('is moved and turned by her fingers, takes the same form then, and is closed', async ({
  page,
  play,
  touch,
}) => {
  await play(experience(scenes, keyboard.parts), keyboard.files);
  await touch.tap(field(page, 0));
  await expect.poll(() => keyboardWidth(page)).toBe(850);
  await (
    await findExperience(page)
  ).evaluate((xp) => {
    // Set on the running experience, after its keyboard has opened.
    Object.assign(xp, {
      allowMoveInputControl: true,
      allowRotateInputControl: true,
      allowCloseInputControl: true,
    });
  });
  // The trial waits until the key has stopped moving, so that the drag starts on a keyboard at
  // rest.
  await findKey(page, 'o').click({ trial: true });
  // Beside the keys, at the two ends of the lowest row.
  await touch.drag({ x: 235, y: 690 }, { x: 235, y: 590 });
  const readTop = async () => (await page.locator('.keyboardContainer').boundingBox())!.y;
  await expect.poll(readTop).toBeLessThan(370);
  await findKey(page, 'o').click({ trial: true });
  // Measured again, since the place to hold has moved up with the keyboard.
  const y = (await readTop()) + 255;
  await touch.press({ x: 235, y }, 0);
  await touch.press({ x: 1045, y }, 1);
  // One finger stays and the other goes down by 110 over a distance of 810, which turns the
  // keyboard by about 8 degrees.
  await touch.move({ x: 1045, y: y + 110 }, 1);
  await page.waitForTimeout(150);
  await touch.release(1);
  await touch.release(0);
  // The box that is measured stays upright, so it grows beyond 850 when the keyboard in it is
  // turned.
  await expect.poll(() => keyboardWidth(page)).toBeGreaterThan(860);
  // No widths are passed, as those of the upright keyboard do not hold for a turned one.
  await fillInForm(page, touch);
  await touch.tap(page.getByLabel('Close'));
  await expect.poll(() => keyboardWidth(page)).toBe(0);
});

it('holds off the inactivity timer of the scene while she types', async ({ page, play, touch }) => {
  // Has to come before the experience is played, so that its timer is started on the clock that
  // the test moves.
  await page.clock.install();
  const attachments = [{ inactivityTrigger: { timeoutInSeconds: 3, actions: [goTo('Away')] } }];
  await play(
    experience([{ ...scenes[0], attachments }, scenes[1]], keyboard.parts),
    keyboard.files,
  );
  await touch.tap(field(page, 0));
  // Six seconds pass, twice the timeout, but never more than one without a key.
  for (let second = 0; second < 6; second++) {
    await tapKeys(page, touch, 'a');
    await page.clock.fastForward(1000);
  }
  expect(await page.getByText('Return').count()).toBe(0);
  // The whole timeout without a key. That the scene now changes proves that the timer was held off
  // and not lost.
  await page.clock.fastForward(3000);
  await page.getByText('Return').waitFor();
});
