import { BindingService } from '../../core/binding/binding-service';
import { MetadataService } from '../../core/declaration/metadata-service';
import type { Class, PositionMap } from '../../core/declaration/metadata-store';
import type { ActionConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { resultOf } from '../../core/observation/result-of';
import { isPlainRecord } from '../../core/utils/is-plain-record';
import { StringUtils } from '../../core/utils/string-utils';
import { Color } from '../../core/values/color';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { ValueType } from '../../core/values/value-type';
import type { RaisedEvent } from './raised-event';

/**
 * The arguments with which an action is called: one for each declared parameter. An operation that
 * declares none gets the parameters as they are configured.
 */
export async function resolveArguments(
  { name, parameters }: ActionConfiguration,
  event: RaisedEvent,
  target: object,
): Promise<unknown[]> {
  const metadata = MetadataService.fetchMetadatasFromInstance(target)[name] ?? {};
  const types = (metadata['kv:type'] ?? {}) as PositionMap<ValueType>;
  const names = Object.entries((metadata['kv:paramName'] ?? {}) as PositionMap<string>);
  const values: unknown[] = [];
  for (const [position, parameter] of names) {
    const key =
      parameters?.[parameter] === undefined
        ? StringUtils.toLowerCaseFirstChar(parameter)
        : parameter;
    values.push(await resolveParameter(parameters?.[key], event, types[Number(position)]));
  }
  return values.length === 0 && parameters ? [parameters] : values;
}

/** Brings a configured value to what an action, or a property, of the declared type receives. */
export async function resolveParameter(
  value: unknown,
  event: RaisedEvent,
  type?: ValueType,
): Promise<unknown> {
  // Actions tell "0", "false" and "not given" apart themselves.
  if (!value) {
    return value;
  }
  if (BindingService.isBinding(value)) {
    const { source, properties, name } = event;
    return convert(await BindingService.evaluateBinding(value, source, properties, name), type);
  }
  // Lists, and objects that the player's own code passes on, are values as a whole.
  if (!isPlainRecord(value) || type === Color) {
    return convert(value, type);
  }
  if (!type) {
    const message = 'Could not get parameter type nor resolve the parameter ';
    LoggerService.error('player', message, value, new Error('No type is declared.'));
    return convert(value);
  }
  const members = MetadataService.fetchMetadatasFromClass(type as Class, 'property');
  const resolved: [string, unknown][] = [];
  for (const [member, memberValue] of Object.entries(value)) {
    const memberType = members[member]?.['kv:type'] as ValueType | undefined;
    resolved.push([member, await resolveParameter(memberValue, event, memberType)]);
  }
  return convert(Object.fromEntries(resolved), type);
}

function convert(value: unknown, type?: ValueType): unknown {
  const given = type ? value : resultOf(value);
  return TypeConversionService.convert(given, type ?? TypeConversionService.getType(given));
}
