/** From the lowest to the highest. */
export enum LogLevel {
  Verbose = 'verbose',
  Info = 'info',
  Warning = 'warning',
  Error = 'error',
}

const order: readonly string[] = Object.values(LogLevel);

/** 0 for equal levels, 1 when the first is higher, else -1. */
export function compareLogLevels(first: LogLevel, second: LogLevel): -1 | 0 | 1 {
  if (first === second) {
    return 0;
  }
  return order.indexOf(first) > order.indexOf(second) ? 1 : -1;
}
