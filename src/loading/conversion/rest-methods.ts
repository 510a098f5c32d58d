/*
 * Reduces a REST descriptor to the one request the player makes. It picks a method, merges the
 * parameters of its address with those of its body, and describes the answer as a nested schema.
 */
import { ERestParameterLocation } from '../../core/element-json/enumerations';
import type {
  ResponseSchemaConfiguration,
  RestParameterConfiguration,
} from '../../core/element-json/records';
import { StringUtils } from '../../core/utils/string-utils';
import type {
  DescriptorSchema,
  InterfaceAssetDescriptor,
  RestMethodParameter,
} from './stored-experience';

const locations = new Map([
  ['header', ERestParameterLocation.Header],
  ['query', ERestParameterLocation.Query],
  ['path', ERestParameterLocation.Path],
  ['body', ERestParameterLocation.Body],
]);

/** The request that a REST descriptor stands for; nothing when it has no method. */
export function describeRestMethod({
  protocol = '',
  baseUrl = '',
  resources = {},
  schemas = {},
}: InterfaceAssetDescriptor) {
  // When several resources have methods, the last of them counts.
  const methods =
    Object.values(resources)
      .filter((resource) => resource.methods)
      .at(-1)?.methods ?? {};
  const keys = Object.keys(methods);
  // Prefers the first method whose id equals its key, and otherwise takes the first one. With no
  // methods at all, the key is undefined.
  const key = keys.find((candidate) => methods[candidate].id === candidate) ?? keys.at(0);
  if (key === undefined) {
    return undefined;
  }
  const { httpMethod, path, parameters } = methods[key];
  const response: DescriptorSchema | undefined =
    schemas['ResponseType'] ?? Object.values(schemas).at(0);
  // The host loses one trailing slash, and the body's parameters, spread last, replace those of
  // the same name.
  return {
    methodName: StringUtils.toLowerCaseFirstChar(key),
    configurationProtocol: protocol,
    httpMethod,
    host: baseUrl.replace(/\/$/, ''),
    endpoint: path,
    response: response && convertResponseSchema(response),
    parameters: describeParameters({ ...parameters, ...readBody(schemas['request']) }),
  };
}

/**
 * A title takes the place of the key as the parameter's name. Without a request schema the result
 * is empty.
 */
function readBody(request: DescriptorSchema | undefined): Record<string, RestMethodParameter> {
  const properties = Object.entries(request?.properties ?? {});
  return Object.fromEntries(
    properties.map(([key, parameter]) => [parameter.title ?? key, parameter]),
  );
}

function describeParameters(
  parameters: Record<string, RestMethodParameter>,
): RestParameterConfiguration[] {
  // Known locations become enumeration values; an unknown word is passed on as it is, and a
  // missing one stays undefined.
  return Object.entries(parameters).map(([name, parameter]) => ({
    name,
    type: parameter.type,
    location: locations.get(parameter.location ?? '') ?? parameter.location,
    default: parameter.default,
  }));
}

/**
 * Calls itself for the items of arrays and the members of objects; any other type ends the descent
 * and keeps nothing but its type.
 */
function convertResponseSchema({
  type,
  items,
  properties,
}: DescriptorSchema): ResponseSchemaConfiguration {
  if (type === 'array') {
    return { type, items: items && convertResponseSchema(items) };
  }
  if (type === 'object') {
    const members = Object.entries(properties ?? {});
    return {
      type,
      properties: Object.fromEntries(
        members.map(([name, member]) => [name, convertResponseSchema(member)]),
      ),
    };
  }
  return { type };
}
