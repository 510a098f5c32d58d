import { EnvironmentService } from '../../core/environment/environment-service';
import { wantsLastExperience } from '../guards/launch-preference-guard';

export const loadPlayerScreen = async () => (await import('./player-component')).PlayerComponent;

/**
 * The router asks for a screen's code only when its guards have passed, and they wait for the cloud. A start
 * that will probably lead to an experience fetches the code meanwhile.
 */
export async function preloadPlayerScreen(): Promise<void> {
  const parameters = EnvironmentService.getUrlParams();
  if (parameters.isScrivel || parameters.experienceId || (await wantsLastExperience(parameters))) {
    // The router meets the same failure, and reports it.
    await loadPlayerScreen().catch(() => undefined);
  }
}
