/*
 * Runs one list of values through the volume setter of a test element and compares what is read
 * back, the triggers raised and the refresh of the player's view.
 */
import { Asset } from '../../core/declaration/asset';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { TestStage } from '../../testing/test-stage';
import { VolumeBehavior } from './volume-behavior';

interface Sound extends VolumeBehavior {}
@Asset({ name: 'TestSound', behaviors: [VolumeBehavior] })
class Sound extends KorvelElement {
  static override readonly className: string = 'Sound';
}

it('is as loud as it can be at most, and tells of each change', async () => {
  const stage = TestStage.open();
  const sound = await stage.add<Sound>({ type: 'TestSound', name: 'sound' });
  const detectChanges = vi.fn();
  sound.mediaVolumeElement = { changeDetector: { detectChanges }, setVolume: () => undefined };
  // Null does not take the player away, so detectChanges must still be called.
  sound.mediaVolumeElement = null;
  // Here 'loud' and null change nothing, and 7 ends as 1. So does 8, but the volume was 1 already,
  // which is why only two triggers are expected.
  const volumes = [0.5, 'loud', 7, 8, null].map((volume) => {
    sound.volume = volume as number;
    return sound.volume;
  });
  expect(volumes).toEqual([0.5, 0.5, 1, 1, 1]);
  expect(stage.triggers).toEqual(['sound: VolumeChanged', 'sound: VolumeChanged']);
  expect(detectChanges).toHaveBeenCalled();
});
