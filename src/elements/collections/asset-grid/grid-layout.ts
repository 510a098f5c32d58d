import {
  ECollectionOrientation,
  EFillDirection,
} from '../../../behaviors/collections/collection-layout-behavior';

interface GridSettings {
  collectionOrientation: ECollectionOrientation;
  scrollDirection: EFillDirection;
  fillDirection: EFillDirection;
  rows: number;
  columns: number;
  itemWidth: number;
  itemHeight: number;
  itemSpacing: number;
  totalItemsCount: number;
}

const { RightToLeft, BottomToTop } = EFillDirection;
const leastSpareLines = 3;

/** The geometry of a grid at one moment. A line is the cells side by side across the scroll axis. */
export class GridLayout {
  readonly isVertical: boolean;
  /** Whether the first line lies at the right or the bottom. */
  readonly isReversed: boolean;
  /** From the start of one line to that of the next. */
  readonly pitch: number;
  readonly viewportLength: number;
  readonly canvasLength: number;
  readonly breadth: number;
  readonly maxOffset: number;

  private readonly cellsPerLine: number;
  private readonly cellLength: number;
  private readonly cellBreadth: number;
  private readonly spacing: number;
  private readonly isFilledBackwards: boolean;

  constructor(grid: GridSettings, width: number, height: number) {
    const isVertical = grid.collectionOrientation === ECollectionOrientation.Vertical;
    const alongFirst = (x: number, y: number) => (isVertical ? [y, x] : [x, y]);
    this.isVertical = isVertical;
    this.isReversed = grid.scrollDirection === (isVertical ? BottomToTop : RightToLeft);
    this.isFilledBackwards = grid.fillDirection === (isVertical ? RightToLeft : BottomToTop);
    [this.viewportLength, this.breadth] = alongFirst(width, height);
    [this.cellLength, this.cellBreadth] = alongFirst(grid.itemWidth, grid.itemHeight);
    this.cellsPerLine = Math.max(Math.floor(isVertical ? grid.columns : grid.rows) || 1, 1);
    this.spacing = grid.itemSpacing;
    this.pitch = Math.max(this.cellLength + this.spacing, 1);
    this.canvasLength = Math.ceil(grid.totalItemsCount / this.cellsPerLine) * this.pitch;
    this.maxOffset = Math.max(this.canvasLength - this.viewportLength, 0);
  }

  get canBeScrolled(): boolean {
    return this.canvasLength - this.spacing > this.viewportLength;
  }

  equals(other: GridLayout): boolean {
    return Object.entries(this).every(([name, value]) => Reflect.get(other, name) === value);
  }

  offsetOf(index: number): number {
    return Math.floor(index / this.cellsPerLine) * this.pitch;
  }

  /** The first item of the line there. */
  indexAt(offset: number): number {
    return Math.floor(offset / this.pitch) * this.cellsPerLine;
  }

  isFullyInView(index: number, offset: number): boolean {
    const start = this.offsetOf(index) - Math.floor(offset);
    return start >= 0 && start + this.cellLength <= this.viewportLength;
  }

  /** The line at the far edge comes to the front; at least one line further. */
  nextPage(offset: number): number {
    const index = this.indexAt(Math.max(offset + this.viewportLength, 0));
    const target = this.offsetOf(this.isFullyInView(index, offset) ? index + 1 : index);
    return target > offset ? target : offset + this.pitch;
  }

  /** The line before the first whole one ends at the far edge; at least one line back. */
  previousPage(offset: number): number {
    const index = this.indexAt(offset);
    const line = this.offsetOf(this.isFullyInView(index, offset) ? index - 1 : index);
    const target = line + this.cellLength - this.viewportLength;
    return target < offset ? target : offset - this.pitch;
  }

  /** On the canvas. */
  place(index: number): { left: number; top: number } {
    const slot = this.breadth / this.cellsPerLine;
    let along = this.offsetOf(index) + this.spacing / 2;
    let across = (index % this.cellsPerLine) * slot + (slot - this.cellBreadth) / 2;
    if (this.cellsPerLine === 1) {
      across = Math.max(across, 0);
    }
    if (this.isReversed) {
      along = this.canvasLength - along - this.cellLength;
    }
    if (this.isFilledBackwards) {
      across = this.breadth - across - this.cellBreadth;
    }
    return this.isVertical ? { left: across, top: along } : { left: along, top: across };
  }

  /** The items that must exist: those in view, and a screenful on each side. */
  windowAt(offset: number): { start: number; count: number } {
    const lines = Math.max(Math.ceil((this.viewportLength - this.spacing / 2) / this.pitch), 0);
    const spare = Math.max(lines, leastSpareLines) * this.cellsPerLine;
    const first = this.indexAt(offset);
    const start = Math.max(first - spare, 0);
    return { start, count: first + lines * this.cellsPerLine + spare - start };
  }
}
