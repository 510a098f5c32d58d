export const cardHeightRatio = 0.7;

const lineHeight = 16;
/** The bottom bar, the top margin and the row of buttons. */
const fixedHeight = 35 + 10 + 50;
const leastGap = 15;

/** How many lines of a description fit into the details of a card, and the space above the date then. */
export function fitDescription(
  cardWidth: number,
  nameHeight: number,
  hasSharer: boolean,
): { lines: number; gap: number } {
  const room =
    cardHeightRatio * cardWidth - fixedHeight - nameHeight - (hasSharer ? lineHeight : 0);
  const lines = Math.floor((room - lineHeight - leastGap) / lineHeight);
  // One gap above the date, two above the description, one above the buttons.
  const gap = Math.floor((room - lineHeight - lines * lineHeight) / 4);
  return lines > 0 ? { lines, gap } : { lines: 0, gap: 5 };
}
