/*
 * Drives the media, 3D model and web bars with simulated fingers, mice and keys, through a test
 * element whose name picks the bar. What a bar asks for ends up in the element's asked list, in
 * the order of asking, and the tests compare that list, the element's state or the drawn styles.
 * The helper show opens a screen with one such element, and showFilm adds a player and a duration
 * for the tests that need a time or a volume.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { MediaControlsStyleBehavior } from '../../behaviors/media/media-controls-style-behavior';
import { PlayableBehavior } from '../../behaviors/media/playable-behavior';
import type { PlayableElement } from '../../behaviors/media/playable-element';
import { SourceBehavior } from '../../behaviors/media/source-behavior';
import { TapBehavior } from '../../behaviors/input/tap-behavior';
import { TimelineBehavior } from '../../behaviors/media/timeline-behavior';
import { VolumeBehavior } from '../../behaviors/media/volume-behavior';
import { Asset } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import type { ConfigurationValues } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { GradientPoint, LinearGradient, SolidColor } from '../../core/values/color';
import { Time } from '../../core/values/time';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { EKeyboardRequest } from '../../runtime/experience/virtual-keyboard';
import { on } from '../../testing/element-records';
import { TestScreen } from '../../testing/test-screen';
import { AssetComponentBase } from '../base/asset-component-base';
import { RegisterComponent } from '../base/component-registry';
import { MediaControlsComponent } from './media-controls-component';
import { MeshModelControlsComponent } from './mesh-model-controls-component';
import { WebBrowserControlsComponent } from './web-browser-controls-component';

/**
 * Merges with the class of the same name below, so that the members of these behaviors are typed
 * on it although the class body declares none of them.
 */
interface Exhibit extends PlayableBehavior, TimelineBehavior, VolumeBehavior {}

/** Shows the bar of its name, and notes what that asks for. */
@Asset({
  name: 'TestExhibit',
  behaviors: [
    SourceBehavior,
    PlayableBehavior,
    VolumeBehavior,
    TimelineBehavior,
    TapBehavior,
    MediaControlsStyleBehavior,
  ],
})
class Exhibit extends KorvelElement {
  static override readonly className: string = 'Exhibit';

  @Property({ type: Boolean, defaultValue: true }) allowUrlEdition!: boolean;
  /**
   * Filled by the outputs bound in the template and by reload, so one comparison checks both what
   * was asked and in which order.
   */
  readonly asked: string[] = [];

  /**
   * The template binds no output for this, so an entry here proves that the bar called the element
   * itself.
   */
  reload(): void {
    this.asked.push('reload');
  }
}

/**
 * Any name but web and mesh gets the media bar; there, sound differs from film only in that its
 * controls are forced to show. Play is not noted but really toggles the element, so a test can
 * read its playableState.
 */
