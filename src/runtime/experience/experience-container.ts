import { Action } from '../../core/declaration/action';
import { BaseAssetContainer } from '../containers/base-asset-container';

/** The box of the experience, and of each of its scenes. */
export class ExperienceContainer extends BaseAssetContainer {
  static override readonly className: string = 'ExperienceContainer';

  override position = 'absolute';

  @Action({ displayName: 'Simulate user activity', description: 'Simulate a user activity.' })
  simulateUserActivity(): void {
    this.activityDetected('simulated');
  }
}
