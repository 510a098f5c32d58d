import { commands } from 'vitest/browser';

/** Saved by an office program: the sheets "Goods" and "Everyday formulas". */
export async function readOfficeWorkbook(): Promise<Uint8Array<ArrayBuffer>> {
  const text = await commands.readFile('src/testing/experiences/office.xlsx', 'base64');
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
