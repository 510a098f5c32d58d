import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Values } from '../dev/stored';
import layouts from '../src/keyboard/layouts/layouts.json';
import { Census } from './support/census';
import { findExperience, findKey, tapKeys, withKeyboard } from './support/keyboard';
import { it } from './support/player';
import { asset, experience, goTo, on, scene, text } from './support/stored';

const keyboard = await withKeyboard();
const input = (name: string, x: number, y: number, properties: Values = {}) =>
  asset('TextInput', name, {
    container: 'Static',
    box: { x, y },
    properties: { instructionText: name, ...properties },
  });
const door = (name: string, to: string) =>
  text(name, {
    container: 'Static',
    box: { x: 300, y: 300 },
    attachments: [on('Tapped', goTo(to))],
  });
const scenes = [
  scene('Form', [
    input('Name', 300, 60),
    input('Word', 900, 60, {
      isPasswordModeEnabled: true,
      forceKeyboard: true,
      keyboard: 'DUALKEYBOARD',
    }),
    input('Age', 300, 180, { characterType: 'Numeric' }),
    input('Story', 900, 180, { isLineWrap: true }),
    door('Leave', 'Away'),
  ]),
  scene('Away', [door('Return', 'Form')]),
];
const field = (page: Page, index: number) => page.locator('korvel-text-input textarea').nth(index);
const values = (page: Page) =>
  page
    .locator('textarea')
    .evaluateAll((all) => all.map((one) => (one as HTMLTextAreaElement).value));
const placeCaret = (page: Page, index: number, caret: number) =>
  field(page, index).evaluate(
    (one: HTMLTextAreaElement, at) => one.setSelectionRange(at, at),
    caret,
  );
const keyboardWidth = async (page: Page) =>
  Math.round((await page.locator('.keyboardContainer').boundingBox())?.width ?? 0);

it('is filled in with a real keyboard, and loads no other', async ({ page, play, touch }) => {
  await play(experience(scenes));
  for (const [index, typed] of ['Ada\n', 'secret', '42', 'one\ntwo'].entries()) {
    await touch.tap(field(page, index));
    await expect.poll(() => field(page, index).evaluate((one) => one.matches(':focus'))).toBe(true);
    await page.keyboard.type(typed);
    if (typed === '42') {
      await page.keyboard.press('ArrowLeft');
      await page.keyboard.type('x0');
    }
  }
  await touch.tap({ x: 900, y: 600 });
  await expect.poll(() => field(page, 3).evaluate((one) => one.matches(':focus'))).toBe(true);
  await page.keyboard.type('!');
  expect(await values(page)).toEqual(['Ada', 'secret', '402', 'one\ntwo!']);
  expect(await page.evaluate(() => 'SimpleKeyboardInstances' in window)).toBe(false);
});

it.for([1, 0.5])(
  'is filled in by touch alone at scale %d',
  async (scale, { page, play, touch }) => {
    await page.setViewportSize({ width: 1280 * scale, height: 720 * scale });
    await play(experience(scenes, keyboard.parts), keyboard.files);
    const fill = async (index: number, width: number, tokens: Iterable<string>) => {
      await touch.tap(field(page, index));
      await expect.poll(() => keyboardWidth(page)).toBe(width * scale);
      await tapKeys(page, touch, tokens);
    };
    await fill(0, 850, ['{shift}', 'R', '{shift}', 'x', 'n', '{alt}', 'é', '{alt}']);
    await placeCaret(page, 0, 2);
    await tapKeys(page, touch, ['{bksp}', 'e']);
    await fill(1, 1080, ['a', '{numpad7}']);
    await fill(2, 230, ['{numpad1}', '{numpadclear}', '{numpad4}', '{numpad2}']);
    await fill(3, 850, ['a', '{enter}', 'b']);
    expect(await values(page)).toEqual(['René', 'a7', '42', 'a\nb']);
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
  const sentence = 'the quick brown fox jumps over the lazy dog again '.repeat(2);
  const places = new Map<string, { x: number; y: number }>();
  for (const token of new Set(sentence)) {
    const { x, y } = (await findKey(page, token).boundingBox())!;
    places.set(token, { x: x + 20, y: y + 20 });
  }
  const typeSentence = async () => {
    for (const [index, token] of [...sentence].entries()) {
      await touch.press(places.get(token)!, index % 2);
      if (index > 0) await touch.release((index - 1) % 2);
    }
    await touch.release(1);
  };
  await typeSentence();
  await placeCaret(page, 0, 4);
  await typeSentence();
  expect(await field(page, 0).inputValue()).toBe(`the ${sentence}${sentence.slice(4)}`);
});

