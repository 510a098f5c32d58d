/*
 * Takes real pictures in a browser and compares their pixels, together with the values that the
 * trigger receives. A two-coloured view stands for the element's content, so a picture that is
 * shifted, cropped or wrongly scaled shows in the colours near its edges. The clock of the stage
 * is advanced by hand while the rendering runs in real time, which is why the tests wait by
 * polling. Each test starts with a new stage and puts shared services back when it ends.
 */
import { onTestFinished, vi } from 'vitest';
import { Asset } from '../../core/declaration/asset';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import type { ContainerConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { PlatformsUtils } from '../../core/utils/platforms-utils';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { recordLog } from '../../testing/recorded-log';
import { TestStage } from '../../testing/test-stage';
import { PinboardContainer } from '../containers/pinboard-container';
import { KorvelElement } from '../element/korvel-element';
import './snapshot-service';

/**
 * Adds nothing to the base element, so what is tested is the behaviour that every element
 * inherits.
 */
@Asset({ name: 'TestFlag' })
class Flag extends KorvelElement {}

let stage: TestStage;

beforeEach(() => {
  useDevice();
  stage = TestStage.open();
  // The service is one shared instance, so its fields are reset after each test. The scale of 0.5
  // makes sizes in the experience differ from page pixels, and a mix-up of the two would fail.
  Object.assign(ExperienceService.getInstance(), { experienceId: 'X1', scale: 0.5 });
  onTestFinished(() => {
    Object.assign(ExperienceService.getInstance(), { experienceId: null, scale: 1 });
    vi.restoreAllMocks();
  });
});

/** Red on the left and blue on the right, shown at half its size. */
async function showFlag(container: ContainerConfiguration = {}) {
  // At the scale of 0.5 this box of 80 by 40 covers 40 by 20 page pixels, which is the size of the
  // view below.
  const box = { width: 80, height: 40, x: 100, y: 50, orientation: 30, ...container };
  const configuration = { type: 'TestFlag', name: 'flag', container: box };
  const flag = await stage.add<Flag>(configuration, PinboardContainer);
  const view = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => view.remove());
  view.style.cssText = 'width: 40px; height: 20px; background: blue';
  view.innerHTML = '<div style="width: 50%; height: 100%; background: red"></div>';
  flag.snapshotableComponent = view;
  // The spy lets the call through, so the stage still records the trigger.
  const raise = vi.spyOn(flag, 'raiseSnapshotTaken');
  const takeSnapshot = async () => {
    let isDone = false;
    void Promise.resolve(flag.takeSnapshot()).then(() => (isDone = true));
    // Each attempt moves the stage's clock by 200 ms and then looks whether the snapshot is done,
    // for ten seconds of real time at the most.
    await vi.waitFor(async () => {
      await stage.clock.advance(200);
      expect(isDone).toBe(true);
    }, 10_000);
    // The arguments are address, width, height, x, y and orientation. Undefined means that the
    // trigger was not raised.
    return raise.mock.lastCall;
  };
  return { flag, view, takeSnapshot };
}

