/** The instant at which a clock at UTC reads what the local clock reads at the given one. */
export function withLocalReading(date: Date): Date {
  const day = [date.getFullYear(), date.getMonth(), date.getDate()] as const;
  return new Date(Date.UTC(...day, date.getHours(), date.getMinutes(), date.getSeconds()));
}

/** A day without a time means the same everywhere: it is midnight at UTC. */
export function isDay(date: Date): boolean {
  return date.getTime() % 86_400_000 === 0;
}
