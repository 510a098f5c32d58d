// Runs in a page and in Node alike.

/** Prepares one run, measures it, checks and clears up after it, and gives the figure. */
type Contender = () => Promise<number>;

interface Comparison {
  title: string;
  /** Ours first: every other one is shown with the ratio of our figure to its own. */
  contenders: Record<string, Contender>;
  /** What the ratios should be, in words. */
  aim?: string;
  /** How many things one run does, to show how many that are per unit. */
  operations?: number;
  /** Of the figures; less is better. */
  unit?: string;
  runs?: number;
  /** Runs that don't count, in which the code gets compiled. */
  warmUps?: number;
}

/** Prints the median of each contender. They take turns, so that a busy machine slows all alike. */
export async function compare(comparison: Comparison): Promise<void> {
  const { title, contenders, aim, operations, unit = 'ms', runs = 21, warmUps = 3 } = comparison;
  const results = Object.keys(contenders).map((name) => ({ name, figures: [] as number[] }));
  for (let round = -warmUps; round < runs; round++) {
    for (const { name, figures } of results) {
      const figure = await contenders[name]();
      if (round >= 0) figures.push(figure);
    }
  }

  const [ours] = results;
  const rows = results.map(({ name, figures }) => [
    name,
    `${format(median(figures))} ${unit}`,
    `(${format(Math.min(...figures))} to ${format(Math.max(...figures))})`,
    operations ? `${format(operations / median(figures))} per ${unit}` : '',
    name === ours.name ? '' : `${ours.name}: ${format(median(ours.figures) / median(figures))} ×`,
  ]);
  const lines = [...alignColumns(rows), ...(aim ? [`Aim: ${aim}`] : [])];
  console.log([`  ${title}, median of ${runs}`, ...lines].join('\n    '));
}

/** The milliseconds that the work takes, on a heap without the garbage of earlier runs. */
export async function time(work: () => unknown): Promise<number> {
  (globalThis as { gc?(): void }).gc?.();
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** A contender that skips its work would look fast. */
export function checkCount(what: string, actual: number, expected: number): void {
  if (actual !== expected) throw new Error(`Expected ${expected} ${what}, but found ${actual}.`);
}

function median(figures: number[]): number {
  const sorted = [...figures].sort((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return (sorted[Math.floor(middle)] + sorted[Math.ceil(middle)]) / 2;
}

function format(figure: number): string {
  return figure.toLocaleString('en', { maximumSignificantDigits: 3 });
}

function alignColumns(rows: string[][]): string[] {
  const widths = rows[0].map((_, column) => Math.max(...rows.map((row) => row[column].length)));
  return rows.map(([name, ...cells]) =>
    [name.padEnd(widths[0]), ...cells.map((cell, index) => cell.padStart(widths[index + 1]))]
      .join('   ')
      .trimEnd(),
  );
}
