import { Factory } from '../../core/declaration/factory';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DatabaseService } from '../../core/storage/database-service';
import { findLastExperience } from '../guards/launch-preference-guard';

export const loadPlayerScreen = async () => (await import('./player-component')).PlayerComponent;

/**
 * The router asks for a screen's code only when its guards have passed, and they wait for the cloud. A start
 * that will probably lead to an experience loads the code meanwhile, with that of the types in the experience.
 */
export async function preloadPlayerScreen(): Promise<void> {
  const parameters = EnvironmentService.getUrlParams();
  const { isScrivel } = parameters;
  // The authoring tool's experience is not on the device.
  const experienceId = isScrivel
    ? undefined
    : (parameters.experienceId ?? (await findLastExperience(parameters)));
  if (!isScrivel && !experienceId) {
    return;
  }
  try {
    await loadPlayerScreen();
    if (experienceId) {
      await preloadTypes(experienceId);
    }
  } catch {
    // The router and the experience's view meet the same failure, and report it.
  }
}

async function preloadTypes(experienceId: string): Promise<void> {
  const { convertedKVX } = DatabaseService.experiencesDB(EnvironmentService.environment);
  const converted = await convertedKVX.get(experienceId);
  const { importAssetsAndCollections } = await import('../../views/experience/view-modules');
  // Plug-ins may hide the types that are loaded from here on, as if they came after them.
  Factory.keepOwnTypes();
  await importAssetsAndCollections(converted);
}
