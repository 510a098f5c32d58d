import { type ElementLike, isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { MetadataService } from '../../core/declaration/metadata-service';
import type { ActionConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { StringUtils } from '../../core/utils/string-utils';
import type { ValueType } from '../../core/values/value-type';
import { resolveParameter } from './action-arguments';
import type { RaisedEvent } from './raised-event';

const prefix = 'set';

/**
 * Scenes, layers and interface assets take every property that can be written as an action too: "set" and
 * the property's name, with the one parameter `value`. Gives nothing for any other action.
 */
export async function prepareAssignment(
  element: unknown,
  action: ActionConfiguration,
  event: RaisedEvent,
): Promise<(() => void) | undefined> {
  const { name, parameters } = action;
  if (!isPartOfExperience(element) || !hasFormOfAssignment(action)) {
    return undefined;
  }
  const givenName = name.slice(prefix.length);
  const members = element as unknown as Record<string, unknown>;
  const property = [givenName, StringUtils.toLowerCaseFirstChar(givenName)].find(
    (candidate) => candidate in members && typeof members[candidate] !== 'function',
  );
  const metadata = MetadataService.fetchMetadatasFromInstance(element)[property ?? givenName];
  if (property === undefined || metadata?.['kv:readOnly']) {
    LoggerService.warn(
      'TriggerActionEngine',
      `Trying to call a set on a read-only property ${property ?? givenName}. Denied !`,
    );
    return undefined;
  }
  const type = metadata?.['kv:type'] as ValueType | undefined;
  const value = await resolveParameter(parameters?.['value'], event, type);
  return () => {
    if (element.state !== EElementState.Disposed) {
      members[property] = value;
    }
  };
}

export function hasFormOfAssignment({ name, parameters }: ActionConfiguration): boolean {
  return Object.keys(parameters ?? {}).join() === 'value' && name.startsWith(prefix);
}

function isPartOfExperience(element: unknown): element is ElementLike {
  const { experience } = ExperienceService.getInstance();
  return isElement(element) && experience !== null && (element.parent as unknown) === experience;
}
