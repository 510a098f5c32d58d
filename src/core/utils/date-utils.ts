import dayjs from 'dayjs';

/** The forms of dates in reports. */
export class DateUtils {
  /** Such as "2026-03-02T10:00:00.045". */
  static toLocalTime(date: Date): string {
    return dayjs(date).format('YYYY-MM-DDTHH:mm:ss.SSS');
  }

  /** The same form as the local time. */
  static toUtcTime(date: Date): string {
    return date.toISOString().replace(/Z$/, '');
  }

  /** Such as "UTC+05:30". */
  static getTimezone(date: Date): string {
    return `UTC${dayjs(date).format('Z')}`;
  }
}
