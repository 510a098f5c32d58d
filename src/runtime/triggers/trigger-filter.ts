/*
 * Answers two separate questions about a trigger record: whether its conditions hold for the
 * raised event, and whether it counts in the current scene. The engine asks for the conditions
 * first and the scene last, so a change of conditions is remembered even in a scene where the
 * record doesn't count.
 */
import { BindingService } from '../../core/binding/binding-service';
import { ETriggerSceneListType } from '../../core/element-json/enumerations';
import type { TriggerConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { evaluateCondition } from './conditions';
import type { RaisedEvent } from './raised-event';

export function hasConditions({ conditions }: TriggerConfiguration): boolean {
  return isPresent(conditions) && !(Array.isArray(conditions) && conditions.length === 0);
}

/** Conditions that cannot be evaluated count as false. */
export async function areConditionsMet(
  record: TriggerConfiguration,
  { source, properties, name }: RaisedEvent,
): Promise<boolean> {
  const { conditions } = record;
  if (!conditions || !hasConditions(record)) {
    return true;
  }
  try {
    // A condition that gives no answer counts as not met.
    return (await evaluateCondition(conditions, source, properties, name)) ?? false;
  } catch (failure) {
    const message = `The conditions of the trigger '${name}' can't be evaluated:`;
    LoggerService.error('player', message, failure, conditions);
    return false;
  }
}

/** Whether the record counts in the scene that the visitor is in. */
export async function isForCurrentScene({
  typeList,
  scenes,
}: TriggerConfiguration): Promise<boolean> {
  const isNominal = typeList === ETriggerSceneListType.Nominal;
  // A missing list, or any other list type, lets the record count everywhere. An empty list is
  // still a list and goes on to the comparison.
  if (!scenes || (!isNominal && typeList !== ETriggerSceneListType.Exclusion)) {
    return true;
  }
  const currentScene = ExperienceService.getInstance().experience?.currentScene;
  const listedScenes = await Promise.all(
    scenes.map(({ spaceRef }) => BindingService.evaluateBinding(spaceRef)),
  );
  // Without a current scene nothing is listed, so nominal records rest and exclusions count.
  const isListed = isPresent(currentScene) && listedScenes.includes(currentScene);
  return isNominal === isListed;
}
