import { EnvironmentService } from '../environment/environment-service';
import { ExperienceService } from './experience-service';

/** What work in the background must know of the screen that plays experiences. */
export class PlayerScreen {
  /** Set by the screen, from its creation to its end. */
  static isOpen = false;

  /** Whether the experience plays, or is being loaded to play. */
  static isShowing(experienceId: string): boolean {
    return (
      ExperienceService.getInstance().experienceId === experienceId ||
      (PlayerScreen.isOpen && EnvironmentService.getUrlParams().experienceId === experienceId)
    );
  }
}
