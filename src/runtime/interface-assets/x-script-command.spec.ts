/*
 * Checks which lines the command parser takes apart and which it refuses.
 */
import { XScriptCommand } from './x-script-command';

describe('XScriptCommand', () => {
  // The command group is greedy up to the final bracket, so 'G111B[a]b]' yields 'a]b'.
  it.each([
    ['X001A[3]', 'X', '001', 'A', '3'],
    ['G111B[a]b]', 'G', '111', 'B', 'a]b'],
    ['X002S[]', 'X', '002', 'S', ''],
    ['XR[PS]', 'XR', '', '', 'PS'],
  ])('reads %s', (xScript, type, address, format, command) => {
    const fields = { xScript, type, address, format, command, isValid: true };
    expect(new XScriptCommand(xScript)).toMatchObject(fields);
  });

  // A pattern must fit the whole line, so even a space around it counts.
  it.each(['x001A[3]', 'X01A[3]', 'X001A[3] ', ' XR[PS]', null])('refuses %j', (line) => {
    expect(new XScriptCommand(line)).toMatchObject({ type: '', command: '', isValid: false });
  });
});