@Component({
  selector: 'test-exhibit',
  imports: [MediaControlsComponent, MeshModelControlsComponent, WebBrowserControlsComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <div class="assetView" style="background: slategray"></div>
    @if (element.name === 'web') {
      <korvel-web-browser-controls
        url="a.test"
        [component]="this"
        (previous)="element.asked.push('previous')"
        (next)="element.asked.push('next')"
        (urlChanged)="element.asked.push($event)"
      />
    } @else if (element.name === 'mesh') {
      <korvel-mesh-model-controls [component]="this" (resetCamera)="element.asked.push('reset')" />
    } @else {
      <korvel-media-controls
        [component]="this"
        [forceDisplayControls]="element.name === 'sound'"
        (rewind)="element.asked.push('rewind')"
        (togglePlay)="element.togglePlayPause()"
      />
    }
  `,
})
class ExhibitComponent extends AssetComponentBase<Exhibit> {}
// Views are looked up by the constructor of the element, so the model class is the key.
RegisterComponent({ model: Exhibit })(ExhibitComponent);

/**
 * The type is that of the container; tests of movable elements pass Default. The Tapped trigger
 * makes a tap that gets through to the element appear in the screen's triggers.
 */
async function show(name: string, properties: ConfigurationValues = {}, type = 'Static') {
  const screen = TestScreen.open();
  const container = { type, width: 410, height: 200 };
  const record = { type: 'TestExhibit', name, properties, container, triggers: [on('Tapped')] };
  const exhibit = await screen.show<Exhibit>(record);
  return { screen, exhibit, visitor: screen.visitor };
}

async function showFilm(seconds: number, properties: ConfigurationValues = {}) {
  // The caller's properties come last, so they win over the two defaults.
  const shown = await show('film', { showTimeline: true, showVolume: true, ...properties });
  // Whatever is read from this player is a function that returns 0, so any method can be called on
  // it. Never await it: its then would be such a function too, and the wait would not end.
  const player = new Proxy({}, { get: () => () => 0 }) as PlayableElement;
  Object.assign(shown.exhibit, { playableElement: player, duration: Time.fromSeconds(seconds) });
  await shown.screen.clock.settle();
  /** A place on a slider, from 0 to 1. */
  const along = (slider: string, part: number) => {
    // Measured at each call, so the place is still right after the bar has been drawn anew.
    const { x, y, width, height } = shown.screen.find(`${slider} .slider`).getBoundingClientRect();
    return { x: x + width * part, y: y + height / 2 };
  };
  return { ...shown, along };
}

// The longer side is 1920 pixels. At scale 0.9 it is shown 192 pixels shorter, which costs 192 *
// 0.0112 = 2.1504 of the full 16. At 0.5 the loss of 10.752 would leave 5.248, so the lower limit
// of 8 applies. At 1.5 nothing is lost, and the font does not grow beyond 16.
it.each([
  [1.5, 16],
  [0.9, 13.8496],
  [0.5, 8],
])('sizes the bars of an experience at scale %d by a font of %d pixels', async (scale, size) => {
  const { screen, exhibit } = await show('film');
  const service = ExperienceService.getInstance();
  const configuration = { container: { width: 1080, height: 1920 } };
  service.experience = { configuration, updateVirtualKeyboardScale: () => {} };
  await screen.rescale(scale);
  // The service is one shared instance, so the experience must not stay for the next tests.
  // Without one, the font is simply 16 pixels times the scale.
  service.experience = null;
  expect(parseFloat(screen.viewOf(exhibit).style.fontSize)).toBeCloseTo(size);
});

describe('the media bar', () => {
  it('rewinds and plays, which is activity but no tap on the element', async () => {
    const { screen, exhibit, visitor } = await showFilm(200);
    const activity = vi.spyOn(exhibit.containerAsAny, 'activityDetected');
    await screen.remakeViews();
    await visitor.tap(screen.find('.rewind'));
    expect(exhibit.asked).toEqual(['rewind']);
    // One call for the press and one for its end, both made by the bar, which stops these events
    // from travelling further up.
    expect(activity).toHaveBeenCalledTimes(2);
    await visitor.tap(screen.find('.play'));
    await visitor.tap(screen.find('.pause'));
    expect(exhibit.playableState).toBe('Paused');
    expect(screen.triggers).not.toContain('film: Tapped');
  });

  it('is outlined in the first colour of a gradient', async () => {
    const points = [
      new GradientPoint(0, SolidColor.SkyBlue),
      new GradientPoint(1, SolidColor.Black),
    ];
    const { screen } = await showFilm(200, {
      controlsOutlineColor: new LinearGradient(90, null, null, points),
    });
    // A border cannot be drawn in a gradient, so writeStyle passes on one colour only. This is
    // SkyBlue, the point at offset 0.
    expect(getComputedStyle(screen.find('.panel')).borderTop).toContain('solid rgb(131, 211, 246)');
  });

  // The sound has its bar from the start because its view sets forceDisplayControls.
  it.each([
    ['film', 0],
    ['sound', 1],
  ])('of a movable %s is there %d times before a touch', async (name, count) => {
    const { screen } = await show(name, {}, 'Default');
    expect(screen.findAll('.bar')).toHaveLength(count);
  });

  // The two durations lie on either side of one hour. Below it both times lose their leading
  // "00:", from 3600 on both keep it. The fraction of 65.7 seconds is cut off, not rounded up.
  it.each([
    [3599, '01:05/59:59'],
    [3600, '00:01:05/01:00:00'],
  ])('tells the time of a film of %d seconds as %s', async (seconds, text) => {
    const { screen, exhibit } = await showFilm(seconds);
    exhibit.currentTime = 65.7;
    await screen.clock.settle();
    expect(screen.find('.time').textContent).toBe(text);
  });

  it('seeks with a tap, and with every move of a finger wherever that goes', async () => {
    const { screen, exhibit, visitor, along } = await showFilm(200);
    await visitor.tap(along('.timeline', 0.25));
    // A quarter of 200 seconds. The precision of -0.5 allows a difference of about 1.6 seconds, as
    // a pixel is worth a good part of a second.
    expect(exhibit.currentTime.totalSeconds).toBeCloseTo(50, -0.5);
    await visitor.drag(along('.timeline', 0.5), { x: 100, y: -100 });
    // The finger ends beyond the end of the slider, and the time stops at the duration.
    expect(exhibit.currentTime.totalSeconds).toBe(200);
    // Each change raises the trigger once through onTimelineChanged, so this counts those of the
    // tap and the drag together.
    expect(screen.triggers.filter((name) => name.endsWith('TimelineMoved'))).toHaveLength(11);
  });

  it('lets go of a mouse that is released elsewhere', async () => {
    const { exhibit, visitor, along } = await showFilm(200);
    const mouse = visitor.mouse();
    await mouse.press(along('.timeline', 0.1));
    await mouse.moveTo(along('.timeline', 0.5));
    await mouse.moveBy({ x: 0, y: -100 });
    await mouse.moveBy({ x: 40, y: 0 });
    await mouse.release();
    await mouse.moveTo(along('.timeline', 0.9));
    // Half of 200 seconds, set by the last move on the slider. Neither the 40 pixels sideways
    // above it nor the move to 0.9 after the release may change that.
    expect(exhibit.currentTime.totalSeconds).toBeCloseTo(100, -0.5);
  });

  it('opens a slider for the volume', async () => {
    const { screen, exhibit, visitor, along } = await showFilm(200);
    await visitor.tap(along('.pop-up', 0.5));
    // The slider is still closed, so a tap at its middle leaves the volume at 1. That is level 3,
    // hence the button tapped next.
    expect(exhibit.volume).toBe(1);
    await visitor.tap(screen.find('.level3'));
    await visitor.drag(along('.pop-up', 0.9), { x: -72, y: 0 });
    expect(exhibit.volume).toBeCloseTo(0.4, 1);
    await visitor.drag(along('.pop-up', 0.4), { x: 12, y: 0 }, 100);
    // A drag on the slider is no click on the volume button, so it does not close the pop-up.
    expect(screen.findAll('.pop-up.shown')).toHaveLength(1);
  });

  // The values 0.32 and 0.33 lie on either side of the step to level 2, and 0.66 is the lowest
  // volume of level 3. Only the expected level gets the author's icon, so a wrong level would show
  // another one.
  it.each([
    [0, 'mute'],
    [0.32, 'volumeLevel1'],
    [0.33, 'volumeLevel2'],
    [0.66, 'volumeLevel3'],
  ])("shows at a volume of %d the author's %s icon", async (volume, icon) => {
    const { screen } = await showFilm(200, { volume, [`${icon}Icon`]: 'data:,own' });
    expect(getComputedStyle(screen.find('.volume button')).backgroundImage).toContain('data:,own');
  });
});

describe('the navigation bar', () => {
  it('navigates, and hands over a typed address on Enter', async () => {
    const { screen, exhibit, visitor } = await show('web');
    const requests = vi.spyOn(exhibit, 'requestToParents');
    const field = screen.find<HTMLInputElement>('input');
    // The field comes last so that it has the focus when the typing starts.
    for (const node of [...screen.findAll('button'), field]) {
      await visitor.tap(node);
    }
    await visitor.type('/b');
    await visitor.pressKey('Enter');
    expect(exhibit.asked).toEqual(['previous', 'next', 'reload', 'a.test/b']);
    // The whole list is compared: the field asks for the keyboard once and gives it back once, and
    // the buttons ask for nothing.
    expect(requests.mock.calls).toEqual([
      [EKeyboardRequest.Show, { requestor: field }],
      [EKeyboardRequest.Hide],
    ]);
  });

  it('asks for the address that it shows only on Enter', async () => {
    const { screen, exhibit, visitor } = await show('web');
    const field = screen.find<HTMLInputElement>('input');
    await visitor.tap(field);
    // Leaving the field hands over nothing while the address is unchanged; Enter hands it over
    // either way.
    field.blur();
    expect(exhibit.asked).toEqual([]);
    await visitor.tap(field);
    await visitor.pressKey('Enter');
    expect(exhibit.asked).toEqual(['a.test']);
  });

  it.each(['finger', 'mouse'] as const)(
    'hands over a typed address before a button acts that is pressed by a %s',
    async (kind) => {
      const { screen, exhibit, visitor } = await show('web');
      await visitor.tap(screen.find('input'));
      await visitor.type('/b');
      const pointer = visitor[kind]();
      await pointer.press(screen.find('.reload'));
      await pointer.release();
      expect(exhibit.asked).toEqual(['a.test/b', 'reload']);
      // The bar prevents the default of mousedown, which by itself would leave the focus in the
      // field, so the field has to be left in another way.
      expect(document.activeElement).toBe(document.body);
    },
  );

  it('fades out again after a touch that was cancelled', async () => {
    const { screen, visitor } = await show('web', {}, 'Default');
    // This style object is live, so the reads below see the current opacity of the same panel.
    const { style } = screen.find('.panel');
    const finger = visitor.finger();
    await finger.press(screen.find('.next'));
    await finger.cancel();
    expect(style.opacity).toBe('1');
    // The bar goes 5000 milliseconds after the contact ends, and a cancelled contact counts as
    // ended.
    await screen.clock.advance(5100);
    expect(style.opacity).toBe('0');
  });

  it('locks the address when the author says so', async () => {
    const { screen, exhibit } = await show('web');
    exhibit.allowUrlEdition = false;
    await screen.clock.settle();
    expect(screen.find<HTMLInputElement>('input').disabled).toBe(true);
  });
});

it.each(['finger', 'mouse'] as const)(
  'leaves the focus where it is when a %s presses a button',
  async (kind) => {
    const { screen, exhibit, visitor } = await showFilm(200);
    const field = screen.page.appendChild(document.createElement('textarea'));
    field.style.marginTop = '300px';
    // The focus starts once outside the bar and once on another of its buttons. Both presses still
    // rewind, hence the two entries.
    for (const place of [field, screen.find('.play')]) {
      place.focus();
      const pointer = visitor[kind]();
      await pointer.press(screen.find('.rewind'));
      await pointer.release();
      expect(document.activeElement).toBe(place);
    }
    expect(exhibit.asked).toEqual(['rewind', 'rewind']);
  },
);

it.each(['web', 'mesh'])('takes no taps on the %s bar of an inactive element', async (name) => {
  const { screen, exhibit, visitor } = await show(name);
  await visitor.tap(screen.find('button'));
  exhibit.containerAsAny.isVisibleToInteractivity = false;
  await screen.clock.settle();
  await visitor.tap(screen.find('button'));
  // The one entry comes from the first tap, which shows that the button works while the container
  // is interactive.
  expect(exhibit.asked).toHaveLength(1);
});
