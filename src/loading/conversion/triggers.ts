import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import { EComparisonOperator, ELogicalOperator } from '../../core/element-json/enumerations';
import type {
  ConditionListConfiguration,
  ConfigurationValues,
  TriggerConfiguration,
} from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import { convertAction } from './actions';
import { convertBoundValue, convertBoundValues, getArgumentBinding } from './bindings';
import { type AnyCondition, convertCondition, findDropTarget } from './conditions';
import type { Conversion, NamedConfiguration } from './conversion';
import type { StoredAttachment, StoredTrigger } from './stored-experience';

interface TriggerSource {
  stored: StoredTrigger;
  eventName: string;
  /** What the element's box needs to raise the trigger. */
  setting?: Setting;
}

interface Setting {
  korvelId: number;
  list: string;
  /** Set beside the list. */
  flag?: string;
  values?: ConfigurationValues;
}

const dropEvents = new Set(['DragEnter', 'DragLeave', 'DroppedOver']);

/** Reads the triggers, and numbers those that need a setting: they are counted with the elements. */
export function readTriggers(
  attachments: readonly StoredAttachment[],
  conversion: Conversion,
): TriggerSource[] {
  return attachments
    .map((attachment) => readTrigger(attachment, () => conversion.createIdentifier()))
    .filter(isPresent);
}

function readTrigger(
  attachment: StoredAttachment,
  createIdentifier: () => number,
): TriggerSource | undefined {
  const timer = attachment.timerTrigger ?? attachment.presentationTimerTrigger;
  if (timer) {
    const { interval, numberOfTicks } = timer;
    const list = 'timerTriggersConfiguration';
    const setting = { korvelId: createIdentifier(), list, values: { interval, numberOfTicks } };
    return { stored: timer, eventName: 'TimerHasElapsed', setting };
  }
  const inactivity = attachment.inactivityTrigger ?? attachment.presentationInactivityTrigger;
  if (inactivity) {
    const setting = {
      korvelId: createIdentifier(),
      list: 'inactivityTriggersConfiguration',
      flag: 'isInactivityTimerActive',
      values: {
        inactivityTimeout: inactivity.timeoutInSeconds,
        repeatInactivityTimer: inactivity.repeatTimer,
      },
    };
    return { stored: inactivity, eventName: 'HasBeenInactive', setting };
  }
  const activity = attachment.userActivityTrigger ?? attachment.presentationUserActivityTrigger;
  if (activity) {
    const setting = {
      korvelId: createIdentifier(),
      list: 'activityDetectedTriggersConfiguration',
      flag: 'isUserActivityTimerActive',
      values: { delayBetweenUserInteractions: activity.delayInSeconds },
    };
    return { stored: activity, eventName: 'UserActivityDetected', setting };
  }
  const stored = attachment.eventTrigger ?? attachment.presentationEventTrigger;
  if (!stored) {
    return undefined;
  }
  const { eventName = '' } = stored;
  const setting = dropEvents.has(eventName)
    ? {
        korvelId: createIdentifier(),
        list: 'dropTargetTriggersConfiguration',
        flag: 'hasDragAndDropTrigger',
      }
    : undefined;
  return { stored, eventName, setting };
}

export function convertTriggers(
  sources: readonly TriggerSource[],
  holder: NamedConfiguration,
  conversion: Conversion,
): void {
  // Interface assets have no box, and no triggers that need one.
  const container: ConfigurationValues = holder.container ?? {};
  holder.triggers = sources.map(({ stored, eventName, setting }) => {
    const { actions = [], typeList, spaces, waitConditionsChangedToTrigger } = stored;
    const condition = stored.conditions
      ? convertCondition(stored.conditions, holder, conversion)
      : null;
    const trigger: TriggerConfiguration = {
      trigger: getTriggerName(eventName, holder.type),
      actions: actions.map((action) => convertAction(action, holder, conversion)),
    };
    if (setting) {
      const values = setting.values
        ? convertBoundValues(setting.values, holder, conversion)
        : { dropTarget: findDropTarget(condition), triggerName: eventName };
      addSetting(container, setting, values);
    }
    if (eventName === 'DragStarted') {
      container['hasDragAndDropTrigger'] = true;
    }
    const conditions = setting?.values ? ofSetting(setting.korvelId, condition) : condition;
    if (conditions) {
      trigger.conditions = conditions;
    }
    if (isPresent(waitConditionsChangedToTrigger)) {
      trigger.waitConditionsChangedToTrigger = waitConditionsChangedToTrigger;
    }
    if (typeList) {
      trigger.typeList = typeList;
    }
    if (spaces) {
      trigger.scenes = spaces.map(({ spaceRef }) => ({
        spaceRef: convertBoundValue(spaceRef, holder, conversion) as string,
      }));
    }
    return trigger;
  });
}

function getTriggerName(eventName: string, type: string): string {
  const { [type]: ofType, container: ofContainers } = PTADictionaryService.TriggersDictionary;
  return (ofType && (ofType[eventName] ?? ofContainers?.[eventName])) ?? eventName;
}

function addSetting(
  container: ConfigurationValues,
  { korvelId, list, flag }: Setting,
  values: ConfigurationValues,
): void {
  const entries = (container[list] ??= []) as ConfigurationValues[];
  entries.push({ korvelId, ...values });
  if (flag) {
    container[flag] = true;
  }
}

/** All timers of a box raise the same trigger; each record answers only its own. */
function ofSetting(korvelId: number, condition: AnyCondition | null): ConditionListConfiguration {
  const isOwn = {
    operator: EComparisonOperator.Equal,
    leftOperand: getArgumentBinding('timerId'),
    rightOperand: String(korvelId),
  };
  return { operator: ELogicalOperator.And, conditions: condition ? [isOwn, condition] : [isOwn] };
}
