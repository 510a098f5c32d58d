import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import type { VisibilityAnimationType } from '../../core/animation/enumerations';
import { LoggerService } from '../../core/logging/logger-service';
import type { VisualAssetContainer } from './visual-asset-container';

/** The values that the animated members of a container have when it is shown (1) or hidden (0). */
export type VisibilityTargets = Partial<Record<'opacityFactor' | 'scale', number>>;

/**
 * Shows and hides one container, one change at a time. The container is visible during both: its local
 * visibility follows at the end, and so do "Shown" and "Hidden".
 */
export class VisibilityAnimator {
  private runningTargets: VisibilityTargets | undefined;

  constructor(private readonly container: VisualAssetContainer) {}

  show(type?: VisibilityAnimationType | null, configuration?: AnimationConfiguration | null): void {
    const { container } = this;
    const { isShown } = container;
    // A show that gives way raises nothing, and a hide that gives way has hidden the container.
    const wasHidden = !isShown.localValue;
    this.endRunningChange();
    const isRevealed = (wasHidden || !isShown.localValue) && isShown.inheritedValue;
    const animation = configuration && {
      configuration,
      targets: container.getVisibilityPropertiesToAnimate(type),
    };
    if (isRevealed) {
      this.withoutTriggers(() => (isShown.resultingValue = true));
    }

    const finish = (isInterrupted: boolean) => {
      if (configuration?.resetAtEnd) {
        this.withoutTriggers(() => {
          isShown.computeResultingValue(isShown.inheritedValue);
        });
        return;
      }
      isShown.localValue = true;
      if (isRevealed && !isInterrupted && isShown.resultingValue) {
        container.raiseAssetShown();
      }
    };
    if (!animation) {
      finish(false);
      return;
    }
    this.animate(animation.targets, animation.configuration, finish).catch((failure: unknown) => {
      finish(true);
      LoggerService.error('player', 'Show animation failed.', failure);
    });
  }

  async hide(
    type?: VisibilityAnimationType | null,
    configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    const { container } = this;
    this.endRunningChange();
    if (!configuration) {
      container.isShown.localValue = false;
      return;
    }
    const targets = container.getVisibilityPropertiesToAnimate(type, true);
    try {
      await this.animate(targets, configuration, () => {
        if (!configuration.resetAtEnd) {
          container.isShown.localValue = false;
        }
      });
    } catch (failure) {
      LoggerService.error('player', 'Hide animation failed.', failure);
      throw failure;
    }
  }

  private animate(
    targets: VisibilityTargets,
    configuration: AnimationConfiguration,
    finish: (isInterrupted: boolean) => void,
  ): Promise<void> {
    this.runningTargets = targets;
    return AnimationService.animate(this.container, configuration, targets, (isInterrupted) => {
      this.runningTargets = undefined;
      finish(isInterrupted);
    });
  }

  /** The next change may animate other members, or none: nothing must stay half-way. */
  private endRunningChange(): void {
    const { container, runningTargets } = this;
    if (runningTargets) {
      AnimationService.deleteConflictingAnimations(container, runningTargets);
      for (const member of Object.keys(runningTargets) as (keyof VisibilityTargets)[]) {
        container[member] = container.isShown.localValue ? 1 : 0;
      }
    }
  }

  private withoutTriggers(change: () => void): void {
    this.container.ignoreVisibilityTriggers = true;
    try {
      change();
    } finally {
      this.container.ignoreVisibilityTriggers = false;
    }
  }
}
