export type ConsoleFunctionName = 'log' | 'debug' | 'info' | 'warn' | 'error';

let isPrinting = false;

/** Prints what the logger has to say. */
export function printToConsole(name: ConsoleFunctionName, ...args: unknown[]): void {
  isPrinting = true;
  try {
    console[name](...args);
  } finally {
    isPrinting = false;
  }
}

/** Whether the console is being called by the logger; such lines must not be logged again. */
export function isPrintedByLogger(): boolean {
  return isPrinting;
}

/** The bracketed parts that begin a line: date, session and origin, each only when given. */
export function linePrefix(date: Date, session?: number, origin?: string): string {
  return [date.toLocaleString(), session, origin]
    .filter((part) => part !== undefined)
    .map((part) => `[${part}]`)
    .join('');
}
