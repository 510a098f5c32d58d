import { asset, type AssetParts } from '../../dev/stored';
import type { StoredElement } from '../../src/loading/conversion/stored-experience';
import type { Point } from '../support/touch-screen';

export type Cell = [type: string, parts?: AssetParts];
/** By the names of their elements, in the order of reading. */
export type Cells = Record<string, Cell>;

/** The middle of a cell: four to a row and three rows, below the headline. */
export function placeCell(cells: Cells, name: string): Point {
  const index = Object.keys(cells).indexOf(name);
  if (index < 0) throw new Error(`No cell is called "${name}".`);
  return { x: 160 + (index % 4) * 320, y: 170 + Math.floor(index / 4) * 215 };
}

/** Each is 300 by 200 pixels and stays in its place, unless its parts say otherwise. */
export function fillCells(cells: Cells): StoredElement[] {
  return Object.entries(cells).map(([name, [type, parts]]) =>
    asset(type, name, {
      container: 'Static',
      width: 300,
      height: 200,
      ...parts,
      box: { ...placeCell(cells, name), ...parts?.box },
    }),
  );
}
