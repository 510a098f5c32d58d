import { ExperienceService } from '../../core/experience/experience-service';
import {
  type NavigationDirection,
  SceneNavigationRequests,
} from '../../core/experience/scene-navigation-requests';
import { LoggerService } from '../../core/logging/logger-service';
import { ScreenshotService } from '../../core/platform/screenshot-service';

export type ActionParameters = Partial<Record<string, string>>;

/** What actions can ask of the scenario that they belong to. */
export interface RunningScenario {
  sendSnapshot(name: string, base64: string): Promise<void>;
  exit(): void;
}

export enum MouseActionType {
  Click = 'click',
  Down = 'mousedown',
  Up = 'mouseup',
  Move = 'mousemove',
}

const pointerEvents: Record<MouseActionType, string[]> = {
  [MouseActionType.Click]: ['pointerdown', 'pointerup'],
  [MouseActionType.Down]: ['pointerdown'],
  [MouseActionType.Up]: ['pointerup'],
  [MouseActionType.Move]: ['pointermove'],
};

/** As it is, the start of a batch: it does nothing, but counts as activity. */
export class ReplayAction {
  /** @param time in milliseconds from the start of the replay */
  constructor(
    readonly time: number,
    readonly parameters: ActionParameters,
  ) {}

  execute(_scenario: RunningScenario): void | Promise<void> {}
}

/** At `x` and `y` of the experience. */
export class MouseReplayAction extends ReplayAction {
  constructor(
    time: number,
    parameters: ActionParameters,
    public mouseActionType: MouseActionType,
  ) {
    super(time, parameters);
  }

  override execute(): void {
    const { x, y } = ExperienceService.getInstance().convertExperiencePositionToScreenPosition(
      Number.parseInt(this.parameters['x'] ?? ''),
      Number.parseInt(this.parameters['y'] ?? ''),
    );
    const target = Number.isFinite(x + y) ? document.elementFromPoint(x, y) : null;
    // Without `detail` a click is one of a key.
    target?.dispatchEvent(new MouseEvent(this.mouseActionType, { bubbles: true, detail: 1 }));
    for (const type of pointerEvents[this.mouseActionType]) {
      target?.dispatchEvent(new PointerEvent(type, { bubbles: true }));
    }
  }
}

export class SnapshotReplayAction extends ReplayAction {
  override async execute(scenario: RunningScenario): Promise<void> {
    // Scene and snapshot have numbers in the service's names, but no player has ever counted them.
    const name = this.parameters['id'] ?? '00-1';
    try {
      const picture = await ScreenshotService.getInstance().getScreenshotAsBase64(
        'screenshot',
        100,
      );
      if (picture?.base64) await scenario.sendSnapshot(name, picture.base64);
    } catch (failure) {
      LoggerService.error('quillon', 'Quillon could not send snapshot', name, failure);
    }
  }
}

export class NavigateReplayAction extends ReplayAction {
  constructor(
    time: number,
    parameters: ActionParameters,
    readonly direction: NavigationDirection,
  ) {
    super(time, parameters);
  }

  override execute(): void {
    SceneNavigationRequests.requestSceneNavigation(this.direction);
  }
}

export class ExitReplayAction extends ReplayAction {
  override execute(scenario: RunningScenario): void {
    scenario.exit();
  }
}
