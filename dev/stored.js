/** @import { StoredAction, StoredAttachment, StoredElement } from '../src/loading/conversion/stored-experience' */

// The records of the stored format, from a few lines: for the example, and for the experiences of tests.

/** @typedef {Record<string, unknown>} Values */
/** @typedef {Omit<Partial<StoredElement>, 'properties'> & { box?: Values, properties?: Values }} AssetParts */

/** The root of all paths. */
export const experienceName = 'XP';

/**
 * Names an element, or binds to a property of it.
 * @param {string} path below the experience, such as "Home/Layer/Title"
 * @param {string} [property] such as "View/Text", or "Container/X" for one of its box
 */
export function reference(path, property = '') {
  return `player://visuals/${experienceName}/${path}/${property}`;
}

/**
 * A value that a converter makes, for a property or for the parameter of an action.
 * @param {string} converterName
 * @param {Values} parameters
 */
export function converted(converterName, parameters) {
  return { convertedValue: { converterName, parameter: toParameters(parameters) } };
}

/**
 * An asset or collection of the type that the authoring tool calls "Default<type>".
 * @param {string} type
 * @param {string} name
 * @param {AssetParts} parts `x` and `y` of the box are its middle
 * @returns {StoredElement}
 */
export function asset(type, name, { box, properties, ...parts }) {
  return {
    name,
    visual: `Default${type}`,
    properties: [...toProperties('Container', box), ...toProperties('Visual', properties)],
    ...parts,
  };
}

/**
 * @param {string} eventName
 * @param {StoredAction[]} actions
 * @returns {StoredAttachment}
 */
export function on(eventName, ...actions) {
  return { eventTrigger: { eventName, actions } };
}

/**
 * @param {string} name
 * @param {string} [target] a path; without one, the experience acts
 * @param {Values} [parameters]
 * @returns {StoredAction}
 */
export function action(name, target, parameters = {}) {
  return {
    name,
    target: target && reference(target),
    serviceValueParameter: toParameters(parameters),
  };
}

/**
 * @param {string} sceneName
 * @param {StoredAction['transition']} [transition]
 * @returns {StoredAction}
 */
export function goTo(sceneName, transition) {
  const parameters = { target: reference(sceneName) };
  return { ...action('Navigate', undefined, parameters), actionType: 'navigate', transition };
}

/**
 * @param {string} type
 * @param {Values} [values]
 */
export function toProperties(type, values = {}) {
  return Object.entries(values).map(([name, value]) => ({ name, type, ...toValue(value) }));
}

/** @param {Values} values */
function toParameters(values) {
  return Object.entries(values).map(([paramName, value]) => ({ paramName, ...toValue(value) }));
}

/** @param {unknown} value */
function toValue(value) {
  return value instanceof Object && 'convertedValue' in value
    ? /** @type {{}} */ (value)
    : { value };
}
