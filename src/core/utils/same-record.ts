/** Whether both are objects that hold the same: dates, times and colours are read into a new one each time. */
export function isSameRecord(first: unknown, second: unknown): boolean {
  return (
    typeof first === 'object' &&
    typeof second === 'object' &&
    JSON.stringify(first) === JSON.stringify(second)
  );
}
