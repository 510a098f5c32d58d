import { isPresent } from '../utils/is-present';

/** The arguments as the channels receive them. */
export function prepareArguments(args: readonly unknown[]): unknown[] {
  return args
    .filter((argument) => isPresent(argument) && typeof argument !== 'function')
    .map(prepareArgument);
}

function prepareArgument(argument: unknown): unknown {
  if (argument instanceof DOMException) {
    return `${argument.name}: ${argument.message}`;
  }
  if (typeof argument === 'object' && argument !== null) {
    const { message, code, stack } = argument as Record<string, unknown>;
    if ([message, code, stack].every((part) => typeof part === 'string' && part !== '')) {
      return `${message as string} (${code as string}):\n${stack as string}`;
    }
  }
  return argument;
}
