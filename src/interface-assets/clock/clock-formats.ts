const formats = {
  second: { second: 'numeric' },
  minute: { minute: 'numeric' },
  hour: { hour: 'numeric' },
  day: { day: 'numeric' },
  month: { month: 'numeric' },
  year: { year: 'numeric' },
  dayName: { weekday: 'long' },
  monthName: { month: 'long' },
  complete: { dateStyle: 'full', timeStyle: 'short' },
  longTime: { timeStyle: 'medium' },
  shortTime: { timeStyle: 'short' },
  shortDate: { dateStyle: 'short' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

type Format = keyof typeof formats;

/** Engines before 2023 know zones by their names only. */
const fixedOffset = /^([+-]?)(\d\d):(\d\d)$/;

/** Writes instants for one language and zone. Formatters are slow to make, so they are kept. */
export class ClockFormats {
  readonly #formatters = new Map<string, Intl.DateTimeFormat>();
  /** Milliseconds from UTC, of a zone that is given so. */
  readonly #offset: number | undefined;

  constructor(
    readonly language: string,
    readonly timezone: string,
    readonly amPm: boolean,
  ) {
    const [, sign, hours, minutes] = fixedOffset.exec(timezone) ?? [];
    if (hours) {
      this.#offset = Number(`${sign}1`) * (Number(hours) * 60 + Number(minutes)) * 60_000;
    }
  }

  get #zone(): string | undefined {
    if (this.#offset !== undefined) {
      return 'UTC';
    }
    return this.timezone === 'local' ? undefined : this.timezone;
  }

  /** Fails when the language or the zone is unknown. */
  text(format: Format, instant: Date, language = this.language): string {
    const key = `${format} ${language}`;
    let formatter = this.#formatters.get(key);
    if (!formatter) {
      const hourCycle = this.amPm ? 'h12' : 'h23';
      formatter = new Intl.DateTimeFormat(language, {
        ...formats[format],
        timeZone: this.#zone,
        // The complete text follows the habit of the language.
        hourCycle: format === 'complete' ? undefined : hourCycle,
      });
      this.#formatters.set(key, formatter);
    }
    return formatter.format(instant.getTime() + (this.#offset ?? 0));
  }

  /** Some languages write other digits, or a word before the number. */
  number(format: Format, instant: Date): number {
    const number = Number.parseInt(this.text(format, instant), 10);
    return Number.isNaN(number) ? Number.parseInt(this.text(format, instant, 'en'), 10) : number;
  }
}
