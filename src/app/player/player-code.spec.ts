/*
 * Checks that the preload alone, with no screen opened, leaves the constructor of an element type
 * that the stored conversion names registered with the factory.
 */
import { Factory } from '../../core/declaration/factory';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DatabaseService } from '../../core/storage/database-service';
import { useDevice } from '../../testing/stand-ins/device';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { preloadPlayerScreen } from './player-code';

it('loads the types of the experience that the address names before anybody opens it', async () => {
  useDevice();
  // Must come before the preload, which reads the address when it is called.
  setPageAddress('player?id=A');
  const { convertedKVX } = DatabaseService.experiencesDB(EnvironmentService.environment);
  const scene = { type: 'Scene', items: [{ type: 'Linear Gauge' }] };
  await convertedKVX.put({ experienceId: 'A', convertedVersion: 1, scenes: [scene] });
  await preloadPlayerScreen();
  expect(Factory.getConstructorByName('Linear Gauge')).toBeDefined();
});
