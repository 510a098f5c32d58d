/** Whether both are objects that hold the same: dates, times and colours are read into a new one each time. */
export function isSameRecord(first: unknown, second: unknown): boolean {
  if (typeof first !== 'object' || typeof second !== 'object') {
    return false;
  }
  try {
    return JSON.stringify(first) === JSON.stringify(second);
  } catch {
    // One of them refers to itself.
    return false;
  }
}
