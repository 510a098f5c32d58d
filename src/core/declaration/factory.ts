import type { EPinboardContainerType } from '../element-json/enumerations';
import type { ElementConfiguration } from '../element-json/records';
import { isPresent } from '../utils/is-present';
import type { InjectOptions } from './behavior-injection';
import { type Identifiable, IdentifiableService } from './identifiable-service';
import type { Class } from './metadata-store';
import { NamedDeclarations } from './plugin-declarations';

/** How an element class is registered. */
export interface RegistrationInfos extends InjectOptions {
  /** The type name of element JSON. */
  name: string;
  displayName?: string;
  description?: string;
  /** The element-container class with which the element is built. */
  container?: Class;
  /** The kind of container that an item gets when it is opened out of a collection. */
  detachContainerType?: EPinboardContainerType;
}

const registrations = new WeakMap<Class, RegistrationInfos>();
const types = new NamedDeclarations<Class>();

/** Knows every element class by its type name and builds elements from element JSON. */
export class Factory {
  static registerConstructorInfos(type: Class, infos: RegistrationInfos): void {
    registrations.set(type, infos);
    types.set(infos.name, type);
  }

  /** The types that are there before an experience is loaded can't be replaced by plug-ins. */
  static keepOwnTypes(): void {
    types.keepOwn();
  }

  static getInfosFromConstructor(type: Class): RegistrationInfos | undefined {
    return registrations.get(type);
  }

  static getConstructorByName(name: string): Class | undefined {
    return types.get(name);
  }

  /**
   * Builds and registers the element; applying the configuration is the caller's next step. A
   * configuration of an unknown type is rewritten to one that shows its items or says what is missing.
   */
  static createFromConfiguration<T extends Identifiable>(configuration: ElementConfiguration): T {
    if (isPresent(configuration.korvelId)) {
      IdentifiableService.reserveIdentifier(configuration.korvelId);
    }
    if (!this.getConstructorByName(configuration.type)) {
      replaceUnknownType(configuration);
    }
    const type = this.getConstructorByName(configuration.type);
    if (!type) {
      throw new Error(`Type does not exist ! (${configuration.type})`);
    }
    const container = registrations.get(type)?.container;
    return container ? createAndRegister(type, container) : createAndRegister(type);
  }

  static createFromConstructor<T extends Identifiable>(type: Class<T>): T {
    return createAndRegister(type);
  }
}

function createAndRegister<T extends Identifiable>(type: Class<T>, ...args: unknown[]): T {
  const element = new (type as unknown as new (...args: unknown[]) => T)(...args);
  IdentifiableService.registerIdentifiable(element);
  return element;
}

function replaceUnknownType(configuration: ElementConfiguration): void {
  const { type } = configuration;
  if (configuration.items) {
    configuration.type = 'AssetGrid';
    return;
  }
  configuration.type = 'Text';
  configuration.properties = {
    ...configuration.properties,
    text: `Asset '${type}' is not currently supported`,
    fontSize: 14,
    isAdaptFontSize: true,
  };
}
