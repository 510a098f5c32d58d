/*
 * Checks how a text element is styled, aligned, scrolled, fitted and cut, by measuring what the
 * browser has really laid out. A fresh screen at half scale and a loaded test font precede each
 * test, so expected pixels are half the configured numbers unless a test rescales. `show` creates
 * the element, `change` alters it and waits, and the small finders read the result from the page.
 */
import { ContainerContentRelations } from '../../../core/element-json/enumerations';
import type { ConfigurationValues } from '../../../core/element-json/records';
import { turnVector } from '../../../core/utils/turn-vector';
import { GradientPoint, LinearGradient, SolidColor } from '../../../core/values/color';
import { loadTestFont } from '../../../testing/test-media';
import { TestScreen } from '../../../testing/test-screen';
import type { Text } from './text';
import './text-component';

/**
 * 45 characters six times over, 270 in all: too much for the default box of 200 by 100.
 */
const story = 'The quick brown fox jumps over the lazy dog. '.repeat(6);

let screen: TestScreen;
const show = (properties: ConfigurationValues, container = { width: 200, height: 100 }) =>
  screen.show<Text>({ type: 'Text', properties, container });
/**
 * The subcomponent's host has the class `text` too, so the parent is named to reach the block
 * inside.
 */
const block = () => screen.find('.textContainer > .text');
const area = () => screen.find('.textContainer');
const indicators = () => screen.findAll('korvel-scrollbar > div').map((bar) => bar.className);

async function change(text: Text, properties: ConfigurationValues): Promise<void> {
  // Assigning runs the element's setters, as a change from outside would; the view has followed
  // once the clock has settled.
  Object.assign(text, properties);
  await screen.clock.settle();
}

beforeEach(async () => {
  const font = await loadTestFont();
  // A width of 200 becomes 100 pixels on the page, and a font size of 25 becomes 12.5.
  screen = TestScreen.open({ scale: 0.5 });
  screen.page.style.fontFamily = font;
});

it('shows its text as it is written, follows it, and looks the same in a new view', async () => {
  const text = await show({ text: '<b>Hello</b>' });
  expect(screen.page.textContent).toBe('<b>Hello</b>');
  await change(text, { text: 'Goodbye', fontSize: 40 });
  // A plain copy of the numbers, taken before the views are made again, so that they can be
  // compared afterwards.
  const picture = block().getBoundingClientRect().toJSON();
  await screen.remakeViews();
  expect(screen.page.textContent).toBe('Goodbye');
  expect(block().getBoundingClientRect()).toMatchObject(picture);
});

it('refreshes no other text when it changes', async () => {
  const [first, second] = [await show({}), await show({})];
  // The spy begins after both texts have been drawn, so it counts only reads that the other text's
  // change causes.
  const readOfSecond = vi.spyOn(second, 'text', 'get');
  await change(first, { text: 'New' });
  // The second text still shows its default, "Text", right behind the "New" of the first.
  expect(screen.page.textContent).toBe('NewText');
  expect(readOfSecond).not.toHaveBeenCalled();
});

// Bold raises a weight of 300 to 700 but leaves 900 as it is, so it never makes a heavier font
// lighter here.
it.each([
  [{}, { fontSize: '12.5px', fontWeight: '400', color: 'rgb(38, 38, 38)', userSelect: 'text' }],
  [
    { font: 'Open Sans condensed italic 300', isBold: true },
    { fontFamily: '"Open Sans"', fontStretch: '75%', fontStyle: 'italic', fontWeight: '700' },
  ],
  [{ font: 'Arial 900', isBold: true }, { fontWeight: '900' }],
  [
    { isUnderline: true, isLineWrap: false, horizontalAlignment: 'Center' },
    { textDecorationLine: 'underline', whiteSpace: 'nowrap', textAlign: 'center' },
  ],
])('is styled by %j', async (properties, style) => {
  await show(properties);
  const drawn = getComputedStyle(block()) as unknown as Record<string, string>;
  // Compares only the properties that the case names, in their order.
  expect(Object.keys(style).map((name) => drawn[name])).toEqual(Object.values(style));
});

it('begins at the top left, inside its margin, unless it is aligned otherwise', async () => {
  const text = await show({ textMargin: 20 });
  expect(block().getBoundingClientRect()).toMatchObject({ left: 10, top: 10 });
  await change(text, { horizontalAlignment: 'Right', verticalAlignment: 'Bottom' });
  // The box is 100 by 50 pixels and the margin 10, which leaves the right edge at 90 and the
  // bottom at 40.
  expect(block().getBoundingClientRect()).toMatchObject({ right: 90, bottom: 40 });
});

