import { Wrapper } from '../../core/binding/wrapper';
import { PropagatingProperty } from '../../core/observation/propagating-property';

/** What a member without declared type makes of a bound value, which may arrive inside its holder. */
export function plainValue(value: unknown): unknown {
  if (value instanceof PropagatingProperty) {
    return value.resultingValue;
  }
  return value instanceof Wrapper ? value.wrappedData : value;
}
