/*
 * Turns the sources that were read from an element's attachments into its triggers, and writes the
 * settings they rely on into its container. For each source the condition is converted first, then
 * the setting is stored, and last the trigger is built with its actions. The number of a setting
 * links the two sides: it stands in the container's record and in the condition of a timer's
 * trigger.
 */
import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import { EComparisonOperator, ELogicalOperator } from '../../core/element-json/enumerations';
import type {
  ConditionListConfiguration,
  ConfigurationValues,
  TriggerConfiguration,
} from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import { convertAction } from './actions';
import { convertBoundValue, convertBoundValues, getArgumentBinding } from './bound-values';
import { type AnyCondition, convertCondition, findDropTarget } from './conditions';
import type { Conversion, NamedConfiguration } from './conversion';
import { hasContainer } from './property-names';
import type { TriggerSource } from './trigger-sources';

/** Gives the element its triggers, and its box the settings that they need. */
export function convertTriggers(
  sources: readonly TriggerSource[],
  holder: NamedConfiguration,
  conversion: Conversion,
): void {
  // Interface assets have no box, and no triggers that need one.
  const container: ConfigurationValues = holder.container ?? {};
  // With a container on the holder, the writes below change that very object, so nothing is
  // assigned back.
  holder.triggers = sources.map((source) => {
    const { stored, eventName, setting } = source;
    // Converted before the setting is written, because the drop target is looked up in the result.
    const condition = stored.conditions
      ? convertCondition(stored.conditions, holder, conversion)
      : null;
    if (setting) {
      const { korvelId, list, flag, values } = setting;
      // The first trigger of a kind creates the list, and later ones add to it in the order of the
      // sources.
      const entries = (container[list] ??= []) as ConfigurationValues[];
      // A timer numbered 8 gives { korvelId: 8, interval: 5, numberOfTicks: 2 }. A drop trigger
      // has no values and gets its target and event name instead.
      entries.push({
        korvelId,
        ...(values
          ? convertBoundValues(values, holder, conversion)
          : { dropTarget: findDropTarget(condition), triggerName: eventName }),
      });
      if (flag) {
        container[flag] = true;
      }
    }
    // The start of a drag has no target to record, so it comes without a setting and needs its
    // flag set here.
    if (eventName === 'DragStarted') {
      container['hasDragAndDropTrigger'] = true;
    }
    // Drop triggers have a setting too, but no values, and keep their condition unchanged.
    const conditions = setting?.values ? ofTimer(setting.korvelId, condition) : condition;
    return createTrigger(source, conditions, holder, conversion);
  });
}

function createTrigger(
  { stored, eventName }: TriggerSource,
  conditions: AnyCondition | null,
  holder: NamedConfiguration,
  conversion: Conversion,
): TriggerConfiguration {
  const { actions, typeList, spaces, waitConditionsChangedToTrigger } = stored;
  // Parts that aren't stored leave no key behind. The wait flag is tested for presence, as false
  // must be kept.
  return {
    trigger: getTriggerName(eventName, holder),
    actions: (actions ?? []).map((action) => convertAction(action, holder, conversion)),
    ...(conditions && { conditions }),
    ...(isPresent(waitConditionsChangedToTrigger) && { waitConditionsChangedToTrigger }),
    ...(typeList && { typeList }),
    ...(spaces && {
      scenes: spaces.map(({ spaceRef }) => ({
        spaceRef: convertBoundValue(spaceRef, holder, conversion) as string,
      })),
    }),
  };
}

function getTriggerName(eventName: string, holder: NamedConfiguration): string {
  const { [holder.type]: ofType, container } = PTADictionaryService.TriggersDictionary;
  const ofContainers = hasContainer(holder) ? container : undefined;
  // The type's own name goes first, then the container's, but only for a type that has a table,
  // even an empty one. With an empty table and a container, Manipulated becomes ManipulationEnded;
  // without a table it stays Manipulated.
  return (ofType && (ofType[eventName] ?? ofContainers?.[eventName])) ?? eventName;
}

/** All timers of a box raise the same trigger; each record answers only its own. */
function ofTimer(korvelId: number, condition: AnyCondition | null): ConditionListConfiguration {
  const isOwn = {
    operator: EComparisonOperator.Equal,
    leftOperand: getArgumentBinding('timerId'),
    rightOperand: String(korvelId),
  };
  // The stored condition goes in as a single entry, so a group keeps its own operator inside this
  // And.
  return { operator: ELogicalOperator.And, conditions: condition ? [isOwn, condition] : [isOwn] };
}
