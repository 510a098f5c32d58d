/*
 * Plays taps, moves and cancellations against real buttons and compares the events that these hear
 * with what the press should give. Each button keeps its own list in order of arrival, so a
 * doubled event shows as well as a missing one. The table sends one press through the same steps:
 * out, back, perhaps cancelled, resting, released.
 */
import { TestScreen } from '../../testing/test-screen';
import { EGestureEvent } from './gesture-event';
import { GestureManager } from './gesture-manager';
import { cancelPress } from './presses';

let screen: TestScreen;

beforeEach(() => {
  screen = TestScreen.open();
});

function addButton(left = 0) {
  const button = screen.page.appendChild(document.createElement('button'));
  button.style.cssText = `position: absolute; left: ${left}px; top: 0; width: 100px; height: 100px`;
  const events: string[] = [];
  for (const type of ['click', 'presscancel']) {
    button.addEventListener(type, () => events.push(type));
  }
  return { button, events };
}

it('clicks with each finger, once and at once, while another rests on the screen', async () => {
  const [first, second] = [addButton(), addButton(200)];
  await screen.visitor.tap(first.button);
  // This finger touches neither button, as they end at 100 and 300 pixels. One tap before it and
  // two beside it make 3; any click that the browser added would raise that.
  const resting = screen.visitor.finger();
  await resting.press({ x: 500, y: 500 });
  await screen.visitor.tap(first.button);
  await screen.visitor.tap(first.button);
  await screen.visitor.tap(second.button);
  await resting.release();
  expect([first.events.length, second.events.length]).toEqual([3, 1]);
});

it('presses nothing that has taken the place of what was pressed', async () => {
  const [below, above] = [addButton(), addButton()];
  // Both buttons fill the same square, so a late click would now land on the lower one.
  above.button.addEventListener('click', () => above.button.remove());
  await screen.visitor.tap(above.button);
  expect([below.events, above.events]).toEqual([[], ['click']]);
});

interface Case {
  what: string;
  kind?: 'finger' | 'mouse';
  distance?: number;
  rest?: number;
  isDisabled?: boolean;
  isCancelled?: boolean;
  isPannable?: boolean;
  events: string[];
}

// Around a clickTolerance of 15 pixels and a longestClick of 650 ms, 14 and 550 still click, while
// 16 or 700 don't. The pannable 12 lies between tapTolerance, which is 10, and 15: it would click
// if nothing could be moved.
it.each<Case>([
  { what: 'a slow and shaky finger', distance: 14, rest: 550, events: ['click'] },
  { what: 'a finger that moves away', distance: 16, events: [] },
  { what: 'a finger that rests', rest: 700, events: [] },
  { what: 'a finger that moves something', distance: 12, isPannable: true, events: [] },
  {
    what: 'a finger that trembles on what it could move',
    distance: 8,
    isPannable: true,
    events: ['click'],
  },
  { what: 'a slow mouse', kind: 'mouse', rest: 5000, events: ['click'] },
  { what: 'a finger on a disabled button', isDisabled: true, events: [] },
  { what: 'a cancelled finger', isCancelled: true, events: ['presscancel'] },
  { what: 'a cancelled mouse', kind: 'mouse', isCancelled: true, events: ['presscancel'] },
])('hears $events of $what', async ({ kind = 'finger', distance = 0, rest = 0, ...given }) => {
  const { button, events } = addButton();
  button.disabled = given.isDisabled ?? false;
  const manager = new GestureManager(screen.page);
  if (given.isPannable) manager.on(EGestureEvent.PanStart, () => {});
  const pointer = screen.visitor[kind]();
  let identifier = 0;
  screen.page.addEventListener('pointerdown', ({ pointerId }) => (identifier = pointerId));
  await pointer.press(button);
  await pointer.moveBy({ x: distance, y: 0 }, 10);
  // A press that went too far stays dead on its way back, though it is released where it began.
  await pointer.moveBy({ x: -distance, y: 0 }, 10);
  if (given.isCancelled) cancelPress(identifier);
  await screen.clock.advance(rest);
  await pointer.release();
  manager.destroy();
  expect(events).toEqual(given.events);
});

it('leaves the clicks of keys and assistive software alone, also right after a tap', async () => {
  const { button, events } = addButton();
  await screen.visitor.tap(button);
  // A scripted click has a detail of 0, which tells it from the browser's own late click of the
  // tap.
  button.click();
  expect(events).toHaveLength(2);
});

it('reaches a checkbox through its label, once', async () => {
  screen.page.innerHTML = '<label>Agree <input type="checkbox"></label>';
  await screen.visitor.tap(screen.find('label'));
  // A second click would clear the box again.
  expect(screen.find<HTMLInputElement>('input').checked).toBe(true);
});
