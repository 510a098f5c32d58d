/*
 * Drives gesture managers with simulated fingers on absolutely placed boxes and compares the
 * events that they report. Each test opens a fresh screen, and `record` attaches a manager to a
 * host and returns an array that fills while the fingers act. The managers are also kept in the
 * order of their creation, so that a test can reach one by its index, and are destroyed
 * afterwards. The cases lead from nested hosts and separate visitors through several fingers on
 * one host to touch-action and to directions that are not pannable.
 */
import { Component } from '@angular/core';
import { ETranslateDirection } from '../../core/element-json/enumerations';
import { EnvironmentService } from '../../core/environment/environment-service';
import { OS } from '../../core/platform/os';
import { TestScreen } from '../../testing/test-screen';
import { EGestureEvent, type GestureEvent } from './gesture-event';
import { GestureManager } from './gesture-manager';
import { NonPannableDirective } from './non-pannable-directive';

const { PanStart, PanMove, PanEnd, PinchMove, PinchEnd, RotateMove, SingleTap } = EGestureEvent;
const pan = [PanStart, PanMove, PanEnd];

let screen: TestScreen;
let managers: GestureManager[];

/**
 * The default parent is read at each call, so it belongs to the running test. A box at 0 inside
 * another covers it exactly.
 */
function box(left: number, parent: HTMLElement = screen.page): HTMLElement {
  const node = parent.appendChild(document.createElement('div'));
  node.style.cssText = `position: absolute; top: 0; left: ${left}px; width: 400px; height: 400px`;
  return node;
}

function record(host: HTMLElement, types: EGestureEvent[], { stops = false } = {}) {
  const manager = new GestureManager(host);
  const events: GestureEvent[] = [];
  for (const type of types) {
    manager.on(type, (event) => {
      // Recorded before it is stopped, so the host that stops an event still lists it.
      events.push(event);
      if (stops) {
        event.stopPropagation();
      }
    });
  }
  managers.push(manager);
  return events;
}

const typesOf = (events: GestureEvent[]) => events.map(({ type }) => type);

beforeEach(() => {
  screen = TestScreen.open();
  managers = [];
  // Runs after each test. Destroying a manager also clears the timers of taps that it still holds
  // back.
  return () => managers.forEach((manager) => manager.destroy());
});

it.each([
  { stops: false, outside: ['singletap', 'panstart', 'panend'] },
  { stops: true, outside: [] },
])('hands each event outwards once, unless it is stopped ($stops)', async ({ stops, outside }) => {
  const outer = box(0);
  const outerEvents = record(outer, [SingleTap, PanStart, PanEnd]);
  // The outer manager has a pan threshold of its own, yet must leave the pan to the inner one,
  // which claims it first.
  managers[0].setPanOptions({ threshold: 2 });
  const innerEvents = record(box(0, outer), [SingleTap, PanStart, PanEnd], { stops });
  await screen.visitor.tap(outer);
  await screen.visitor.drag(outer, { x: 50, y: 0 });
  expect(typesOf(innerEvents)).toEqual(['singletap', 'panstart', 'panend']);
  expect(typesOf(outerEvents)).toEqual(outside);
});

it('keeps the gestures of two visitors apart', async () => {
  const [left, right] = [box(0), box(500)];
  const [leftEvents, rightEvents] = [record(left, pan), record(right, pan)];
  const [hers, his] = [screen.visitor.finger(), screen.visitor.finger()];
  await hers.press(left);
  await his.press(right);
  await hers.moveBy({ x: 60, y: 0 });
  await his.moveBy({ x: 0, y: -40 });
  await hers.release();
  await his.release();
  expect(leftEvents.at(-1)).toMatchObject({ type: 'panend', deltaX: 60, deltaY: 0 });
  expect(rightEvents.at(-1)).toMatchObject({ type: 'panend', deltaX: 0, deltaY: -40 });
});

