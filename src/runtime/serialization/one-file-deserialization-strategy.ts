import type { NestedLayout } from '../../core/element-json/records';
import { DeserializationStrategy } from '../collections/deserialization-strategy';
import type { Experience } from '../experience/experience';

/** Reads the record of an experience that holds its whole tree. */
export class OneFileDeserializationStrategy extends DeserializationStrategy {
  deserializeJSON(json: NestedLayout): Experience {
    if (json.type !== 'Experience') {
      throw new TypeError(`The root element is of the type '${json.type}', not an experience.`);
    }
    return this.deserialize(json) as Experience;
  }
}
