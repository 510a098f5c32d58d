const second = 1000;
const minute = 60 * second;
const hour = 60 * minute;
const day = 24 * hour;

export class DurationFormat {
  /** A short text for log lines, such as "1d2h3min04.005s"; parts at its end that are zero are left out. */
  static toReadableString(duration: number): string {
    // Measured times can have fractions.
    const total = Math.round(duration);
    if (total < second) {
      return `${total}ms`;
    }
    const hours = Math.floor((total % day) / hour);
    const afterHours = total % hour;
    const afterMinutes = total % minute;

    let text = total >= day ? `${Math.floor(total / day)}d` : '';
    if (hours > 0) {
      text += `${hours}h`;
    }
    if (total >= minute && afterHours > 0) {
      text += `${Math.floor(afterHours / minute)}min`;
    }
    if (afterMinutes > 0) {
      const seconds = String(Math.floor(afterMinutes / second));
      const milliseconds = afterMinutes % second;
      text += total > minute ? seconds.padStart(2, '0') : seconds;
      text += milliseconds > 0 ? `.${String(milliseconds).padStart(3, '0')}s` : 's';
    }
    return text;
  }
}