it('hides at once with its scene, and leaves nothing behind', async ({ page, play, touch }) => {
  const census = await Census.of(page);
  await play(experience(scenes, keyboard.parts), keyboard.files);
  const interruptEdit = async () => {
    await touch.tap(field(page, 0));
    await expect.poll(() => keyboardWidth(page), { interval: 10 }).toBeGreaterThan(0);
    await touch.tap(page.getByText('Leave'));
    await page.getByText('Return').waitFor();
    await expect.poll(() => keyboardWidth(page), { interval: 10 }).toBe(0);
    await touch.tap(page.getByText('Return'));
    await page.getByText('Leave').waitFor();
  };
  await interruptEdit();
  await interruptEdit();
  const before = await census.count();
  for (let count = 0; count < 25; count++) await interruptEdit();
  await expect.poll(() => census.count()).toEqual(before);
  expect(await keyboardWidth(page)).toBe(0);
});

it('fills the fields of a framed page, which hears each key', async ({ page, play, touch }) => {
  await play(experience(scenes, keyboard.parts), keyboard.files);
  await field(page, 0).waitFor();
  const running = await findExperience(page);
  await running.evaluate((xp) => {
    const frame = document.body.appendChild(document.createElement('iframe'));
    frame.style.cssText = 'position: fixed; top: 250px; left: 700px; z-index: 9999';
    const { body } = frame.contentDocument!;
    body.innerHTML = '<input><input type="email"><input type="number" value="-2"><output></output>';
    body.oninput = () => body.querySelector('output')!.append('.');
    body.addEventListener('focusin', ({ target }) => xp.requestToParents(0, { requestor: target }));
    body.addEventListener('focusout', () => xp.requestToParents(1));
  });
  await touch.tap(field(page, 0));
  const frame = page.frameLocator('iframe');
  const entries = [
    ['hi', 'hi'],
    ['a@b.c', 'a@b.c'],
    ['-1.5', ['{backspace}', '{numpad1}', '{numpaddecimal}', '{numpad5}']],
  ] as const;
  for (const [index, [value, tokens]] of entries.entries()) {
    await touch.tap(frame.locator('input').nth(index));
    await expect.poll(() => keyboardWidth(page)).toBe(index < 2 ? 850 : 230);
    await tapKeys(page, touch, tokens);
    expect(await frame.locator('input').nth(index).inputValue()).toBe(value);
  }
  expect(await frame.locator('output').innerText()).toHaveLength(11);
});

it('types in every layout, with no key cut off, and after it was moved and turned', async ({
  page,
  play,
  touch,
}) => {
  await play(experience(scenes, keyboard.parts), keyboard.files);
  await touch.tap(field(page, 0));
  await expect.poll(() => keyboardWidth(page)).toBe(850);
  const running = await findExperience(page);
  let typed = '';
  for (const [name, { layout }] of Object.entries(layouts).filter(([key]) => key !== 'NUMPAD')) {
    await running.evaluate(async (xp, language) => {
      xp.changeKeyboardLayout(language);
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }, name);
    const misfits = await page.locator('.keyboardWidget').evaluate((area) => {
      const { left, right, bottom } = area.getBoundingClientRect();
      const boxes = [...area.querySelectorAll('.hg-button')].map((key) =>
        key.getBoundingClientRect(),
      );
      return boxes.filter(
        (box) =>
          box.width > 0 &&
          (box.width < 40 || box.left < left || box.right > right || box.bottom > bottom),
      );
    });
    expect(misfits, name).toEqual([]);
    const letter = layout.normal[2].split(' ')[1];
    await touch.tap(findKey(page, letter));
    typed += letter;
  }
  await running.evaluate((xp) => {
    Object.assign(xp, { allowMoveInputControl: true, allowCloseInputControl: true });
    xp.translateKeyboardBy(0, -100);
    xp.rotateKeyboardTo(10);
  });
  await expect.poll(() => keyboardWidth(page)).toBe(887);
  await findKey(page, 'o').click({ trial: true });
  const gap = await findKey(page, '{space}').boundingBox();
  await touch.drag({ x: gap!.x - 25, y: gap!.y + 15 }, { x: gap!.x + 75, y: gap!.y + 15 });
  await expect
    .poll(async () => (await findKey(page, '{space}').boundingBox())!.x)
    .toBeGreaterThan(gap!.x + 50);
  await tapKeys(page, touch, 'ok');
  expect(await field(page, 0).inputValue()).toBe(`${typed}ok`);
  await touch.tap(page.getByLabel('Close'));
  await expect.poll(() => keyboardWidth(page)).toBe(0);
});

it('holds off the inactivity timer of the scene while she types', async ({ page, play, touch }) => {
  const attachments = [{ inactivityTrigger: { timeoutInSeconds: 3, actions: [goTo('Away')] } }];
  await play(
    experience([{ ...scenes[0], attachments }, scenes[1]], keyboard.parts),
    keyboard.files,
  );
  await touch.tap(field(page, 0));
  for (const end = Date.now() + 4000; Date.now() < end;) await tapKeys(page, touch, 'a');
  expect(await page.getByText('Return').count()).toBe(0);
  await page.getByText('Return').waitFor();
});
