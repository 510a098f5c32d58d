/*
 * Compares short recordings with the actions read from them: joined clicks, skipped lines and
 * batch times.
 */
import { parseScenario } from './scenario';

it.each([
  [
    'MouseDown, time:100, x:5, y:5|MouseUp, time:120, x:5, y:5',
    [{ time: 100, mouseActionType: 'click' }],
  ],
  [
    'MouseDown, x:5, y:5|MouseUp, x:5, y:6',
    [{ mouseActionType: 'mousedown' }, { mouseActionType: 'mouseup' }],
  ],
  ['Next,time:100|Dance, time:5', []],
  [
    'StartBatch, time:1000|Snapshot, time:500, id:a:b|StartBatch|Previous, time:1|Exit',
    [
      { time: 1000 },
      { time: 1500, parameters: { id: 'a' } },
      { time: 0 },
      { time: 1501 },
      { time: 0 },
    ],
  ],
])('reads %s', (lines, actions) => {
  // The first line lacks the prefix and must be ignored. Each "|" becomes a Windows line end with
  // a new action.
  const text = `recorded\r\naction:${lines.replaceAll('|', '\r\naction:')}`;
  expect(parseScenario(text)).toMatchObject(actions);
});
