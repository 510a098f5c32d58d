/**
 * Names the separators of a list and maps each name to its character; looking up an unknown name
 * gives undefined.
 */
export enum EListSeparator {
  Comma = 'comma',
  Blank = 'blank',
  Semicolon = 'semicolon',
  Pipe = 'pipe',
  Dash = 'dash',
  Underscore = 'underscore',
}

export const separatorCharacters: ReadonlyMap<string, string> = new Map([
  [EListSeparator.Comma, ','],
  [EListSeparator.Blank, ' '],
  [EListSeparator.Semicolon, ';'],
  [EListSeparator.Pipe, '|'],
  [EListSeparator.Dash, '-'],
  [EListSeparator.Underscore, '_'],
]);
