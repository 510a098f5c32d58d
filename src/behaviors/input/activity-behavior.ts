import { Action } from '../../core/declaration/action';
import { Computor } from '../../core/declaration/computor';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty } from '../../core/declaration/property';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type {
  ActivityDetectedTriggerConfiguration,
  InactivityTriggerConfiguration,
  TriggerConfiguration,
} from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import { SteadyClock } from '../../core/utils/steady-clock';
import { noteUse } from '../../runtime/collections/item-use';
import type { ElementContainer } from '../../runtime/element/element-container';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { findAutoscrollManager } from '../autoscroll/autoscroll-receiver';
import { ContainerPresence } from './container-presence';
import { InactivityTimer } from './inactivity-timer';
import { type InputActivity, isMove } from './input-activity';
import { UserActivityDetector } from './user-activity-detector';

/** What the experience reads of collections that can be scrolled or opened. */
interface TouchableCollection extends KorvelElement {
  allowScroll?: boolean;
  isDragDropToOpenEnabled?: boolean;
  isTapToOpenEnabled?: boolean;
  autoscroll?: boolean;
}

/** Milliseconds within which activities count as one. */
const notificationWindow = 100;
const bubblingTrigger = 'BubbleUserActivityDetected';

const TimerIdParameter = Parameter({
  name: 'timerId',
  displayName: 'Timer ID',
  description: 'The timer id.',
  type: String,
});
const SourceParameter = Parameter({
  name: 'activitySource',
  displayName: 'activitySource',
  type: KorvelElement,
});
const TypeParameter = Parameter({
  name: 'activityType',
  displayName: 'activityType',
  type: String,
});
const EventParameter = Parameter({
  name: 'originalEvent',
  displayName: 'originalEvent',
  type: Object,
});

export interface ActivityBehavior extends ElementContainer {}

/**
 * A container that raises triggers when it is used, and when nobody has used it for a while. It hears of
 * what happens in the elements inside through a trigger that climbs up to it, a frame late.
 */
export class ActivityBehavior {
  static readonly className = 'ActivityBehavior';

  @InternalProperty() isInactivityTimerActive?: boolean;
  @InternalProperty() isUserActivityTimerActive?: boolean;
  @InternalProperty() inactivityTriggersConfiguration?: InactivityTriggerConfiguration[] | null;
  @InternalProperty()
  activityDetectedTriggersConfiguration?: ActivityDetectedTriggerConfiguration[] | null;

  inactivityTriggers: InactivityTimer[] = [];
  activityDetectedTriggers: UserActivityDetector[] = [];
  activityPresence: ContainerPresence | null = null;
  /** By the steady clock. */
  lastNotifiedActivity = 0;
  /** The time stamp of the newest page event that was counted. */
  newestInputTime = -Infinity;
  /** Whether the last thing counted at the element itself was a move. */
  isAwaitingRelease = false;

  initializeActivityBehavior(): void {
    this.disposeActivityBehavior();
    this.activityPresence = new ContainerPresence(
      this,
      () => {
        this.init();
      },
      () => {
        this.rebuildActivityTriggers();
      },
    );
    this.activityPresence.follow();
  }

  init(): void {
    if (this.parent) {
      const { internalTriggers = [] } = this.parent;
      this.parent.internalTriggers = [...internalTriggers, listenToContent(this.parent)];
    }
    this.rebuildActivityTriggers();
  }

  disposeActivityBehavior(): void {
    this.activityPresence?.dispose();
    this.activityPresence = null;
    if (this.parent?.internalTriggers) {
      this.parent.internalTriggers = this.parent.internalTriggers.filter(
        ({ trigger }) => trigger !== bubblingTrigger,
      );
    }
    this.disposeActivityTriggers();
  }

  disposeActivityTriggers(): void {
    for (const trigger of [...this.inactivityTriggers, ...this.activityDetectedTriggers]) {
      trigger.dispose();
    }
    this.inactivityTriggers = [];
    this.activityDetectedTriggers = [];
  }

  /** Makes both kinds of triggers anew: the count of inactivity begins, and the last activity is forgotten. */
  @Computor({
    inputs: [
      'isInactivityTimerActive',
      'inactivityTriggersConfiguration',
      'isUserActivityTimerActive',
      'activityDetectedTriggersConfiguration',
    ],
  })
  rebuildActivityTriggers(): void {
    this.stopInactivityTimer();
    if (!this.activityPresence?.isPresent) {
      return;
    }
    this.disposeActivityTriggers();
    if (this.isInactivityTimerActive) {
      this.inactivityTriggers = (this.inactivityTriggersConfiguration ?? []).map(
        (settings) => new InactivityTimer(settings.korvelId, settings, this),
      );
    }
    if (this.isUserActivityTimerActive) {
      this.activityDetectedTriggers = (this.activityDetectedTriggersConfiguration ?? []).map(
        (settings) => new UserActivityDetector(settings.korvelId, settings, this),
      );
    }
    this.propagateBindingContextToActivityTriggers();
    this.startInactivityTimer();
  }

