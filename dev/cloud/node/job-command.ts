/*
 * Turns the words of a job command into a job in the cloud's monitoring queue. Words with "="
 * become named values, of which `start`, `end` and `cron` form the schedule; the others are joined
 * with the bare words into the job's parameters.
 */
import type { Schedule } from '../services/monitoring-jobs';
import type { StandInCloud } from '../stand-in-cloud';

/** Gives a player the job that words such as "PLAY id=X1 start=+30" describe. */
export function addJob(cloud: StandInCloud, [command, ...words]: string[]): string {
  if (!command) throw new Error('Name a command, such as: job PLAY id=little-planetarium');
  const bare = words.filter((word) => !word.includes('='));
  // Splits at the first "=" alone, so "url=a?b=c" keeps "a?b=c" as its value.
  const pairs = words.filter((word) => word.includes('=')).map((word) => word.split(/=(.*)/s));
  const { start, end, cron, ...values }: Record<string, string> = Object.fromEntries(pairs);
  const publication = cloud.storage.publications.get(values['id']);
  if (publication) {
    // A published identifier fills in the name and the address, unless the words gave them.
    values['name'] ??= publication.name;
    values['url'] ??= `${publication.id}/${publication.id}.kvx`;
  }
  const written = Object.entries(values).map((pair) => pair.map(encodeURIComponent).join('='));
  // With just an end or a cron, the job starts now.
  const schedule: Schedule | null =
    start || end || cron
      ? { StartDate: toLocalDate(start ?? '+0'), EndDate: end && toLocalDate(end), Cron: cron }
      : null;
  const { JobId, Command } = cloud.monitoring.jobs.add(
    command.toUpperCase(),
    [...bare, ...written].join('&'),
    { Schedule: schedule },
  );
  return `${Command} ${JobId.toLowerCase()} waits for a player. An agent starts up to a minute after sign-in.`;
}

function toLocalDate(text: string): string {
  const date = new Date(text.startsWith('+') ? Date.now() + Number(text) * 1000 : text);
  if (Number.isNaN(date.getTime())) throw new Error(`"${text}" is neither a date nor +<seconds>.`);
  // Shifted by the offset and without the "Z", the text shows local time: at UTC+2, 10:00Z becomes
  // "T12:00:00.000".
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, -1);
}
