import { asset } from '../stored.js';

/** @import { StoredAction, StoredAttachment, StoredCondition, StoredElement } from '../../src/loading/conversion/stored-experience' */
/** @import { AssetParts, Values } from '../stored.js' */
/** @typedef {[x: unknown, y: unknown, width: number, height: number]} Frame its middle, and its size */

export const colors = {
  night: '#0b1030',
  panel: '#1d2560',
  line: '#454f9c',
  lavender: '#a9b1e8',
  cream: '#fdf3dc',
  gold: '#ffc857',
  teal: '#5cc8c2',
};

export const fonts = {
  display: { family: 'Fraunces', weight: '600', style: 'normal', stretch: 'normal' },
  body: { family: 'Outfit', weight: '400', style: 'normal', stretch: 'normal' },
};

/** @type {Frame} */
export const wholeScreen = [960, 540, 1920, 1080];

export const centered = { horizontalAlignment: 'Center' };

/** The look of the large buttons. Their pictures and texts lie over them. */
export const card = {
  text: '',
  backgroundColor: colors.panel,
  pressedVeilColor: '#33ffc857',
  borderColor: colors.line,
  borderThickness: 2,
  backgroundRadius: 32,
};

/** @param {string} name of a drawing in "Files", without its ending */
export function drawing(name) {
  return `player://data/${name}.svg`;
}

/**
 * An asset that stays where it is and answers to touches.
 * @param {string} type
 * @param {string} name
 * @param {Frame} frame
 * @param {AssetParts} parts
 */
export function control(type, name, [x, y, width, height], parts) {
  const box = { x, y, ...parts.box };
  return asset(type, name, { container: 'Static', width, height, ...parts, box });
}

/**
 * An asset that lets touches through to what lies under it.
 * @type {typeof control}
 */
export function decor(type, name, frame, parts) {
  return control(type, name, frame, { ...parts, box: { isHitTestVisible: false, ...parts.box } });
}

/**
 * @param {string} name
 * @param {Frame} frame
 * @param {string} file
 * @param {Values} [box]
 */
export function picture(name, frame, file, box) {
  return decor('Image', name, frame, { box, properties: { source: drawing(file) } });
}

/**
 * @param {string} name
 * @param {Frame} frame
 * @param {unknown} text
 * @param {Values} [style]
 * @param {Values} [box]
 */
export function label(name, frame, text, style, box) {
  const plain = { font: fonts.body, fontSize: 32, fontColor: colors.cream, lineWrap: true };
  const properties = { text, ...plain, verticalAlignment: 'Center', ...style };
  return decor('Text', name, frame, { box, properties });
}

/**
 * The title of a scene, and under it the "Hint" that says what to do.
 * @param {string} title
 * @param {string} hint
 */
export function heading(title, hint) {
  return [
    label('Title', [750, 110, 1300, 110], title, { font: fonts.display, fontSize: 72 }),
    label('Hint', [750, 190, 1300, 56], hint, { fontSize: 34, fontColor: colors.lavender }),
  ];
}

/**
 * A scene whose items lie on one layer, "Layer", the first one lowest.
 * @param {string} name
 * @param {StoredElement[]} itemList
 * @param {Partial<StoredElement>} [parts]
 * @returns {StoredElement}
 */
export function scene(name, itemList, parts) {
  return { name, layers: [{ name: 'Layer', visual: 'DefaultPinboard', itemList }], ...parts };
}

/**
 * A trigger that acts only while a value, or an argument of the event, equals another.
 * @param {string} eventName
 * @param {[left: string | { argumentName: string }, right: unknown]} comparison
 * @param {StoredAction[]} actions
 * @returns {StoredAttachment}
 */
export function onlyIf(eventName, [left, right], ...actions) {
  const conditions = /** @type {StoredCondition} */ ({
    operator: 'Equal',
    leftOperand:
      typeof left === 'string' ? { valueParameter: { value: left } } : { argumentParameter: left },
    rightOperand: { valueParameter: { value: right } },
  });
  return { eventTrigger: { eventName, conditions, actions } };
}

/**
 * The parameters that make an action take its time.
 * @param {number} seconds
 */
export function lasting(seconds, curve = 'eEaseOut') {
  return { dDuration: seconds, eTweeningTypes: curve, nRunningCount: 1 };
}

/** Added to those, the parameter that repeats it for ever. */
export const endlessly = { nRunningCount: Number.MAX_VALUE };