it('lets a gradient show through its letters until the colour is solid again', async () => {
  const points = [new GradientPoint(0, SolidColor.Black), new GradientPoint(1, SolidColor.SkyBlue)];
  const text = await show({});
  await change(text, { fontColor: new LinearGradient(90, null, null, points) });
  const paint = () => {
    const { backgroundImage, webkitTextFillColor } = getComputedStyle(block());
    // Keeps the name of the function before its bracket, or "none" when there is no image.
    return [backgroundImage.split('(')[0], webkitTextFillColor];
  };
  // The letters' own fill has to be transparent, or it would cover the gradient behind them.
  expect(paint()).toEqual(['linear-gradient', 'rgba(0, 0, 0, 0)']);
  // The alpha comes first in this notation: ff is opaque, and 00 80 00 gives the green of 128.
  // Both the image and the transparent fill have to go.
  await change(text, { fontColor: '#ff008000' });
  expect(paint()).toEqual(['none', 'rgb(0, 128, 0)']);
});

it('is drawn although its colour comes from an empty cell', async () => {
  await show({ text: 'Price', fontColor: '' });
  expect(screen.page.textContent).toBe('Price');
});

it('cannot be selected while its container takes the gestures', async () => {
  const text = await show({});
  text.setContainerContentRelation(ContainerContentRelations.ContainerFocused);
  await screen.clock.settle();
  expect(getComputedStyle(block()).userSelect).toBe('none');
});

it('cannot be selected when it waits for swipes', async () => {
  // A trigger without actions is enough to make the text wait for swipes.
  await screen.show({ type: 'Text', triggers: [{ trigger: 'GestureDetected', actions: [] }] });
  expect(getComputedStyle(block()).userSelect).toBe('none');
});

describe('with scrollbars', () => {
  // An indicator takes 7.5 pixels, 15 at full scale: from the width when lines wrap, from the
  // height when they don't. Clipped text gets none, however long it is.
  it.each([
    [{ text: 'Short' }, [], ['100px', '50px']],
    [{ text: story }, ['verticalScrollbar'], ['92.5px', '50px']],
    [{ text: story, isLineWrap: false }, ['horizontalScrollbar'], ['100px', '42.5px']],
    [{ text: story, isLineWrap: false, overflow: 'Clip' }, [], ['100px', '50px']],
  ])('leaves room for the indicators that it needs (%#)', async (properties, bars, size) => {
    await show({ overflow: 'Scrollbars', ...properties });
    expect(indicators()).toEqual(bars);
    expect([area().style.width, area().style.height]).toEqual(size);
  });

  it('is scrolled by one finger while another rests on it, and glides on until it is touched', async () => {
    await show({ text: story.repeat(20), overflow: 'Scrollbars' }, { width: 600, height: 400 });
    const [resting, finger] = [screen.visitor.finger(), screen.visitor.finger()];
    await resting.press({ x: 50, y: 150 });
    await finger.press({ x: 200, y: 180 });
    await finger.moveBy({ x: 0, y: -150 }, 300);
    const dragged = area().scrollTop;
    expect(dragged).toBeGreaterThan(100);
    await finger.release();
    await screen.clock.advance(100);
    const glided = area().scrollTop;
    expect(glided).toBeGreaterThan(dragged + 20);
    // This touch has to stop the glide; the offset noted after it must still hold once the clock
    // has settled.
    await finger.press({ x: 200, y: 100 });
    await finger.release();
    await resting.release();
    const caught = area().scrollTop;
    await screen.clock.settle();
    expect(area().scrollTop).toBe(caught);
    // A mouse that makes the same movement leaves the offset alone, unlike the finger.
    const mouse = screen.visitor.mouse();
    await mouse.press({ x: 200, y: 180 });
    await mouse.moveBy({ x: 0, y: -150 });
    await mouse.release();
    expect([area().scrollTop, area().scrollLeft]).toEqual([caught, 0]);
  });

  it.each([0, 30, 45, 60, 90, -135])(
    'leaves to others only what goes across its scroll bar, turned by %i degrees',
    async (orientation) => {
      // Runs mainly across the bar, about 14 degrees off the perpendicular, and is turned with the
      // container so that it means the same to the text.
      const across = turnVector(-100, -25, orientation);
      await screen.show({
        type: 'Text',
        properties: { text: story.repeat(20), overflow: 'Scrollbars' },
        container: { width: 400, height: 400, orientation },
        triggers: [{ trigger: 'GestureDetected', actions: [] }],
      });
      const countSwipes = () => screen.triggers.filter((line) => /Gesture/.test(line)).length;
      // Swipes up to 25 degrees off the bar's direction still belong to the scrolling: the text
      // moves and no gesture is raised.
      for (const beside of [-25, 0, 25]) {
        // Starts from the top again, so the check doesn't pass on the movement of an earlier
        // swipe.
        area().scrollTop = 0;
        await screen.visitor.swipe({ x: 100, y: 100 }, turnVector(0, -100, orientation + beside));
        expect([area().scrollTop > 50, countSwipes()]).toEqual([true, 0]);
      }
      const { scrollTop } = area();
      const finger = screen.visitor.finger();
      await finger.press({ x: 100, y: 100 });
      await finger.moveBy(across, 100, 2);
      await finger.release();
      // Across the bar it is the reverse: the offset stays and exactly one gesture is counted.
      expect([area().scrollTop, countSwipes()]).toEqual([scrollTop, 1]);
    },
  );

  it.each([
    ['of which the page hears a single movement', 0, 120, 1],
    ['of a finger that has rested on it', 1000, 60, 5],
  ])('follows a flick %s, and glides on', async (_, rest, duration, steps) => {
    await show({ text: story.repeat(20), overflow: 'Scrollbars' }, { width: 600, height: 400 });
    const finger = screen.visitor.finger();
    await finger.press({ x: 100, y: 180 });
    await screen.clock.advance(rest);
    await finger.moveBy({ x: 0, y: -150 }, duration, steps);
    // The text has followed the finger by the full 150 pixels, even when they came in a single
    // movement.
    expect(area().scrollTop).toBe(150);
    await finger.release();
    await screen.clock.advance(100);
    // More than 50 of these pixels come from the glide, since the finger has already gone.
    expect(area().scrollTop).toBeGreaterThan(200);
  });

  it('begins at the top, moves the thumb to the end, and drops it for a short text', async () => {
    const text = await show(
      { text: story, overflow: 'Scrollbars', verticalAlignment: 'Center' },
      { width: 200, height: 300 },
    );
    // Centring gives way here, as it would push the first lines above the top, where no scrolling
    // reaches.
    expect(block().getBoundingClientRect().top).toBe(0);
    // Far beyond the end; the browser limits it to the largest offset there is.
    area().scrollTop = 10_000;
    // Sent by hand, so that the thumb is brought up to date before the next line measures it.
    area().dispatchEvent(new Event('scroll'));
    const bottomOf = (part: string) => screen.find(part).getBoundingClientRect().bottom;
    expect(bottomOf('.thumb')).toBeCloseTo(bottomOf('.background'), 0);
    await change(text, { text: 'Short' });
    expect(indicators()).toEqual([]);
  });
});

