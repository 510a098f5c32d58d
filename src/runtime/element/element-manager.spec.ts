/*
 * Builds small trees of nested test collections and checks how ElementManager clones them, cleans
 * up after a failed clone, and finds the layer or scene of an element. One test covers which of
 * two elements with the same identifier answers a lookup. Trees are written as nested records; the
 * tests then walk down them by position in the sources.
 */
import { onTestFinished } from 'vitest';
import { Collection } from '../../core/declaration/asset';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import type { ElementConfiguration } from '../../core/element-json/records';
import {
  ExperienceService,
  type RunningExperience,
} from '../../core/experience/experience-service';
import { TestStage } from '../../testing/test-stage';
import { KorvelCollection } from '../collections/korvel-collection';
import { ElementContainer } from './element-container';
import { ElementManager } from './element-manager';
import type { KorvelElement } from './korvel-element';

@Collection({ name: 'TestBox', container: ElementContainer })
class Box extends KorvelCollection {
  static override readonly className: string = 'Box';
}

@Collection({ name: 'TestBrokenBox', container: ElementContainer })
export class BrokenBox extends Box {
  static override readonly className: string = 'BrokenBox';
  /**
   * It throws after the factory has constructed the object, so createElement must hand a
   * half-built element to deleteElement before it passes the failure on.
   */
  override initialize(): void {
    throw new Error('cannot be built');
  }
}

const box = (name: string, ...items: unknown[]) =>
  ({ type: 'TestBox', name, items }) as ElementConfiguration;
const contentOf = ({ sources }: Box) => sources as Box[];

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

it('clones an element with what is in it, but not what data generates', async () => {
  // The feed is no element, so createClone filters it out: of inner, feed and last, the clone
  // keeps inner and last, in that order.
  const feed = { dataSource: [], dataTemplate: box('') };
  const record = { ...box('outer', box('inner', box('core')), feed, box('last')), korvelId: 3 };
  const original = await stage.add<Box>(record);
  const shelf = await stage.add<Box>(box('shelf'));
  const clone = await ElementManager.cloneElement(original, shelf);
  expect(shelf.sources).toEqual([clone]);
  expect(contentOf(clone).map(({ name }) => name)).toEqual(['inner', 'last']);
  expect(contentOf(contentOf(clone)[0])[0].name).toBe('core');
  expect(clone.configuration?.korvelId).not.toBe(3);
});

it('leaves nothing of a clone that cannot be finished', async () => {
  const original = await stage.add<Box>(box('outer', box('first'), box('second')));
  const before = stage.countHoldings();
  // Only the stored record changes; the original stays a Box. The clone of 'first' is therefore
  // finished when that of 'second' throws, and createClone has to delete it.
  Object.assign(contentOf(original)[1].configuration as object, { type: 'TestBrokenBox' });
  await expect(ElementManager.cloneElement(original)).rejects.toThrow('cannot be built');
  await stage.remove();
  expect(stage.countHoldings()).toEqual(before);
});

it('lets a rebuilt element answer in place of the removed one, which answers while it is alone', async () => {
  const record = box('layer', { ...box('text'), korvelId: 8 });
  const scene = await stage.add<Box>(box('scene', record));
  const [layer] = contentOf(scene);
  const [text] = layer.sources;
  scene.removeSource(layer);
  expect(IdentifiableService.getConfigurable(8)).toBe(text);

  // Building the same record again yields a second element with identifier 8 while the first still
  // exists; the newer one must win.
  const [rebuilt] = contentOf(stage.build<Box>(record));
  expect(IdentifiableService.getConfigurable(8)).toBe(rebuilt);
});

describe('finds', () => {
  let experience: Box & { currentScene?: Box };
  let inScene: Box;
  let inBackground: Box;

  beforeEach(async () => {
    const scene = box('scene', box('bottom', box('group', box('text'))), box('top'));
    experience = await stage.add<Box>(
      box('experience', scene, box('background', box('sky')), box('next', box('other'))),
    );
    const service = ExperienceService.getInstance();
    service.experience = experience as unknown as RunningExperience;
    // The service is a shared instance, so the experience set here would otherwise stay in it for
    // later tests.
    onTestFinished(() => {
      service.experience = null;
    });
    const [current, background] = contentOf(experience);
    experience.currentScene = current;
    [inScene] = contentOf(contentOf(contentOf(current)[0])[0]);
    [inBackground] = contentOf(background);
  });

  it('the layer of an element', () => {
    const layerOf = (element: KorvelElement, fallback?: boolean) =>
      ElementManager.getLayerOfElement(element, fallback)?.name;
    expect(layerOf(inScene)).toBe('bottom');
    expect(layerOf(inScene, true)).toBe('bottom');
    expect(layerOf(inBackground)).toBe('background');
    // With the fallback, the climb from sky goes past the background layer to the experience
    // itself, so the answer is the last source of the current scene, top.
    expect(layerOf(inBackground, true)).toBe('top');
    expect(layerOf(stage.build(box('stray')), true)).toBeUndefined();
  });

  it('the scene of an element', () => {
    class Scene extends Box {}
    const scene = new Scene(ElementContainer);
    // The search climbs by parent alone, so the scene need not list the element among its sources.
    inScene.parent = scene;
    expect(ElementManager.getSceneOfElement(inScene, Scene)).toBe(scene);
    expect(ElementManager.getSceneOfElement(scene, Scene)).toBe(scene);
    expect(ElementManager.getSceneOfElement(inBackground, Scene)).toBeNull();
  });
});