/** The picture's size in page pixels, and the colours near its left and its right edge. */
async function describePicture(png: Blob): Promise<unknown[]> {
  const picture = await createImageBitmap(png);
  const { width, height } = picture;
  const context = new OffscreenCanvas(width, height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  // The samples lie two pixels inside the edges, away from blended borders. Dividing the size by
  // the pixel ratio keeps the expectation the same on dense screens.
  const colors = [2, width - 2].map((x) => context.getImageData(x, height - 2, 1, 1).data.join());
  return [width / devicePixelRatio, height / devicePixelRatio, ...colors];
}

/** The colours in the middle of the picture, at these heights in page pixels. */
async function readColumn(png: Blob, heights: number[]): Promise<string[]> {
  const picture = await createImageBitmap(png);
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  return heights.map((y) =>
    context.getImageData(picture.width / 2, y * devicePixelRatio, 1, 1).data.join(),
  );
}

const flagPicture = [40, 20, '255,0,0,255', '0,0,255,255'];

describe('taking a snapshot', () => {
  it.each([false, true])('gives the picture as shown (Safari: %s)', async (isSafari) => {
    vi.spyOn(PlatformsUtils, 'isSafariBrowser').mockReturnValue(isSafari);
    const { view, takeSnapshot } = await showFlag();

    const [uri, ...box] = (await takeSnapshot())!;

    expect(uri).toMatch(/^data:image\/png/);
    expect(await describePicture(await (await fetch(uri)).blob())).toEqual(flagPicture);
    // The size is that of the element, not of the picture, and the position is moved by 10: 100
    // becomes 110 and 50 becomes 60.
    expect(box).toEqual([80, 40, 110, 60, 30]);
    expect(stage.triggers).toContain('flag: SnapshotTaken');
    // The style element with the font rules is put into the view for the rendering and has to be
    // gone afterwards.
    expect(view.querySelector('style')).toBeNull();
  });

  // An image without an address, a video with neither source nor poster, and a video without
  // width. None of them may cost the picture or change its colours.
  it.each([
    '<img src="">',
    '<video></video>',
    '<video src="data:video/mp4," style="width: 0"></video>',
  ])('does without %s', async (medium) => {
    const { view, takeSnapshot } = await showFlag();
    view.insertAdjacentHTML('beforeend', medium);

    const [uri] = (await takeSnapshot())!;

    expect(await describePicture(await (await fetch(uri)).blob())).toEqual(flagPicture);
  });

  it('shows a framed page once, scrolled and on its background', async () => {
    const { view, takeSnapshot } = await showFlag();
    const frame = document.createElement('iframe');
    frame.style.cssText = 'display: block; width: 100%; height: 100%; border: none';
    // The red bar lies from 30 to 45 in the page. Scrolled by 20, it shows from 10 to 25, so
    // height 3 is still lime and height 15 is red. Without the scrolling, both would be lime.
    frame.srcdoc = `<style>html { background: lime } body { margin: 0 }</style>
      <div style="margin-top: 30px; height: 15px; background: red"></div>
      <div style="height: 100px"></div>`;
    const isLoaded = new Promise((resolve) => (frame.onload = resolve));
    view.replaceChildren(frame);
    await isLoaded;
    frame.contentWindow!.scrollTo(0, 20);

    const [uri] = (await takeSnapshot())!;

    const colors = await readColumn(await (await fetch(uri)).blob(), [3, 15]);
    expect(colors).toEqual(['0,255,0,255', '255,0,0,255']);
  });

  it('keeps it as a file where the file system is open', async () => {
    const disk = useFileSystem();

    const [uri] = (await (await showFlag()).takeSnapshot())!;

    const [[path, file]] = disk.files;
    // Seconds and milliseconds are left open, because waiting for the picture advances the clock.
    expect(path).toMatch(/^experiences\/X1\/Snapshots\/snapshot2026-03-02_10-00-\d\d-\d{3}\.png$/);
    expect([uri, await describePicture(file)]).toEqual([`file:///data/${path}`, flagPicture]);
  });

  it('reports where the item has been moved', async () => {
    const { flag, takeSnapshot } = await showFlag();
    // The element moves after it was built, so its configuration still says 100 and 50.
    Object.assign(flag.container!, { x: 300, y: 200 });

    expect((await takeSnapshot())?.slice(3, 5)).toEqual([310, 210]);
  });

  it('reports the current position when the configured one is a binding', async () => {
    // The name of this element is the bound x: 70 and the offset give 80. The configured x is a
    // text and no number, so relying on it would give 10.
    await stage.add({ type: 'TestFlag', korvelId: 9, name: '70' });
    const { takeSnapshot } = await showFlag({ x: 'player://experience/9/name' });

    expect((await takeSnapshot())?.slice(3, 5)).toEqual([80, 60]);
  });

  it('does nothing for an element that is hidden or has no view', async () => {
    const hidden = await showFlag({ isShown: false });
    const unseen = await showFlag();
    unseen.flag.snapshotableComponent = null;

    expect(await hidden.takeSnapshot()).toBeUndefined();
    expect(await unseen.takeSnapshot()).toBeUndefined();
  });

  it('logs a failed rendering and raises nothing', async () => {
    const log = recordLog();
    const { takeSnapshot } = await showFlag();
    // The renderer reads its canvas with this method, so the failure arises in the middle of the
    // rendering.
    vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(() => {
      throw new Error('Tainted canvas');
    });

    expect(await takeSnapshot()).toBeUndefined();
    expect(log[0].args[0]).toContain('PNG from HTML for the element TestFlag with name flag');
  });

  it('reports a failed write and raises nothing', async () => {
    const log = recordLog();
    const notify = vi.spyOn(CrashReportService, 'notify').mockReturnValue();
    const failure = new Error('Disk full');
    // The picture itself succeeds here. Only the write fails, and without an address there is
    // nothing to raise the trigger with.
    vi.spyOn(useFileSystem(), 'writeFile').mockRejectedValue(failure);

    expect(await (await showFlag()).takeSnapshot()).toBeUndefined();
    expect(log[0].args[0]).toContain('Fail to write in snapshot file experiences/X1/Snapshots/');
    expect(notify).toHaveBeenCalledWith(failure);
  });
});