describe('that is fitted', () => {
  const fits = () => block().scrollHeight <= area().clientHeight;

  it('takes the largest size that fits, anew when text, box or scale change', async () => {
    const text = await show({ text: story, isAdaptFontSize: true }, { width: 400, height: 200 });
    const size = text.adaptedFontSize as number;
    expect([size < 25, fits(), block().textContent]).toEqual([true, true, story]);
    // The element keeps the height at full scale, twice what the page shows.
    expect(text.heightAfterAdaptFontSize).toBe(block().clientHeight * 2);
    // One size larger, halved for the page, must already overflow; otherwise the size found was
    // not the largest.
    block().style.fontSize = `${(size + 1) / 2}px`;
    expect(fits()).toBe(false);

    text.containerAsAny.height = 100;
    await screen.rescale(1);
    expect([(text.adaptedFontSize as number) < size, fits()]).toEqual([true, true]);
    await change(text, { text: 'Short' });
    // The configured size of 25 is the upper limit, so a short text isn't enlarged to fill its
    // box.
    expect([text.adaptedFontSize, screen.page.textContent]).toEqual([25, 'Short']);
  });

  it('returns to its own size and whole text when fitting is switched off', async () => {
    // Even at the minimum of 20 the story is too long for this box, so the ellipsis has to cut it.
    const text = await show({ text: story, isAdaptFontSize: true, minFontSize: 20 });
    await change(text, { overflow: 'Ellipsis' });
    expect([text.adaptedFontSize, block().textContent]).toEqual([
      20,
      expect.stringMatching(/\w ?\.{3}$/),
    ]);
    await change(text, { isAdaptFontSize: false, overflow: 'Clip' });
    // Switching off has to undo both effects: the size is back at 25, halved, and the cut words
    // return.
    expect([text.adaptedFontSize, block().style.fontSize]).toEqual([null, '12.5px']);
    expect(block().textContent).toBe(story);
  });

  // The narrow box has no room for a single W, so only the dots remain. An emoji takes two code
  // units, and the last case fails if a cut falls between them.
  it.each([
    [{ text: 'Short' }, 200, /^Short$/],
    [{ text: story }, 200, /^The quick.{10,60}\.{3}$/],
    [{ text: story, isLineWrap: false }, 200, /^The .{3,15}\.{3}$/],
    [{ text: 'WWWWW', isLineWrap: false }, 50, /^\.{3}$/],
    [{ text: '😀'.repeat(50), isLineWrap: false }, 200, /^(😀)+\.{3}$/u],
  ])('is cut only where it must be, in every view (%#)', async (properties, width, shown) => {
    await show({ overflow: 'Ellipsis', ...properties }, { width, height: 100 });
    expect(screen.page.textContent).toMatch(shown);
    await screen.remakeViews();
    expect(screen.page.textContent).toMatch(shown);
  });
});
