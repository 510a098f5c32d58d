/*
 * Plays slide shows on a test clock and checks which slides can be seen at given moments, how they
 * move, and that touches, refills and a remade view do not upset the rounds. Slides are told apart
 * by their texts, which count from 0 while indexes count from 1. Most tests go through
 * showSlides(), whose leaveAndReturn() destroys the view and mounts a new one on the same element.
 */
import '../../basic/text/text-component';
import '../swap/swap-component';
import './ken-burns-component';
import { PinboardContainer } from '../../../runtime/containers/pinboard-container';
import { expectAutoscrollRounds } from '../../../testing/autoscroll-rounds';
import { collectionOf, names, quickAutoscroll, refill } from '../../../testing/named-items';
import { serve } from '../../../testing/served-value';
import { TestScreen } from '../../../testing/test-screen';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import type { KenBurnsCollection } from './ken-burns-collection';

/** Mounted by hand: the screen would wait for the frames to end. */
async function showSlides(count: number, properties = {}) {
  const screen = TestScreen.open();
  const configuration = collectionOf('Ken Burns Effect', count, properties);
  const element = await screen.stage.add<KenBurnsCollection>(configuration, PinboardContainer);
  let view = screen.mount(ElementContainerComponent, { element });
  const leaveAndReturn = async () => {
    view.destroy();
    (view.location.nativeElement as HTMLElement).remove();
    await screen.clock.settle(5);
    view = screen.mount(ElementContainerComponent, { element });
    await screen.clock.advance(100);
  };
  // During a fade two slides count as shown, but one below an opacity of 0.05 does not. Sorting
  // makes the result independent of the order in which they are drawn.
  const readShown = () =>
    screen
      .findAll('.KenBurnsContainer')
      .filter((node) => Number(node.style.opacity) > 0.05)
      .map((node) => node.textContent.trim())
      .sort();
  return { screen, clock: screen.clock, element, readShown, leaveAndReturn };
}

// The first fade starts after 8 - 2 = 6 seconds, so 5.9 still shows one slide and 7.0 shows two.
// The next wait begins at 7.8 and ends at 13.8: one slide at 13.7, two at 14.7.
it('starts on its stored item and fades every 7.8 seconds', async () => {
  const { clock, readShown } = await showSlides(3, { selectedIndex: 2 });
  for (const [milliseconds, shown] of [
    [5900, ['1']],
    [1100, ['1', '2']],
    [6700, ['2']],
    [1000, ['0', '2']],
  ] as const) {
    await clock.advance(milliseconds);
    expect(readShown()).toEqual(shown);
  }
});

// On a box of 400 by 300, zoom 2 makes the item 800 wide and puts its corner at -200, -150. A full
// shift at angle 0 takes another 200 to the left, hence -400.
it.each([
  ['FadeZoomInMode', [-400, -150, 800]],
  ['FadeZoomOutMode', [0, 0, 400]],
])('moves a single item once with %s', async (transitionMode, end) => {
  // maxZoom keeps its default of 1.3, and is raised to the minimum of 2 when the effect is drawn.
  const limits = { minZoom: 2, minTranslation: 1, minAngle: 0, maxAngle: 0 };
  const { screen, clock } = await showSlides(1, { transitionMode, displayDuration: 1, ...limits });
  await clock.advance(1200);
  const { x, y, width } = screen.find('.KenBurnsContainer').getBoundingClientRect();
  expect([x, y, width]).toEqual(end);
  // Once the movement is over, nothing may go on asking for frames.
  expect(clock.requestedFrames).toBe(0);
});

// The show goes on 2 seconds after the tap: the pose is unchanged after 1.5 seconds and has moved
// after 2.5. Going back from the first of three slides then wraps to the last, '2', whose fade is
// broken off by leaving.
it('holds still under a touch, and returns on the item that was fading in', async () => {
  const { screen, clock, element, readShown, leaveAndReturn } = await showSlides(3);
  const readPose = () => screen.find('.KenBurnsContainer').style.transform;
  await clock.advance(1000);
  await screen.visitor.tap({ x: 200, y: 150 });
  const pose = readPose();
  await clock.advance(1500);
  expect(readPose()).toBe(pose);
  await clock.advance(1000);
  expect(readPose()).not.toBe(pose);
  element.goToPrevious();
  await clock.advance(300);
  await leaveAndReturn();
  expect(readShown()).toEqual(['2']);
});

// The served value is undefined, so both setters have to keep what they had.
it('keeps its durations while a web service has none', async () => {
  const { element } = await showSlides(1, { displayDuration: 2, transitionDuration: 1 });
  element.displayDuration = element.transitionDuration = serve(undefined);
  expect(`${element.displayDuration} ${element.transitionDuration}`).toBe('00:00:02 00:00:01');
});

// The transition is longer than the display, so each fade is cut to half a second.
it('runs for three rounds', async () => {
  const { screen, element, readShown, leaveAndReturn } = await showSlides(4, {
    displayDuration: 1,
    transitionDuration: 3,
  });
  await expectAutoscrollRounds(screen, {
    items: names(4),
    readShown,
    disturbances: [
      () => refill(element, 4),
      () => screen.visitor.tap({ x: 200, y: 150 }),
      leaveAndReturn,
    ],
  });
});

it('is played to its end by the swap that it lies in, each time that it is shown', async () => {
  const screen = TestScreen.open();
  const slides = collectionOf('Ken Burns Effect', 3, { displayDuration: 2, transitionDuration: 0 });
  const element = await screen.stage.add(
    {
      ...collectionOf('Swap', 0, {
        ...quickAutoscroll,
        autoscrollAutoplayMedia: true,
        animationType: 'None',
      }),
      items: [
        { type: 'Text', container: {}, properties: { text: 'Title' } },
        { ...slides, container: {} },
      ],
    },
    PinboardContainer,
  );
  screen.mount(ElementContainerComponent, { element });
  const shown: string[] = [];
  // Looks every 250 milliseconds, for 30 seconds at most, and notes a text when it differs from
  // the last one noted.
  for (let step = 0; step < 120 && shown.length < 10; step++) {
    await screen.clock.advance(250);
    const text = screen
      .findAll('korvel-text')
      .find((node) => node.checkVisibility({ opacityProperty: true }))
      ?.textContent.trim();
    if (text && text !== shown.at(-1)) {
      shown.push(text);
    }
  }
  // It comes back on the slide that it was left on, and is rewound from there.
  expect(shown.join(' ')).toMatch(/^Title 0 1 2 Title (2 )?0 1 2 Title/);
});

// An index given to an empty show is stored as it is, and has to survive the arrival of the items.
it('keeps the index that it is sent to before its items come', async () => {
  const { clock, element } = await showSlides(0, { selectedIndex: 2 });
  element.goToIndex(3);
  refill(element, 4);
  await clock.advance(100);
  expect(element.selectedIndex).toBe(3);
});
