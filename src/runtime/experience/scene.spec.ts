/*
 * Checks what a scene does on request: reload its content, hide or show an asset by name, and
 * place the picture of a snapshot beside the asset it was taken from. The visits run on a
 * controlled clock, which lets timers and pending work finish at known points. The snapshot tests
 * also replace a lookup of the Factory and a service, so that the image type becomes available
 * only after it was imported.
 */
import { onTestFinished, vi } from 'vitest';
import { Factory } from '../../core/declaration/factory';
import { call, experience, layer, on, scene } from '../../testing/element-records';
import { TestActor } from '../../testing/types/test-actor';
import { replaceService } from '../../testing/stand-ins/test-service';
import { actor, TestVisit } from '../../testing/test-visit';
import type { Scene } from './scene';

describe('reloading', () => {
  // The timer ticks once and is then used up, so a second tick can only come from a timer started
  // anew.
  const ticking = { timerTriggersConfiguration: [{ korvelId: 1, interval: 1, numberOfTicks: 1 }] };

  it('builds the content anew; later actions reach it, and its timers start', async () => {
    const ann = actor('Ann', {
      container: ticking,
      properties: { mood: 'calm' },
      triggers: [on('TimerHasElapsed', call('Ann', 'say', { words: 'tick' }))],
    });
    const button = actor('Button', {
      triggers: [on('Tapped', call('A', 'reload'), call('Ann', 'say', { words: 'new' }))],
    });
    // The button stands in a layer of the experience, so reloading the scene does not remove it
    // while its own actions run.
    const foregroundLayers = [layer('Frame', [button])];
    const visit = await TestVisit.begin(experience([scene('A', [ann])], { foregroundLayers }));
    visit.find('Ann').mood = 'angry';
    await visit.clock.advance(1500);

    await visit.tap('Button');
    await visit.clock.advance(1500);
    expect(visit.find('Ann').mood).toBe('calm');
    // The words "new" come from the action right after the reload, which must find the rebuilt Ann
    // and not the old one.
    expect(visit.story).toEqual(['Ann: tick', 'Ann: new', 'Ann: tick']);
  });

  it('another scene leaves the current one alone', async () => {
    const scenes = ['A', 'B', 'C'].map((name) => scene(name, [actor(`In ${name}`)]));
    const visit = await TestVisit.begin(experience(scenes));
    await visit.enter('B');
    // A has been left but keeps its content, B is current, and C was never entered and so has
    // none. The two reloads below cover both kinds of scene that are not current.
    const [inA, inB] = [visit.find('In A'), visit.find('In B')];

    visit.find<Scene>('A').reload();
    visit.find<Scene>('C').reload();
    await visit.clock.settle();
    expect(visit.find('In A')).not.toBe(inA);
    expect(visit.find('In B')).toBe(inB);
    // Reloading a scene that was never built must not build it.
    expect(visit.findAll('In C')).toEqual([]);
    expect(visit.experience.scenes.map((each) => each.isReadyForBehaviorInit)).toEqual([
      false,
      true,
      false,
    ]);
  });
});

it('hides and shows an asset by its name', async () => {
  const visit = await TestVisit.begin(experience([scene('A', [actor('Ann')])]));
  const played = visit.find<Scene>('A');
  const isShown = () => visit.find('Ann').container?.isShown.resultingValue;

  // An unknown name must not make the call fail.
  await played.hideAsset('Nobody');
  await played.hideAsset('Ann');
  expect(isShown()).toBe(false);
  played.showAsset('Ann');
  expect(isShown()).toBe(true);
});

describe('a snapshot', () => {
  /** As in an experience without pictures: the type is there only when its module was asked for. */
  function offerImageModule(): void {
    const { getConstructorByName } = Factory;
    let Image: typeof TestActor | undefined;
    const lookUp = vi
      .spyOn(Factory, 'getConstructorByName')
      .mockImplementation((name) => (name === 'Image' ? Image : getConstructorByName(name)));
    // The Factory is shared by the tests, so the real lookup has to come back after each of them.
    onTestFinished(() => lookUp.mockRestore());
    replaceService('ComponentResolverService', {
      // Only a request for Image fills the variable that the lookup above reads; until then that
      // type is unknown.
      importComponentForType: async (type: string) =>
        (Image = type === 'Image' ? TestActor : Image),
    });
  }

  async function takeSnapshot(width: number, height: number, properties = {}) {
    offerImageModule();
    const items = [layer('Below', [actor('Ann')]), layer('Above')];
    const visit = await TestVisit.begin(experience([scene('A', [], { items, properties })]));
    // After the size come x, y and orientation, which reappear in the container of the new image.
    visit.find('Ann').raiseSnapshotTaken('data:picture', width, height, 110, 60, 5);
    await visit.clock.settle();
    return visit.findAll('A snapshot');
  }

  // Large pictures shrink in proportion: 1600 × 800 by 0.6 to 960 × 480, and 800 × 1600 by 0.3375
  // to 270 × 540. The small one keeps its size.
  it.each([
    [1600, 800, 960, 480],
    [800, 1600, 270, 540],
    [300, 200, 300, 200],
  ])('of %i × %i appears beside its asset as %i × %i', async (takenWidth, takenHeight, ...size) => {
    const [image] = await takeSnapshot(takenWidth, takenHeight);
    // The image joins Ann's own layer, Below, and not the one in front of it.
    expect([image.parent?.name, image.detached]).toEqual(['Below', true]);
    expect(image.configuration).toMatchObject({
      type: 'Image',
      properties: { source: 'data:picture', showExportButton: true },
      container: { x: 110, y: 60, orientation: 5, width: size[0], height: size[1] },
    });
  });

  it('does not appear in a scene that says so', async () => {
    expect(await takeSnapshot(300, 200, { createAssetOnSnapshotTaken: false })).toEqual([]);
  });
});
