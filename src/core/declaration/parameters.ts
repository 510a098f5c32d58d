import type { ValueType } from '../values/value-type';
import {
  type MemberMetadata,
  type PositionMap,
  defineMetadata,
  definePositionMetadata,
  getMemberMetadata,
} from './metadata-store';

export interface ParameterOptions {
  name?: string;
  displayName?: string;
  description?: string;
  defaultValue?: unknown;
  minValue?: number;
  maxValue?: number;
  type?: ValueType;
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- members of every signature are declared
export type AnyFunction = (...args: any[]) => unknown;

const parameterKeys = {
  name: 'kv:paramName',
  displayName: 'kv:paramDisplayName',
  description: 'kv:paramDescription',
  defaultValue: 'kv:defaultValue',
  minValue: 'kv:minValue',
  maxValue: 'kv:maxValue',
  type: 'kv:type',
} as const;

/** Declares one parameter of an action or trigger, by position. */
export function Parameter(options: ParameterOptions): ParameterDecorator {
  return (target, member, position) => {
    recordParameter(target, member as string, position, options);
  };
}

export function recordParameter(
  target: object,
  member: string,
  position: number,
  options: ParameterOptions,
): void {
  for (const [option, key] of Object.entries(parameterKeys)) {
    const value = options[option as keyof ParameterOptions];
    if (value !== undefined) {
      definePositionMetadata(target, member, key, position, value);
    }
  }
}

/** Records the ordered parameter names of a method, when it has parameters, and gives them. */
export function recordParameterNames(
  target: object,
  member: string,
  method: AnyFunction,
): readonly string[] {
  const names = parameterNames(getMemberMetadata(target, member), method);
  if (names.length > 0) {
    defineMetadata(target, member, 'kv:params', names);
  }
  return names;
}

/**
 * Declared names count. Only where a declaration leaves parameters without a name, as published
 * plug-ins do, the method's own parameter list fills the gaps.
 */
export function parameterNames(
  metadata: MemberMetadata | undefined,
  method: AnyFunction,
): readonly string[] {
  const declared = (metadata?.['kv:paramName'] ?? {}) as PositionMap<string>;
  const count = Object.keys(declared).length;
  const isComplete =
    count > 0 &&
    count >= method.length &&
    Array.from({ length: count }, (_, i) => i in declared).every(Boolean);
  const names = isComplete ? [] : readParameterNames(method);
  for (const [position, name] of Object.entries(declared)) {
    names[Number(position)] = name;
  }
  return names;
}

function readParameterNames(method: AnyFunction): string[] {
  const source = Function.prototype.toString.call(method).replace(/\/\*[^]*?\*\/|\/\/.*$/gm, '');
  const single = /^\s*(?:async\s+)?([\w$]+)\s*=>/.exec(source);
  if (single) {
    return [single[1]];
  }
  return splitParameters(source.slice(source.indexOf('(') + 1))
    .map((parameter) => /^\s*(?:\.\.\.)?\s*([\w$]+)/.exec(parameter)?.[1])
    .filter((name) => name !== undefined);
}

/** Cuts a parameter list at its own commas, not at those inside default values. */
function splitParameters(list: string): string[] {
  const parameters = [''];
  let depth = 0;
  for (const character of list) {
    if ('([{'.includes(character)) {
      depth++;
    } else if (')]}'.includes(character)) {
      if (depth-- === 0) {
        break;
      }
    } else if (character === ',' && depth === 0) {
      parameters.push('');
      continue;
    }
    parameters[parameters.length - 1] += character;
  }
  return parameters;
}

/** Brings each argument that has bounds between them; arguments that do not compare stay. */
export function clampArguments(metadata: MemberMetadata | undefined, args: unknown[]): unknown[] {
  const minimums = metadata?.['kv:minValue'] as PositionMap<number> | undefined;
  const maximums = metadata?.['kv:maxValue'] as PositionMap<number> | undefined;
  if (!minimums && !maximums) {
    return args;
  }
  return args.map((argument, position) => {
    const minimum = minimums?.[position];
    if (minimum !== undefined && (argument as number) < minimum) {
      return minimum;
    }
    const maximum = maximums?.[position];
    return maximum !== undefined && (argument as number) > maximum ? maximum : argument;
  });
}
