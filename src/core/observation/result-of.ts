import { PropagatingProperty } from './propagating-property';

/** What has become of the value, where it is that of another object's property. */
export function resultOf(value: unknown): unknown {
  return value instanceof PropagatingProperty ? value.resultingValue : value;
}
