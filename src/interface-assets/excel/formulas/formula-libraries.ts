import { type AstExpression, parse, parseA1Ref, tokenize } from '@borgar/fx';
import * as library from '@formulajs/formulajs';

export type Expression = AstExpression;

type LibraryFunction = (...values: unknown[]) => unknown;

/** The functions know an error only as one of these very objects. */
export const errors = (library.utils as { errors: unknown }).errors as Record<
  'nil' | 'div0' | 'value' | 'ref' | 'name' | 'num' | 'na',
  Error
>;

export function parseFormula(formula: string): Expression {
  return parse(tokenize(formula));
}

export const parseReference = parseA1Ref;

/** By its name in formulas, such as "RANK.EQ". */
export function findLibraryFunction(name: string): LibraryFunction | undefined {
  const functions = library as unknown as Record<string, unknown>;
  const found = functions[name.replaceAll('.', '')];
  return typeof found === 'function' ? (found as LibraryFunction) : undefined;
}
