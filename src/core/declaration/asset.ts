import { injectBehaviors } from './behavior-injection';
import { Factory, type RegistrationInfos } from './factory';
import type { Class } from './metadata-store';

/** Registers an element class under its type name and copies its behaviours in. */
export function Asset(infos?: RegistrationInfos): (type: Class) => void {
  return (type) => {
    if (infos) {
      Factory.registerConstructorInfos(type, infos);
      injectBehaviors(type, infos);
    }
  };
}

/** The same declaration for element types that hold items. */
export const Collection = Asset;
