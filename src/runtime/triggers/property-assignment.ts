import { BindingService } from '../../core/binding/binding-service';
import { type ElementLike, isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { MetadataService } from '../../core/declaration/metadata-service';
import { isBindingConfiguration } from '../../core/element-json/guards';
import type { ActionConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { StringUtils } from '../../core/utils/string-utils';
import type { ValueType } from '../../core/values/value-type';
import { resolveParameter } from './action-arguments';
import type { RaisedEvent } from './raised-event';

const prefix = 'set';

/** Whoever sets the sheet of such an asset would write to one while its lists show another. */
const typesWithFixedProperties = new Set(['Excel', 'HCMSBase']);

/**
 * Scenes, layers and interface assets take every property that can be written as an action too: "set" and
 * the property's name, with the one parameter `value`. Gives nothing for any other action.
 */
export async function prepareAssignment(
  target: unknown,
  action: ActionConfiguration,
  event: RaisedEvent,
): Promise<(() => void) | undefined> {
  const { name, parameters } = action;
  const element = isElement(target) ? target : findInterfaceAsset(action);
  if (!isPartOfExperience(element) || !hasFormOfAssignment(action)) {
    return undefined;
  }
  const givenName = name.slice(prefix.length);
  const members = element as unknown as Record<string, unknown>;
  const property = [givenName, StringUtils.toLowerCaseFirstChar(givenName)].find(
    (candidate) => candidate in members && typeof members[candidate] !== 'function',
  );
  const metadata = MetadataService.fetchMetadatasFromInstance(element)[property ?? givenName];
  const isFixed = metadata?.['kv:readOnly'] || typesWithFixedProperties.has(element.type ?? '');
  if (property === undefined || isFixed) {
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

/** A binding that names an interface asset gives its data, or nothing, since actions belong to that. */
function findInterfaceAsset({ target }: ActionConfiguration): unknown {
  const binding = BindingService.parseConfiguration(target);
  return isBindingConfiguration(binding) &&
    binding.sourcePropertyPath === '' &&
    isPresent(binding.sourceId)
    ? IdentifiableService.getConfigurable(binding.sourceId)
    : null;
}

function isPartOfExperience(element: unknown): element is ElementLike {
  const { experience } = ExperienceService.getInstance();
  return isElement(element) && experience !== null && (element.parent as unknown) === experience;
}
