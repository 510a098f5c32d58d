/*
 * Turns the text of a recorded scenario into timed actions. Each line with the prefix is split
 * into a name and parameters, its time is added to that of its batch, and the name picks a
 * creator. A release at the place of the press before it makes that press a click instead of
 * adding an action.
 */
import { NavigationDirection } from '../../core/experience/scene-navigation-requests';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import {
  type ActionParameters,
  ExitReplayAction,
  MouseActionType,
  MouseReplayAction,
  NavigateReplayAction,
  ReplayAction,
  SnapshotReplayAction,
} from './replay-actions';

const prefix = 'action:';

const creators = new Map<string, (...line: [time: number, ActionParameters]) => ReplayAction>([
  ['StartBatch', (...line) => new ReplayAction(...line)],
  ['MouseDown', (...line) => new MouseReplayAction(...line, MouseActionType.Down)],
  ['MouseUp', (...line) => new MouseReplayAction(...line, MouseActionType.Up)],
  ['MouseMove', (...line) => new MouseReplayAction(...line, MouseActionType.Move)],
  ['Snapshot', (...line) => new SnapshotReplayAction(...line)],
  ['Next', (...line) => new NavigateReplayAction(...line, NavigationDirection.Next)],
  ['Previous', (...line) => new NavigateReplayAction(...line, NavigationDirection.Previous)],
  ['Exit', (...line) => new ExitReplayAction(...line)],
]);

/** Reads lines such as "action:MouseDown, time:100, x:10, y:20". Times count from the start of their batch. */
export function parseScenario(text: string): ReplayAction[] {
  const actions: ReplayAction[] = [];
  let timeBase = 0;
  let lastTime = 0;
  for (const line of text.split(/[\r\n]+/).filter((line) => line.startsWith(prefix))) {
    // Only a comma with a space separates: "Next,time:100" is one unknown name, and is skipped.
    const [name, ...pieces] = line.slice(prefix.length).split(', ');
    // The limit drops what follows a second colon, so "id:a:b" gives `a`.
    const pairs = pieces.filter((piece) => piece.includes(':')).map((piece) => piece.split(':', 2));
    const { time: written, ...parameters }: ActionParameters = Object.fromEntries(pairs);
    // A line without a time runs at 0, whatever its batch, and leaves `lastTime` as it was.
    let time = 0;
    if (written !== undefined) time = lastTime = Number.parseInt(written) + timeBase;
    // After a batch at 1000, a time of 500 gives 1500. A batch without a time then starts at 1500,
    // and a time of 1 gives 1501.
    if (name === 'StartBatch') timeBase = lastTime;

    const previous = actions.at(-1);
    const create = creators.get(name);
    if (name === 'MouseUp' && isPressAt(previous, parameters)) {
      // The click keeps the time of the press, but the release has already moved `lastTime`.
      previous.mouseActionType = MouseActionType.Click;
    } else if (create) {
      actions.push(create(time, parameters));
    } else {
      LoggerService.debug(
        LogLevel.Verbose,
        'quillon',
        `Action ${name} cannot be interpreted, skipped`,
      );
    }
  }
  return actions;
}

/**
 * Coordinates are compared as text, and two that are both missing count as equal.
 */
function isPressAt(
  action: ReplayAction | undefined,
  { x, y }: ActionParameters,
): action is MouseReplayAction {
  return (
    action instanceof MouseReplayAction &&
    action.mouseActionType === MouseActionType.Down &&
    action.parameters['x'] === x &&
    action.parameters['y'] === y
  );
}