it.each([
  { x: 60, y: 0 },
  { x: 0, y: -60 },
  { x: 40, y: 40 },
])('hears a drag by $x, $y of which a busy page tells all at once', async (by) => {
  const events = record(box(0), pan);
  const finger = screen.visitor.finger();
  await finger.press({ x: 200, y: 200 });
  await finger.moveBy(by, 0, 2);
  await finger.release();
  // However few events tell of the drag, start, move and end come once each and in this order.
  expect(typesOf(events)).toEqual(['panstart', 'panmove', 'panend']);
});

it('ends a cancelled pan where the finger last was', async () => {
  const events = record(box(0), pan);
  const finger = screen.visitor.finger();
  await finger.press({ x: 200, y: 200 });
  await finger.moveBy({ x: 60, y: 0 });
  await finger.cancel();
  // The pan of a cancelled finger still gets its end, with the last known distance but no speed.
  expect(events.at(-1)).toMatchObject({ type: 'panend', deltaX: 60, deltaY: 0, velocityX: 0 });
});

it('counts scale and rotation from the second finger on, and a later pan from its own start', async () => {
  const events = record(box(0), [...pan, PinchMove, PinchEnd, RotateMove]);
  const [thumb, index] = [screen.visitor.finger(), screen.visitor.finger()];
  await thumb.press({ x: 100, y: 100 });
  await index.press({ x: 150, y: 150 });
  // From thumb to index the line was (50, 50) and becomes (-100, 100). Its length doubles from
  // about 71 to 141, and its angle goes from 45 to 135 degrees, clockwise because y points down.
  await index.moveTo({ x: 0, y: 200 });
  const last = (type: string) => events.filter((event) => event.type === type).at(-1);
  expect(last('pinchmove')?.scale).toBeCloseTo(2);
  expect(last('rotatemove')?.rotation).toBeCloseTo(90);

  await index.release();
  await thumb.moveBy({ x: 100, y: 0 });
  await thumb.release();
  expect(last('pinchend')?.scale).toBeCloseTo(2);
  expect(last('panstart')).toMatchObject({ deltaX: 0, deltaY: 0 });
  // The thumb moves 100 pixels, of which only the 80 since this pan's own start count. The pans of
  // a lone finger above count their whole way.
  expect(last('panend')).toMatchObject({ deltaX: 80, deltaY: 0 });
});

it('takes no tap beside a finger that rests for a drag', async () => {
  const events = record(box(0), pan);
  const resting = screen.visitor.finger();
  await resting.press({ x: 50, y: 50 });
  await resting.moveBy({ x: 1, y: 0 });
  // The middle of the fingers jumps from (51, 50) to about (176, 75) when this tap joins, though
  // no finger has moved that far. That must not start a pan.
  await screen.visitor.tap({ x: 300, y: 100 });
  await screen.visitor.tap({ x: 100, y: 300 });
  await resting.release();
  expect(typesOf(events)).toEqual([]);
});

