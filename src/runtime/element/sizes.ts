import { Wrapper } from '../../core/binding/wrapper';
import { isPresent } from '../../core/utils/is-present';
import { TypeConversionService } from '../../core/values/type-conversion-service';

/** Width and height of a box that asks for none. */
export const defaultSize = 300;

/** A box that is handed on to a record without a size doesn't keep that of the record before. */
export function readSize(given: number): number {
  const isEmptied =
    (given as unknown) instanceof Wrapper &&
    !isPresent(TypeConversionService.convert(given, Number));
  return isEmptied ? defaultSize : given;
}
