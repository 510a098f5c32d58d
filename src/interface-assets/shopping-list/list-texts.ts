/*
 * Writes the items of a shopping list as the markup of an e-mail or as JSON. Both take the total
 * from the caller and don't add it up again, and both show amounts with two decimals.
 */
import { escapeHtml } from '../../core/utils/html-text';
import type { ListItem } from './list-item';

const header = 'Here are the items you selected: ';

/** @param template markup; the first of each of its placeholders is filled */
export function toEmailBody(items: readonly ListItem[], total: number, template?: string): string {
  // IDs and names are escaped here because the cells are written as markup. Quantity and total
  // need no escaping, as they are numbers or formatted from one.
  const rows = items
    .map(({ productId, productName, quantity, totalPrice }) =>
      toRow(escapeHtml(productId), escapeHtml(productName), quantity, toMoney(totalPrice)),
    )
    .join('');
  if (template) {
    // By functions: in a text, `replace` would give the dollar signs a meaning.
    return template
      .replace('{HEADER}', header)
      .replace('{TABLE_LINES}', () => rows)
      .replace('{TOTAL_PRICE}', () => toMoney(total));
  }
  // An empty template counts as none and leads to this built-in table.
  return [
    `<div>${header}</div><br/>`,
    '<table width="60%" style="border: 1px solid black; border-collapse:collapse;" border="1" >',
    toRow('Item ID', 'Name', 'Quantity', 'Total Price per Item'),
    rows,
    toRow('Total', '', '', toMoney(total)),
    '</table><br/><br/><div>Thank you for your order!</div>',
  ].join('');
}

/**
 * Totals are written as texts, which keeps their zeros: 20 becomes "20.00". The quantity stays a
 * number.
 */
export function toExportedJson(items: readonly ListItem[], total: number): string {
  return JSON.stringify({
    List: items.map((item) => ({
      ID: item.productId,
      ItemName: item.productName,
      Quantity: item.quantity,
      TotalPrice: toTwoDecimals(item.totalPrice),
    })),
    TotalPrice: toTwoDecimals(total),
  });
}

/**
 * Writes its cells as they are, so the caller must escape texts.
 */
function toRow(...cells: (string | number)[]): string {
  return `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
}

function toMoney(amount: string | number): string {
  return `$ ${toTwoDecimals(amount)}`;
}

/**
 * Takes the stored text of an item as well as the numeric total of the list.
 */
function toTwoDecimals(amount: string | number): string {
  return Number(amount).toFixed(2);
}