describe('with another finger on the same element', () => {
  const types = [SingleTap, EGestureEvent.DoubleTap, EGestureEvent.Swipe];
  const swipe = { x: 120, y: 0 };

  async function pressTwo(events: EGestureEvent[] = []) {
    const host = box(0);
    const recorded = record(host, [...types, ...events]);
    const [hers, his] = [screen.visitor.finger(), screen.visitor.finger()];
    await hers.press({ x: 100, y: 100 });
    await his.press({ x: 200, y: 300 });
    const heard = async () => {
      // Longer than the 375 milliseconds for which a tap is held back, so single taps that wait
      // for a second one have been reported.
      await screen.clock.advance(400);
      return typesOf(recorded).filter((type) => !/^(pinch|rotate)/.test(type));
    };
    return { hers, his, heard };
  }

  it('hears every tap, and takes two of different places for no double tap', async () => {
    const { hers, his, heard } = await pressTwo();
    await hers.release();
    await his.release();
    // The taps lie about 224 pixels apart, far beyond the 20 that a double tap allows.
    expect(await heard()).toEqual(['singletap', 'singletap']);
    const resting = screen.visitor.finger();
    await resting.press({ x: 50, y: 50 });
    // All three taps are held side by side, so the third pairs with the first at the same place,
    // and the one between them stays single.
    await screen.visitor.tap({ x: 300, y: 100 });
    await screen.visitor.tap({ x: 300, y: 300 });
    await screen.visitor.tap({ x: 300, y: 100 });
    await resting.moveBy({ x: 1, y: 0 }, 600);
    await resting.release();
    // Skips the two single taps from before and leaves the order open. The resting finger was down
    // too long to add a tap.
    expect((await heard()).slice(2).sort()).toEqual(['doubletap', 'singletap']);
  });

  it.each([
    { his: { x: 0, y: 0 }, swipes: 1 },
    { his: { x: 100, y: 20 }, swipes: 1 },
    { his: { x: -100, y: 20 }, swipes: 2 },
  ])('hears $swipes swipes when the other moves by $his', async ({ his: by, swipes }) => {
    const { hers, his, heard } = await pressTwo();
    // Nobody listens for pinches here, so both strokes count. Against (120, 0), the move (100, 20)
    // has a cosine of about 0.98, above 0.7, and passes for the same hand. The move (-100, 20) has
    // -0.98 and is a swipe of its own.
    await Promise.all([hers.moveBy(swipe, 80), his.moveBy(by, 80)]);
    await hers.release();
    // The finger that stands still is held longer, or its release would be heard as a tap.
    await screen.clock.advance(by.x === 0 ? 600 : 0);
    await his.release();
    expect(await heard()).toEqual(Array(swipes).fill('swipe'));
  });

  it('hears neither of fingers that pinch, also of the one that stands still', async () => {
    const { hers, his, heard } = await pressTwo([PinchMove]);
    // Her movement takes the presses of both fingers for the pinch, so his release gives no tap
    // either.
    await hers.moveBy(swipe, 80);
    await hers.release();
    await his.release();
    expect(await heard()).toEqual([]);
  });
});

it('takes scrolling from the browser only while it listens for movements, and never selecting', () => {
  const host = box(0);
  record(host, [SingleTap, PanStart]);
  // The tap needs no restriction; the pan, which has no direction set, takes both axes.
  expect([host.style.touchAction, host.style.userSelect]).toEqual(['none', '']);
  managers[0].off(PanStart);
  expect(host.style.touchAction).toBe('');
});

it('leaves the browser no movement that another manager of the same host needs', () => {
  const host = box(0);
  record(host, [EGestureEvent.Swipe]);
  record(host, pan);
  managers[1].setPanOptions({ direction: ETranslateDirection.Horizontal });
  // The swipe asks for `none` and the horizontal pan for `pan-y`. Two different wishes on one host
  // result in `none`.
  expect(host.style.touchAction).toBe('none');
  // Leaves the list of the host's managers before the style is worked out again, so only the pan's
  // `pan-y` remains.
  managers[0].destroy();
  expect(host.style.touchAction).toBe('pan-y');
});

describe('what is not pannable', () => {
  @Component({
    imports: [NonPannableDirective],
    template: '<div non-pannable [directionProperty]="direction" style="height: 400px"></div>',
  })
  class MapComponent {
    direction?: ETranslateDirection;
  }

  it.each([
    [undefined, OS.Android, []],
    [ETranslateDirection.Horizontal, OS.Android, [{ deltaY: 100 }]],
    [ETranslateDirection.Horizontal, OS.IOS, [{ deltaX: 100 }]],
    [ETranslateDirection.Vertical, OS.Android, [{ deltaX: 100 }]],
  ])('in the direction %s on %s lets only %j pass', async (direction, os, passed) => {
    const ownSystem = EnvironmentService.os;
    EnvironmentService.os = os;
    screen.mount(MapComponent, { direction });
    // Set back before the drags, so the system under test applies only while the component is
    // mounted.
    EnvironmentService.os = ownSystem;
    const events = record(screen.page, [PanEnd]);
    await screen.visitor.drag({ x: 100, y: 100 }, { x: 100, y: 0 });
    await screen.visitor.drag({ x: 100, y: 100 }, { x: 0, y: 100 });
    // The page around records what gets through: the first drag goes 100 pixels sideways, the
    // second 100 down. The length of the list must match too, so an extra pan fails the test.
    expect(events).toMatchObject(passed);
  });
});
