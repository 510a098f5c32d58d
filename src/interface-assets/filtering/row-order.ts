import type { Wrapper } from '../../core/binding/wrapper';
import { compare, findValue, getShownText, toNumber } from './row-value';

export interface SortingRule {
  property: string;
  ascendingOrder: boolean;
}

/** Numbers by their value, all else by its text. Rows with equal keys keep their order. */
export function sortRows(rows: readonly Wrapper[], rule: SortingRule): Wrapper[] {
  const direction = rule.ascendingOrder ? 1 : -1;
  return rows
    .map((row) => {
      const value = findValue(row, rule.property);
      return { row, number: toNumber(value?.toString()), text: getShownText(value).toLowerCase() };
    })
    .sort((first, second) => {
      const byNumber = compare(first.number, second.number);
      return direction * (Number.isNaN(byNumber) ? compare(first.text, second.text) : byNumber);
    })
    .map(({ row }) => row);
}
