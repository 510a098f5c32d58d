import type {
  StoredAction,
  StoredAttachment,
  StoredElement,
} from '../src/loading/conversion/stored-experience';

// The records of the stored format, from a few lines: for the example, and for the experiences of tests.

export type Values = Record<string, unknown>;
export type AssetParts = Omit<Partial<StoredElement>, 'properties'> & {
  box?: Values;
  properties?: Values;
};

/** The root of all paths. */
export const experienceName = 'XP';

/**
 * Names an element, or binds to a property of it.
 * @param path below the experience, such as "Home/Layer/Title"
 * @param property such as "View/Text", or "Container/X" for one of its box
 */
export function reference(path: string, property = '') {
  return `player://visuals/${experienceName}/${path}/${property}`;
}

/** A value that a converter makes, for a property or for the parameter of an action. */
export function converted(converterName: string, parameters: Values) {
  return { convertedValue: { converterName, parameter: toParameters(parameters) } };
}

/**
 * An asset or collection of the type that the authoring tool calls "Default<type>".
 * @param parts `x` and `y` of the box are its middle
 */
export function asset(
  type: string,
  name: string,
  { box, properties, ...parts }: AssetParts,
): StoredElement {
  return {
    name,
    visual: `Default${type}`,
    properties: [...toProperties('Container', box), ...toProperties('Visual', properties)],
    ...parts,
  };
}

export function on(eventName: string, ...actions: StoredAction[]): StoredAttachment {
  return { eventTrigger: { eventName, actions } };
}

/** @param target a path; without one, the experience acts */
export function action(name: string, target?: string, parameters: Values = {}): StoredAction {
  return {
    name,
    target: target && reference(target),
    serviceValueParameter: toParameters(parameters),
  };
}

export function goTo(sceneName: string, transition?: StoredAction['transition']): StoredAction {
  const parameters = { target: reference(sceneName) };
  return { ...action('Navigate', undefined, parameters), actionType: 'navigate', transition };
}

export function toProperties(type: string, values: Values = {}) {
  return Object.entries(values).map(([name, value]) => ({ name, type, ...toValue(value) }));
}

function toParameters(values: Values) {
  return Object.entries(values).map(([paramName, value]) => ({ paramName, ...toValue(value) }));
}

function toValue(value: unknown) {
  return value instanceof Object && 'convertedValue' in value ? (value as object) : { value };
}
