/*
 * Lets a second terminal steer a running cloud. `takeCommands` adds a route to the cloud's control
 * server and leaves the port in a file for the sender to find. A request carries the words of a
 * command as a JSON array: the first picks an entry of `commands`, the rest go to its `run`, and
 * what that returns or throws becomes the text of the answer. The commands act directly on the
 * cloud object they are given, so what they set stays until another command changes it or the
 * process ends.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { projectFolder } from '../../../scripts/tools.js';
import { publishExample } from './examples';
import { addJob } from './job-command';
import type { ServedCloud } from './served-cloud';

interface Steered {
  cloud: ServedCloud;
  /** The names of their folders, by their identifiers. */
  examples: Map<string, string>;
}

interface Command {
  /** Its name, and what follows that. */
  usage: string;
  description: string;
  /** Runs in the process of `npm start`. What it gives or throws is shown to who sent it. */
  run(steered: Steered, parameters: string[]): string | Promise<string>;
}

/** Tells the second terminal where the cloud of this copy of the project listens. */
export const portFile = join(projectFolder, '.angular', 'cloud-port');

/** What `npm run cloud` can do. */
export const commands: Command[] = [
  {
    usage: 'job <COMMAND> [<name>=<value> …] [start=<date or +seconds>] [end=…] [cron="…"]',
    description: [
      'gives a job to the player that asks next; its agent starts up to a minute after sign-in:',
      'UPDATE_EXP id=little-planetarium play=true, PLAY id=…, STOP, SNAPSHOT, LOGS, FULL_STATUS,',
      'UPDATE_EXP_CANCEL jobid=…, DELETE_JOB jobId=…, CLEAR_JOBS, POLLING_SLOW 5000, RESTART, …',
    ].join('\n      '),
    run: ({ cloud }, words) => addJob(cloud, words),
  },
  {
    usage: 'publish <id>',
    description: 'publishes an example as it is now, as a newer version',
    // Without an identifier the lookup finds nothing either, so both cases end in the list of
    // valid ones.
    async run({ cloud, examples }, [id]) {
      const folderName = examples.get(id);
      if (!folderName) throw new Error(`Name one of these: ${[...examples.keys()].join(', ')}`);
      // The present time is passed because the default, the date of the newest file, would stay
      // the same for an unchanged folder.
      const { name } = await publishExample(cloud, folderName, new Date());
      return `"${name}" has a newer version.`;
    },
  },
  {
    usage: 'message <text> [<parameter> ...]',
    description: 'sends a message, with up to three parameters, through the relay',
    run({ cloud }, [text, ...parameters]) {
      if (!text) throw new Error('Give the text of the message.');
      cloud.relay.send(text, ...parameters);
      return `Players that got it: ${cloud.relay.devices.length}.`;
    },
  },
  {
    usage: 'off',
    description: 'refuses all connections',
    run({ cloud }) {
      cloud.fail('refuse');
      return 'The cloud is off.';
    },
  },
  {
    usage: 'fail <status> | late <seconds> | never',
    description: 'answers every request with a status, late or never',
    // The second word counts for "late" alone: `fail late 5` delays answers by 5000 ms. A missing
    // kind is tested as the text "undefined", matches nothing and ends in the error.
    run({ cloud }, [kind, seconds]) {
      if (kind === 'never') cloud.fail('silence');
      else if (kind === 'late') cloud.fail({ delay: toSeconds(seconds) * 1000 });
      else if (/^[45]\d\d$/.test(kind)) cloud.fail({ status: Number(kind) });
      else throw new Error('Give a status from 400 to 599, "late" and seconds, or "never".');
      return 'The cloud fails so until "on".';
    },
  },
  {
    usage: 'on',
    description: 'answers again as it should',
    run({ cloud }) {
      cloud.recover();
      return 'The cloud is on.';
    },
  },
  {
    usage: 'tokens <seconds>',
    description: 'sets the life of the API, storage and content tokens to come',
    run({ cloud }, [text]) {
      const seconds = toSeconds(text);
      Object.assign(cloud.tokens.lifetimes, { api: seconds, storage: seconds, content: seconds });
      return `New tokens last ${seconds} s.`;
    },
  },
];

export function findCommand(name: string | undefined): Command | undefined {
  // The first word of the usage is the command's name, so "fail" finds `fail <status> | late
  // <seconds> | never`. Rewording the start of a usage renames its command.
  return commands.find(({ usage }) => usage.split(' ')[0] === name);
}

/**
 * Call it once the cloud has its port, as that is written to the file here.
 */
export function takeCommands(steered: Steered): void {
  const { cloud } = steered;
  cloud.control.post('/command', async (context) => {
    const [name, ...parameters] = await context.req.json<string[]>();
    const command = findCommand(name);
    // The sender may know commands from newer code than this process has loaded, hence the advice
    // to restart.
    if (!command) return context.text(`Start "npm start" again: it doesn't know "${name}".`, 404);
    try {
      const answer = await command.run(steered, parameters);
      cloud.report(answer);
      return context.text(answer);
    } catch (failure) {
      // The message is all that the sender sees of a failure, so a command should throw errors
      // that tell the user what to give.
      return context.text((failure as Error).message, 400);
    }
  });
  // With `recursive`, a folder that exists already is no error.
  mkdirSync(dirname(portFile), { recursive: true });
  writeFileSync(portFile, String(cloud.port));
}

function toSeconds(text: string): number {
  // Negated rather than written as `<= 0`, so that NaN fails too: a missing word, "abc", "0" and
  // "-5" are refused, "0.5" passes.
  if (!(Number(text) > 0)) throw new Error('Give a number of seconds.');
  return Number(text);
}
