export type ConsoleFunctionName = 'log' | 'debug' | 'info' | 'warn' | 'error';

type ConsoleFunction = (...args: unknown[]) => void;

/** The console functions as they were before anything replaced them. */
const originals = new Map<ConsoleFunctionName, ConsoleFunction>();

/** Replaces a console function; the logger's own output goes on to the original. */
export function replaceConsoleFunction(
  name: ConsoleFunctionName,
  create: (replaced: ConsoleFunction) => ConsoleFunction,
): void {
  const replaced = console[name] as ConsoleFunction;
  if (!originals.has(name)) {
    originals.set(name, replaced);
  }
  console[name] = create(replaced);
}

/** Prints past every replacement, so that what the logger prints is never logged again. */
export function printToConsole(name: ConsoleFunctionName, ...args: unknown[]): void {
  const print = originals.get(name) ?? (console[name] as ConsoleFunction);
  print.apply(console, args);
}

/** The bracketed parts that begin a line: date, session and origin, each only when given. */
export function linePrefix(date: Date, session?: number, origin?: string): string {
  return [date.toLocaleString(), session, origin]
    .filter((part) => part !== undefined)
    .map((part) => `[${part}]`)
    .join('');
}
