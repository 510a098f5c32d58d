import { EXPERIENCE_COLUMNS_STORAGE_KEY } from '../../../app/account/login-session-service';

const usualColumnWidth = 325;
/** Up to each of these widths of the window: two columns, three, four, five. */
const widthLimits = [750, 950, 1200, 1400];

/** As chosen last; before any choice, as suits the window. */
export function findStartColumns(): number {
  const stored = Number.parseInt(localStorage.getItem(EXPERIENCE_COLUMNS_STORAGE_KEY) ?? '', 10);
  return Math.max(1, Number.isNaN(stored) ? Math.round(innerWidth / usualColumnWidth) : stored);
}

export function storeColumns(columns: number): void {
  localStorage.setItem(EXPERIENCE_COLUMNS_STORAGE_KEY, String(columns));
}

export function findMaxColumns(windowWidth: number): number {
  return 2 + widthLimits.filter((limit) => windowWidth > limit).length;
}

export function cutIntoRows<Item>(items: readonly Item[], columns: number): Item[][] {
  return Array.from({ length: Math.ceil(items.length / columns) }, (_, row) =>
    items.slice(row * columns, (row + 1) * columns),
  );
}