  @Computor({ inputs: ['bindingContext'] })
  propagateBindingContextToActivityTriggers(): void {
    for (const trigger of [...this.inactivityTriggers, ...this.activityDetectedTriggers]) {
      trigger.setInheritedBindingContext(this.bindingContext);
    }
  }

  startInactivityTimer(): void {
    for (const timer of this.inactivityTriggers) {
      noteUse(this);
      timer.startInactivityTimer();
    }
  }

  stopInactivityTimer(): void {
    for (const timer of this.inactivityTriggers) {
      timer.stopInactivityTimer();
    }
  }

  /** Something happens at the element itself, such as "user", "playing" or "simulated". */
  activityDetected(activityType: string, originalEvent?: InputActivity | null): void {
    const element: TouchableCollection | null = this.parent;
    if (!element) {
      return;
    }
    const isOutOfReach =
      isUntouchable(element) ||
      !this.isVisibleToInteractivity.resultingValue ||
      this.containerContentRelation === ContainerContentRelations.ContainerExclusive;
    // Moves have stopped the timers, here and above: their end counts even if the element is locked by then.
    const endsMoves = this.isAwaitingRelease && !isMove(originalEvent);
    if (!isOutOfReach || endsMoves) {
      this.isAwaitingRelease = isMove(originalEvent);
      this.notifyActivityDetected(true, element, activityType, originalEvent);
    }
  }

  /** Something happened at an element inside, or at the element itself a frame ago. */
  @Action({ displayName: 'activityReceived', description: 'activityReceived' })
  activityReceived(
    @SourceParameter activitySource: KorvelElement,
    @TypeParameter activityType: string,
    @EventParameter originalEvent?: InputActivity | null,
  ): void {
    this.notifyActivityDetected(false, activitySource, activityType, originalEvent);
  }

  notifyActivityDetected(
    isFromLocal: boolean,
    activitySource: KorvelElement,
    activityType: string,
    originalEvent?: InputActivity | null,
  ): void {
    if (originalEvent) {
      originalEvent.alreadyDetectedBy ??= [];
      if (originalEvent.alreadyDetectedBy.includes(this.korvelId)) {
        return;
      }
      originalEvent.alreadyDetectedBy.push(this.korvelId);
    }
    const now = SteadyClock.now();
    const isRecent = now - this.lastNotifiedActivity < notificationWindow;
    this.lastNotifiedActivity = now;

    const element: TouchableCollection | null = this.parent;
    if (!isRecent && element?.autoscroll) {
      findAutoscrollManager()?.notifyActivityDetected(element, activitySource, activityType);
    }
    if (isFromLocal) {
      this.bubbleUserActivityDetected(activitySource, activityType, originalEvent);
    }
    this.restartInactivityTimers(originalEvent);
    if (!isRecent) {
      for (const detector of this.activityDetectedTriggers) {
        detector.raiseTrigger();
      }
    }
  }

  /** While a finger moves, nothing is counted: its release begins the count. */
  restartInactivityTimers(event: InputActivity | null | undefined): void {
    const time = event?.timeStamp;
    if (isPresent(time)) {
      // Moves that climb up from the content can arrive after their release, which may bear the same time.
      if (isMove(event) && time <= this.newestInputTime) {
        return;
      }
      this.newestInputTime = Math.max(this.newestInputTime, time);
    }
    this.stopInactivityTimer();
    if (!isMove(event) && this.activityPresence?.isPresent) {
      this.startInactivityTimer();
    }
  }

  @Trigger({
    name: 'UserActivityDetected',
    displayName: 'User Has Interacted',
    description: 'Raised when the user has interacted with an element.',
  })
  userActivityDetected(@TimerIdParameter _timerId: string): void {}

  @Trigger({
    name: 'HasBeenInactive',
    displayName: 'Inactivity detected',
    description: 'Raised when there is no activity.',
  })
  hasBeenInactive(@TimerIdParameter _timerId: string): void {}

  @Trigger({
    name: bubblingTrigger,
    displayName: 'Internal UserActivityDetected trigger',
    description: 'Raised when the user has interacted with an element.',
    propagationMode: EPropagationMode.Standard,
  })
  bubbleUserActivityDetected(
    @SourceParameter _activitySource: KorvelElement,
    @TypeParameter _activityType: string,
    @EventParameter _originalEvent?: InputActivity | null,
  ): void {}
}

/** Hands on, to the element's container, what happens in the elements inside. */
function listenToContent(element: KorvelElement): TriggerConfiguration {
  return {
    trigger: bubblingTrigger,
    actions: [
      {
        name: 'activityReceived',
        target: element.korvelId,
        delay: 0,
        parameters: {
          activitySource: 'player://trigger/activitySource',
          activityType: 'player://trigger/activityType',
          originalEvent: 'player://trigger/originalEvent',
        },
      },
    ],
  };
}

/** Whether a collection can neither be scrolled nor opened. */
function isUntouchable(element: TouchableCollection): boolean {
  return (
    element.allowScroll === false &&
    element.isDragDropToOpenEnabled === false &&
    element.isTapToOpenEnabled === false
  );
}
