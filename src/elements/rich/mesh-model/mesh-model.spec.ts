/*
 * Checks how the 3D model takes changes, by property or by action, and which triggers it raises
 * for them. Each case makes one change to a fresh model and compares both the resulting values and
 * the exact list of triggers. The import without names declares the element type that the stage is
 * asked to create.
 */
import './mesh-model';
import { TestStage } from '../../../testing/test-stage';
import { EMeshInteractionMode, type MeshModel } from './mesh-model';

type Case = [string, (model: MeshModel) => unknown, Partial<MeshModel>, string[]];

// An empty list of triggers matters as much as a filled one: setting the same camera must stay
// silent, and 2 followed by '2' must tell of one change only.
it.each<Case>([
  ['nothing', () => {}, { isLoop: true, isAutoplay: true, canAutoplay: true, animations: [] }, []],
  [
    'an angle beyond its limit',
    (model) => (model.xRotation = 120),
    { xRotation: 90 },
    ['ViewportChanged'],
  ],
  [
    'more than a full turn',
    (model) => (model.yRotation = 540),
    { yRotation: 540 },
    ['ViewportChanged'],
  ],
  [
    'a whole camera',
    (model) => model.setCamera(1, 2, 3),
    { yRotation: 2, zoom: 3 },
    ['ViewportChanged'],
  ],
  [
    'a part of a camera',
    (model) => model.setCamera(5),
    { xRotation: 5, zoom: 2 },
    ['ViewportChanged'],
  ],
  ['the same camera', (model) => model.setCamera(30, 45, 2), {}, []],
  [
    'a reset',
    (model) => model.resetCamera(),
    { xRotation: 0, yRotation: 0, zoom: 1 },
    ['ViewportResetted'],
  ],
  [
    'auto-rotation without speed',
    (model) => model.setAutoRotation(true, NaN),
    { autoRotate: true, autoRotateSpeed: 180 },
    ['AutoRotateChanged'],
  ],
  [
    'an animation twice',
    (model) => [2, '2'].map((name) => model.setAnimation(name)),
    { currentAnimation: '2' },
    ['AnimationChanged'],
  ],
  [
    'a mode',
    (model) => model.setInteractionMode(EMeshInteractionMode.None),
    { interactionMode: EMeshInteractionMode.None },
    ['InteractionModeChanged'],
  ],
])('takes %s', async (_name, change, values, triggers) => {
  const stage = TestStage.open();
  // Differs from the defaults, so that a reset is a visible change.
  const properties = { xRotation: 30, yRotation: 45, zoom: 2 };
  const model = await stage.add<MeshModel>({ type: 'MeshModel', name: 'Gem', properties });
  // Triggers raised while the element was added are left out of the comparison.
  const before = stage.triggers.length;
  change(model);
  expect(model).toMatchObject(values);
  expect(stage.triggers.slice(before)).toEqual(triggers.map((name) => `Gem: ${name}`));
});
